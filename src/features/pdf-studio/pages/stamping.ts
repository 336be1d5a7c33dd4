/** Watermark, page numbers, Bates numbers, header and footer. */
import { mmToPoints } from '#engines/pdf/pages/paper';
import { currentDocument } from '../document/state';
import { stdFam } from '../fonts/choices';
import { standardFace } from '../fonts/standard-faces';
import { type Answers, asking, choices } from './form';
import { editPages, pickSet, today, typesetter, which } from './operation';

/**
 * Serves both as the default format of the page numbers and as the suggested footer centre.
 */
const PAGE_OF_PAGES = 'Page {n} of {N}';
const BATES_PREFIX = 'DWG-';
const BATES_COLOR = '#1e293b';
const WATERMARK_GREY = '#888888';

/**
 * Shared by the page numbers and the running texts. Its value is also the fallback size in nums,
 * bates and hf, so a change here reaches all three.
 */
const textSize = {
  id: 'size',
  type: 'number',
  label: 'Size (pt)',
  width: 'third',
  value: 10,
  min: 6,
  max: 40,
} as const;

/**
 * The ids are the names under which wm finds its answers, and `as const` keeps them as literal
 * types. Renaming one here means renaming it in wm too.
 */
const watermarkFields = [
  { id: 'text', label: 'Text', value: 'CONFIDENTIAL' },
  stdFam,
  { id: 'size', type: 'number', label: 'Size (pt)', width: 'third', value: 60, min: 8, max: 300 },
  { id: 'opacity', type: 'number', label: 'Opacity %', width: 'third', value: 20, min: 1, max: 100 },
  { id: 'angle', type: 'number', label: 'Angle (°)', width: 'third', value: 45, min: -180, max: 180 },
  { id: 'color', type: 'color', label: 'Colour', value: WATERMARK_GREY },
  which,
] as const;

/**
 * Does nothing when the text is missing or empty, and that is settled before the pages are picked.
 * Called without answers it therefore adds no watermark.
 */
export async function wm(answers: Answers<typeof watermarkFields> = {}): Promise<void> {
  // These defaults replace only a missing answer, so an angle of 0 is kept and gives a level text.
  const { text, fam, size, opacity, angle = 45, color = WATERMARK_GREY } = answers;
  if (!text) return;
  const pages = pickSet(answers.which);
  // Here a size or opacity of 0 also falls back, to 60 and 20. The opacity is asked for in percent
  // and handed on as a fraction: 20 becomes 0.2.
  const mark = {
    text,
    face: standardFace(fam, { bold: true }),
    size: size || 60,
    opacity: (opacity || 20) / 100,
    angle,
    color,
  };
  await editPages(async (engine, writer) => {
    await engine.stampWatermark(writer, pages, mark, await typesetter());
  }, 'Watermark added');
}

export const askForWatermark = asking('Watermark', watermarkFields, 'Apply', wm);

/**
 * There is no choice of pages here, and the first number has no lower bound, so 0 or a negative
 * start can be entered.
 */
const numberFields = [
  { id: 'fmt', label: 'Format', value: PAGE_OF_PAGES },
  stdFam,
  {
    id: 'pos',
    type: 'select',
    label: 'Position',
    width: 'third',
    options: choices({
      'bottom-center': 'Bottom centre',
      'bottom-right': 'Bottom right',
      'bottom-left': 'Bottom left',
      'top-center': 'Top centre',
      'top-right': 'Top right',
      'top-left': 'Top left',
    }),
  },
  textSize,
  { id: 'start', type: 'number', label: 'First number', width: 'third', value: 1, whole: true, required: true },
] as const;

/**
 * Takes no page choice and hands the engine none, unlike the other stamps in this module. A start
 * of 0 is kept because only a missing one becomes 1, while a size of 0 falls back to the shared
 * text size.
 */
export async function nums(answers: Answers<typeof numberFields> = {}): Promise<void> {
  const { fmt = PAGE_OF_PAGES, fam, pos = 'bottom-center', size, start = 1 } = answers;
  const numbering = { format: fmt, face: standardFace(fam), position: pos, size: size || textSize.value, start };
  await editPages(
    async (engine, writer) => engine.numberPages(writer, numbering, await typesetter()),
    'Page numbers added',
  );
}

export const askForNumbers = asking('Page numbers', numberFields, 'Apply', nums);

const batesFields = [
  { id: 'prefix', label: 'Prefix', width: 'half', value: BATES_PREFIX },
  { id: 'suffix', label: 'Suffix (optional)', width: 'half' },
  { id: 'digits', type: 'number', label: 'Zero-Pad Digits', width: 'half', value: 6, min: 1, max: 12, whole: true },
  { id: 'start', type: 'number', label: 'Starting Number', width: 'half', value: 1, min: 1, whole: true },
  {
    id: 'pos',
    type: 'select',
    label: 'Stamp Position',
    width: 'third',
    options: choices({
      'bottom-right': 'Bottom Right',
      'bottom-left': 'Bottom Left',
      'top-right': 'Top Right',
      'top-left': 'Top Left',
    }),
  },
  { id: 'size', type: 'number', label: 'Font Size (pt)', width: 'third', value: 10, min: 6, max: 32 },
  { id: 'color', type: 'color', label: 'Stamp Colour', width: 'third', value: BATES_COLOR },
  which,
] as const;

/**
 * Can be called without the dialog, so each setting has a fallback here. Empty and zero answers
 * count as missing: 0 digits become 6, and a start of 0 becomes 1. The suffix is the exception,
 * since an empty one is a valid choice and stays empty.
 */
export async function bates(answers: Answers<typeof batesFields> = {}): Promise<void> {
  const pages = pickSet(answers.which);
  const numbering = {
    prefix: answers.prefix || BATES_PREFIX,
    suffix: answers.suffix ?? '',
    digits: answers.digits || 6,
    start: answers.start || 1,
    position: answers.pos || 'bottom-right',
    size: answers.size || textSize.value,
    color: answers.color || BATES_COLOR,
  };
  // The pages were picked before the edit, so the number in the message is the length of the very
  // list that is handed to the engine.
  await editPages(
    async (engine, writer) => engine.stampBates(writer, pages, numbering, await typesetter()),
    `Bates numbering applied to ${pages.length} page(s)`,
  );
}

export const askForBates = asking('Bates Numbering Stamp', batesFields, 'Apply Bates #', bates);

/**
 * The texts suggested here belong to the dialog alone; hf does not repeat them as its defaults.
 */
const runningTextFields = [
  { id: 'hl', label: 'Header left', width: 'third' },
  { id: 'hc', label: 'Header centre', width: 'third' },
  { id: 'hr', label: 'Header right', width: 'third' },
  { id: 'fl', label: 'Footer left', width: 'third', value: '{file}' },
  { id: 'fc', label: 'Footer centre', width: 'third', value: PAGE_OF_PAGES },
  { id: 'fr', label: 'Footer right', width: 'third', value: '{date}' },
  stdFam,
  textSize,
  { id: 'margin', type: 'number', label: 'Margin (mm)', width: 'third', value: 10, min: 2, max: 60 },
  { ...which, width: 'third' },
  { type: 'note', text: 'You can use {n} page number, {N} page count, {date} and {file}.' },
] as const;

/**
 * A position left out stays blank: hf({ hl: 'Draft' }) fills the header left and passes empty
 * strings for the other five.
 */
export async function hf(answers: Answers<typeof runningTextFields> = {}): Promise<void> {
  const { hl = '', hc = '', hr = '', fl = '', fc = '', fr = '', fam, size, margin = 10 } = answers;
  const pages = pickSet(answers.which);
  // Placeholders such as {date} are passed on as typed, with the date and file name beside them
  // for the engine. The margin changes from millimetres to points, so 10 mm become about 28.3. A
  // margin of 0 stays 0, as only a missing one takes the default.
  const texts = {
    header: { left: hl, center: hc, right: hr },
    footer: { left: fl, center: fc, right: fr },
    face: standardFace(fam),
    size: size || textSize.value,
    margin: mmToPoints(margin),
    date: today(),
    file: currentDocument().name,
  };
  await editPages(
    async (engine, writer) => engine.stampHeaderAndFooter(writer, pages, texts, await typesetter()),
    'Header and footer added',
  );
}

export const askForHeaderAndFooter = asking('Header and footer', runningTextFields, 'Apply', hf);
