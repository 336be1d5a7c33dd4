/*
 * Lists the parts of a bill of materials in a searchable modal, reads a new list from a text file,
 * and switches the part centroids on the canvas on and off. The list lives in CAMState.bomItems.
 * The import replaces it there, while the table and the canvas read it back through placedBOM,
 * which adds or corrects places from a loaded netlist. The search text belongs to one opening of
 * the modal.
 */
import { html } from 'lit-html';
import { decodeText } from '#core/encodings';
import { lazy } from '#core/lazy';
import { roundTo } from '#core/numbers';
import { qvRedrawOverlay } from '#features/compare';
import { native } from '#platform/native';
import { button, checkField, textField } from '#ui/controls';
import { openModal } from '#ui/modal';
import { showToast } from '#ui/toast';
import { type BOMItem, CAMState } from '../state/state';
import { type Column, createLongTable } from '../view/long-table';
import { parseBOM } from './bom-csv';
import { placedBOM } from './bom-places';
import { describePinsOffBoard } from './pins';

const SAMPLE_BOM = `F1,0451016.MRL,16A Fast Fuse,2410_SMD,450,850
U1,LM2596S-5.0,5.0V 3A Buck,TO-263-5,1200,750
R1,RC0603FR-0710KL,10kΩ ±1%,0603,1600,450
C1,GRM32ER71E106KA,100µF 25V,1210,1850,650
C2,CL10B106MQ8NNNC,10µF 16V,0603,2150,650,Added (Rev B)`;

/**
 * The modal tells the example from an imported list by identity, so this has to answer the same
 * array on each call.
 */
const sampleItems = lazy(() => parseBOM(SAMPLE_BOM));

/**
 * Tests for undefined, so a part at 0 still counts as placed. F1 of the sample reads "(450, 850)
 * mil"; a part that lacks either coordinate gets a dash.
 */
const placeOf = ({ xMil, yMil }: BOMItem): string =>
  xMil === undefined || yMil === undefined ? '—' : `(${roundTo(xMil, 1)}, ${roundTo(yMil, 1)}) mil`;

const COLUMNS: readonly Column<BOMItem>[] = [
  { title: 'RefDes', width: '70px', cell: ({ refDes }) => html`<b title=${refDes}>${refDes}</b>` },
  {
    title: 'Part Number',
    width: '165px',
    cell: ({ partNumber }) => html`<span class="mono" title=${partNumber}>${partNumber}</span>`,
  },
  { title: 'Value', cell: ({ value }) => html`<b title=${value}>${value}</b>` },
  { title: 'Footprint', cell: ({ pkg }) => html`<span title=${pkg}>${pkg}</span>` },
  { title: 'Centroid (mil)', width: '145px', cell: placeOf },
  { title: 'Status', cell: ({ status }) => status },
];

/**
 * CAMState stays untouched until the file has passed each check, so a failed import leaves the
 * current list in place.
 */
async function importBOM(): Promise<void> {
  const [file] = await native.openFiles({
    title: 'Import Bill of Materials / Centroid CSV (.csv)',
    filters: [{ name: 'CSV BOM / Pick & Place', extensions: ['csv', 'txt', 'pos'] }],
  });
  if (!file) return;
  const text = decodeText(file.bytes);
  // A workbook would replace the list with rows of garbage.
  if (text.includes('\0')) return showToast(`Could not read ${file.name}: it is not a text file.`);
  const items = parseBOM(text);
  if (items.length === 0) return showToast(`${file.name} lists no parts.`);
  // Replaced, not edited in place: placedBOM works out its places again only when this reference
  // or the netlist records change.
  CAMState.bomItems = items;
  qvRedrawOverlay();
  showToast(`Imported ${items.length} BOM components.`);
}

/**
 * The flag has to be set before the notice is built, as describePinsOffBoard counts BOM pins only
 * while it is on.
 */
function showPins(shown: boolean): void {
  CAMState.showBOMOverlay = shown;
  qvRedrawOverlay();
  showToast(shown ? `BOM component centroids shown on canvas${describePinsOffBoard()}` : 'BOM overlay hidden');
}

/**
 * An empty search matches each part, since any string includes the empty one. Searching placedBOM
 * rather than the raw list lets the table show the same places as the canvas.
 */
function itemsMatching(text: string): BOMItem[] {
  const wanted = text.toLowerCase();
  return placedBOM().filter(({ refDes, value, partNumber }) =>
    [refDes, value, partNumber].some((field) => field.toLowerCase().includes(wanted)),
  );
}

export function openBOMOverlayModal(): void {
  // Fills an empty list only, so an imported one survives reopening. The sample then also feeds
  // the canvas overlay.
  if (CAMState.bomItems.length === 0) CAMState.bomItems = sampleItems();
  // Kept outside body, so the text outlasts each drawing of the modal.
  const search = { text: '' };
  // Made once per opening: the table owns its scrolling element, and a new one in each drawing
  // would lose the scroll position.
  const table = createLongTable(COLUMNS, 'No component matches the search.');
  openModal({
    id: 'qv-bom-modal',
    icon: 'bomLoc',
    badge: 'BOM LOCATOR',
    title: 'Component & Centroid Lookup',
    width: 760,
    height: 520,
    body: () => html`
      <p class="notice tone-warning" ?hidden=${CAMState.bomItems !== sampleItems()}>No bill of materials is loaded, so these parts are an example.</p>
      <div class="row cam-search">
        ${textField({
          title: 'Search',
          placeholder: 'Search RefDes (U1, R1, C2), Value (10kΩ, 10µF) or Part Number...',
          continuous: true,
          value: search.text,
          onChange: (text) => Object.assign(search, { text }),
        })}
        ${button({ icon: 'open', label: 'Import BOM CSV', command: importBOM })}
      </div>
      ${checkField({ label: 'Show BOM Pins on Canvas', value: CAMState.showBOMOverlay, onChange: showPins })}
      ${table(itemsMatching(search.text))}
    `,
    footer: (modal) => button({ label: 'Done', className: 'btn primary', command: modal.close }),
  });
}
