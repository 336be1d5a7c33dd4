/*
 * Shows a modal with one button for each sample drawing and runs the command of the one that is
 * clicked. The choices are plain data, and choiceView turns each into a card with its icon, title
 * and description. It is given the open modal too, since its click handler has to close it.
 * Nothing is loaded here; that is left to the commands.
 */
import { html, type TemplateResult } from 'lit-html';
import { type CommandRef, perform } from '#ui/commands';
import { type IconName, icon } from '#ui/icons/icon';
import { type Modal, openModal } from '#ui/modal';
import './samples.css';

interface SampleChoice {
  id: string;
  icon: IconName;
  title: string;
  description: string;
  command: CommandRef;
}

const CHOICES: readonly SampleChoice[] = [
  {
    id: 'qv-modal-btn-schematic',
    icon: 'tabCompare',
    title: 'Schematic PDF (Rev A vs Rev B)',
    description: '2-page vector schematic with component value and placement changes',
    command: 'sampleSchematic',
  },
  {
    id: 'qv-modal-btn-gerber',
    icon: 'pcbCam',
    title: 'PCB Gerber + Drill + IPC-D-356',
    description: 'RS-274X copper, Excellon drill, and netlist with 4.0 mil clearance violation',
    command: 'sampleGerber',
  },
  {
    id: 'qv-modal-btn-dxf',
    icon: 'tabCad',
    title: 'Mechanical CAD (.dxf Rev A vs Rev B)',
    description: 'Multi-layer R2000 enclosure drawing with entity and cutout modifications',
    command: 'sampleDXF',
  },
];

function choiceView(choice: SampleChoice, modal: Modal): TemplateResult {
  // The modal closes before the command starts, so it does not stay over the drawings while they
  // load. The promise is not awaited, so the click handler returns at once.
  const choose = (): void => {
    modal.close();
    void perform(choice.command, choice.title);
  };
  return html`<button type="button" id=${choice.id} class="card sample-choice" @click=${choose}>
    ${icon(choice.icon)}<b>${choice.title}</b><span class="muted">${choice.description}</span>
  </button>`;
}

export function promptSampleDrawings(): void {
  openModal({
    id: 'qv-sample-modal',
    title: 'Sample Files',
    closeId: 'qv-sample-modal-close',
    width: 560,
    body: (modal) => CHOICES.map((choice) => choiceView(choice, modal)),
  });
}
