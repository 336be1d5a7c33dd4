/** Page colour and page border. */
import { clamp } from '#core/geometry';
import { mmToPoints } from '#engines/pdf/pages/paper';
import { type Answers, asking, choices, entryOf } from './form';
import { editPages, pickSet, which } from './operation';

const TINTS = {
  cream: '#fdfbf7',
  sky: '#f0f9ff',
  mint: '#f0fdf4',
  slate: '#f1f5f9',
  blueprint: '#0f172a',
  white: '#ffffff',
};
const TINT_PERCENT = 35;
const FAINTEST_TINT = 0.08;

const tintFields = [
  {
    id: 'preset',
    type: 'select',
    label: 'Paper Tint Preset',
    options: choices({
      cream: `Warm Cream / Reader Paper (${TINTS.cream})`,
      sky: `Soft Sky Blue (${TINTS.sky})`,
      mint: `Soft Engineering Mint (${TINTS.mint})`,
      slate: `Light Slate Gray (${TINTS.slate})`,
      custom: 'Custom Colour Picker below',
    }),
  },
  { id: 'color', type: 'color', label: 'Custom Page Colour', width: 'half', value: TINTS.cream },
  {
    id: 'opacity',
    type: 'number',
    label: 'Tint Strength / Opacity (%)',
    width: 'half',
    value: TINT_PERCENT,
    min: 10,
    max: 100,
  },
  which,
] as const;

export async function pagecolor(answers: Answers<typeof tintFields> = {}): Promise<void> {
  const pages = pickSet(answers.which);
  const color = (answers.preset === 'custom' ? answers.color : entryOf(TINTS, answers.preset)) || TINTS.cream;
  const opacity = clamp((answers.opacity || TINT_PERCENT) / 100, FAINTEST_TINT, 1);
  await editPages(
    (engine, writer) => engine.tintPages(writer, pages, color, opacity),
    `Applied page background tint (${color})`,
  );
}

export const askForPageColor = asking('Page Background Colour', tintFields, 'Apply Page Colour', pagecolor);

const BORDER_MARGIN_MM = 12;
const BORDER_WIDTH = 1.5;
const THINNEST_BORDER = 0.5;

const borderFields = [
  {
    id: 'style',
    type: 'select',
    label: 'Border Style',
    options: choices({
      single: 'Single Line Border',
      double: 'Double Line Formal Border',
      engineering: 'Engineering Drawing Frame + Title Box',
      dashed: 'Dashed Cut / Margin Border',
    }),
  },
  {
    id: 'marginMM',
    type: 'number',
    label: 'Distance from Page Edge (mm)',
    width: 'half',
    value: BORDER_MARGIN_MM,
    min: 3,
    max: 50,
  },
  {
    id: 'widthPt',
    type: 'number',
    label: 'Line Thickness (pt)',
    width: 'half',
    value: BORDER_WIDTH,
    min: THINNEST_BORDER,
    max: 10,
  },
  { id: 'color', type: 'color', label: 'Border Colour', value: '#185abd' },
  which,
] as const;

export async function pageborder(answers: Answers<typeof borderFields> = {}): Promise<void> {
  const pages = pickSet(answers.which);
  const border = {
    style: answers.style ?? 'single',
    margin: mmToPoints(answers.marginMM || BORDER_MARGIN_MM),
    lineWidth: Math.max(THINNEST_BORDER, answers.widthPt || BORDER_WIDTH),
    color: answers.color || '#1e3a8a',
  };
  await editPages((engine, writer) => engine.drawBorders(writer, pages, border), `Added ${border.style} page border`);
}

export const askForBorder = asking('Page Borders & Engineering Frame', borderFields, 'Add Page Border', pageborder);
