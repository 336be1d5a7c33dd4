/*
 * Lists the pins of the netlist in a modal, narrows them by net and by text, and highlights a
 * chosen net on the board. The pins are read once at opening, so the table keeps to the netlist of
 * that moment. The filter is local to the opening, while the highlight is stored in CAMState and
 * outlasts the modal. The row buttons and the footer both go through crossProbe.
 */
import { html } from 'lit-html';
import { guard } from 'lit-html/directives/guard.js';
import { fixed, MILS_PER_INCH, MM_PER_INCH } from '#core/numbers';
import { button, selectField, textField } from '#ui/controls';
import { openModal } from '#ui/modal';
import { showToast } from '#ui/toast';
import { reRenderActiveCAMLayers } from '../stack/stack-compare';
import { inspected } from '../state/parsing';
import { CAMState, type NetNode } from '../state/state';
import { type Column, createLongTable } from '../view/long-table';
import { highlightNet, netNodes } from './nets';
import { describePinsOffBoard } from './pins';

/**
 * Takes inches: 1.1 reads "1100.0 mil (27.94 mm)".
 */
const position = (inches: number): string =>
  `${fixed(inches * MILS_PER_INCH, 1)} mil (${fixed(inches * MM_PER_INCH, 2)} mm)`;

async function crossProbe(net: string | null): Promise<void> {
  // Has to come first, as it fills the highlightedNodes that the count and the off-board notice
  // read.
  highlightNet(net);
  // Taken before the await, so the count belongs to this net even if another is probed while the
  // layers redraw.
  const count = CAMState.highlightedNodes.length;
  // highlightNet redraws the overlay alone; the layer drawings need this second step.
  if (CAMState._isActiveCAMSession) await reRenderActiveCAMLayers({ quiet: true });
  showToast(
    net === null
      ? 'Cleared net highlight'
      : `Highlighted Net "${net}" (${count} connected pins/nodes)${describePinsOffBoard()}`,
  );
}

const COLUMNS: readonly Column<NetNode>[] = [
  { title: 'Net Name', cell: ({ net }) => html`<b title=${net}>${net}</b>` },
  { title: 'RefDes · Pin', width: '100px', cell: ({ refDes, pin }) => `${refDes || 'TP'}-${pin || '1'}` },
  { title: 'X (mil / mm)', width: '175px', numeric: true, cell: ({ xIn }) => position(xIn) },
  { title: 'Y (mil / mm)', width: '175px', numeric: true, cell: ({ yIn }) => position(yIn) },
  {
    title: 'Action',
    width: '105px',
    cell: ({ net }) =>
      button({
        label: 'Cross-Probe',
        className: 'btn small',
        lit: net === CAMState.highlightNet,
        data: { net },
        command: () => crossProbe(net),
      }),
  },
];

export function openNetTracerModal(): void {
  // Asks for the netlist itself, because the pins cannot tell: netNodes answers example pins
  // without a netlist, and none for a netlist that has no test points.
  const hasNetlist = Boolean(inspected('netlist'));
  const nodes = netNodes();
  // A Set keeps the first appearance of each name. The eight example pins give VIN_24V, VCC_5V,
  // SENSE_P and GND, hence "All Nets (4)".
  const nets = [...new Set(nodes.map(({ net }) => net))];
  const options = [
    { value: '', label: `All Nets (${nets.length})` },
    ...nets.map((net) => ({ value: net, label: net })),
  ];
  // An empty net stands for all nets and matches the value of the first option.
  const filter = { text: '', net: '' };
  const table = createLongTable(
    COLUMNS,
    nodes.length > 0 ? 'No pin matches the filter.' : 'The netlist has no test points.',
  );

  function matching(): NetNode[] {
    const text = filter.text.toLowerCase();
    return nodes.filter(
      ({ net, refDes }) =>
        (filter.net === '' || net === filter.net) && [net, refDes].some((name) => name.toLowerCase().includes(text)),
    );
  }

  // Used under guard, so typing in the text filter does not rebuild what may be thousands of
  // options; only a change of net does.
  const netChoice = () =>
    selectField({ title: 'Net', value: filter.net, options, onChange: (net) => Object.assign(filter, { net }) });

  const modal = openModal({
    id: 'qv-net-tracer-modal',
    icon: 'netTracer',
    badge: 'NET TRACER',
    title: 'Netlist & Pin Cross-Probe',
    width: 740,
    height: 560,
    body: () => html`
      <p class="notice tone-warning" ?hidden=${hasNetlist}>No netlist is loaded, so these pins are an example. IPC-D-356 on the CAD & CAM tab opens one.</p>
      <div class="row cam-search">
        ${textField({
          title: 'Filter',
          placeholder: 'Filter by Net Name (e.g. VCC_5V, GND) or RefDes (U1, R1, C2)...',
          continuous: true,
          value: filter.text,
          onChange: (text) => Object.assign(filter, { text }),
        })}
        ${guard([filter.net], netChoice)}
      </div>
      ${table(matching())}
    `,
    footer: ({ close }) => [
      button({ label: 'Clear Net Highlight', command: () => crossProbe(null) }),
      button({ label: 'Done', className: 'btn primary', command: close }),
    ],
  });
  // Runs after openModal, since the field must exist before it can take the focus.
  modal.element.querySelector<HTMLElement>('.cam-search input')?.focus();
}
