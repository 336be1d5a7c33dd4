/** Paper size, crop and margins. */

import type { PDFDocument } from '@cantoo/pdf-lib';
import { fixed } from '#core/numbers';
import { landscape, mmToPoints, PAPER_SIZES, type PaperSize } from '#engines/pdf/pages/paper';
import { isCalibrated } from '../document/state';
import { st } from '../document/status';
import { type Answers, asking, choices, entryOf } from './form';
import { editPages, type PageEngine, pickSet, which } from './operation';

/** In shares. Sheets of one size differ by a little in how they were written. */
const SAME_SCALE = 0.001;

/** `change` answers by how much the drawing on each of `pages` grew. */
async function rescale(
  pages: readonly number[],
  change: (engine: PageEngine, writer: PDFDocument) => Promise<number[]> | number[],
  message: string,
): Promise<void> {
  let isUneven = false;
  const succeeded = await editPages(async (engine, writer) => {
    const scales = await change(engine, writer);
    if (pages.length < writer.getPageCount()) scales.push(1);
    isUneven = Math.max(...scales) / Math.min(...scales) > 1 + SAME_SCALE;
    return isUneven ? undefined : scales[0];
  }, message);
  if (succeeded && isUneven && isCalibrated()) st(`${message}. Calibrate again before you measure on a resized page.`);
}

const PAPER_LABELS: Record<keyof typeof PAPER_SIZES, string> = {
  a4: 'ISO A4 (210 × 297 mm)',
  a3: 'ISO A3 (297 × 420 mm)',
  letter: 'US Letter (8.5 × 11 in)',
  legal: 'US Legal (8.5 × 14 in)',
  tabloid: 'Tabloid / ANSI B (11 × 17 in)',
  ansic: 'ANSI C Schematic (17 × 22 in)',
  ansid: 'ANSI D Blueprint (22 × 34 in)',
};

const resizeFields = [
  { id: 'preset', type: 'select', label: 'Paper Size Preset', options: choices(PAPER_LABELS) },
  {
    id: 'orient',
    type: 'select',
    label: 'Orientation',
    options: choices({ portrait: 'Portrait', landscape: 'Landscape' }),
  },
  { id: 'scaleContent', type: 'checkbox', label: 'Scale page content proportionally to fit new size', value: true },
  which,
] as const;

export async function resize(answers: Answers<typeof resizeFields> = {}): Promise<void> {
  const { preset = 'a4', orient = 'portrait', scaleContent = false } = answers;
  const pages = pickSet(answers.which);
  const upright = entryOf<PaperSize>(PAPER_SIZES, preset) ?? PAPER_SIZES.a4;
  const paper = orient === 'landscape' ? landscape(upright) : upright;
  await rescale(
    pages,
    (engine, writer) => engine.resizePages(writer, pages, paper, scaleContent),
    `Resized ${pages.length} page(s) to ${preset.toUpperCase()} (${orient})`,
  );
}

export const askToResize = asking('Resize Page Dimensions', resizeFields, 'Resize Pages', resize);

const cropFields = [
  { id: 'top', type: 'number', label: 'Top margin (mm)', width: 'half', value: 10, min: 0 },
  { id: 'right', type: 'number', label: 'Right margin (mm)', width: 'half', value: 10, min: 0 },
  { id: 'bottom', type: 'number', label: 'Bottom margin (mm)', width: 'half', value: 10, min: 0 },
  { id: 'left', type: 'number', label: 'Left margin (mm)', width: 'half', value: 10, min: 0 },
  which,
  { id: 'reset', type: 'checkbox', label: 'Remove crop instead (show the full page again)' },
] as const;

export async function crop(answers: Answers<typeof cropFields> = {}): Promise<void> {
  const pages = pickSet(answers.which);
  const [top, right, bottom, left] = [answers.top, answers.right, answers.bottom, answers.left].map((side = 0) =>
    mmToPoints(side),
  );
  if (answers.reset) await editPages((engine, writer) => engine.removeCrop(writer, pages), 'Crop removed');
  else
    await editPages((engine, writer) => engine.cropPages(writer, pages, { top, right, bottom, left }), 'Pages cropped');
}

export const askToCrop = asking('Crop pages', cropFields, 'Apply', crop);

const MARGIN_MM = { normal: 25.4, narrow: 12.7, moderate: 19.05, wide: 38.1 };
const CUSTOM_MARGIN_MM = 20;

const marginFields = [
  {
    id: 'preset',
    type: 'select',
    label: 'Margin Preset',
    width: 'half',
    options: choices({
      normal: 'Normal (25.4 mm / 1.0 in)',
      narrow: 'Narrow (12.7 mm / 0.5 in)',
      moderate: 'Moderate (19.05 mm / 0.75 in)',
      wide: 'Wide (38.1 mm / 1.5 in)',
      custom: 'Custom Margin (mm)',
    }),
  },
  {
    id: 'customMM',
    type: 'number',
    label: 'Custom Margin (mm)',
    width: 'half',
    value: CUSTOM_MARGIN_MM,
    min: 5,
    max: 80,
  },
  {
    id: 'mode',
    type: 'select',
    label: 'Content Adjustment',
    options: choices({
      scale: 'Scale & center page content inside margins',
      guides: 'Keep existing content scale (guides only)',
    }),
  },
  { id: 'drawGuides', type: 'checkbox', label: 'Draw subtle print margin boundary frame on page', value: true },
  which,
] as const;

export async function margins(answers: Answers<typeof marginFields> = {}): Promise<void> {
  const { preset = 'normal', customMM, mode = 'scale', drawGuides } = answers;
  const pages = pickSet(answers.which);
  const millimetres =
    preset === 'custom' ? customMM || CUSTOM_MARGIN_MM : (entryOf(MARGIN_MM, preset) ?? MARGIN_MM.normal);
  const pad = mmToPoints(millimetres);
  await rescale(
    pages,
    async (engine, writer) => {
      const scales = mode === 'scale' ? engine.shrinkIntoMargins(writer, pages, pad) : [1];
      if (drawGuides) await engine.drawMarginGuides(writer, pages, pad);
      return scales;
    },
    `Applied ${preset} page margins (${fixed(millimetres, 1)} mm)`,
  );
}

export const askForMargins = asking('Page Margins', marginFields, 'Apply Margins', margins);
