/** The tools that first fetch something (a picture, a signature, a stamp) and then place it with one click. */
import { messageOf } from '#core/errors';
import { dataUrlOf } from '#platform/blob';
import { contextOf, createCanvas, releaseCanvas } from '#platform/canvas';
import { chooseFiles } from '#platform/file-chooser';
import { textWidth } from '#platform/fonts/metrics';
import { dialog } from '#ui/dialog/dialog';
import { centredOn } from '../annotations/geometry';
import { addAnn } from '../annotations/store';
import { st } from '../document/status';
import { loadImg } from '../paint/pictures';
import { stampFont } from '../paint/text';
import type { ToolId } from './catalog';
import type { ToolHandler } from './handler';
import { activeTool, toolState } from './state';
import { setTool, toolChosen } from './switching';

/**
 * Limits the initial width only; the height follows from the picture's proportions.
 */
const MAX_PICTURE_WIDTH = 160;
/**
 * `padding` is the total added to the text width, both sides together.
 */
const STAMP = { fontSize: 20, padding: 28, height: 34 };

/**
 * The keys double as the choices in the stamp dialog, in this order.
 */
const STAMP_COLOURS: Readonly<Record<string, string>> = {
  APPROVED: '#0b8a3d',
  REJECTED: '#d62d2d',
  REVIEWED: '#1a3cff',
  CHECKED: '#0b8a3d',
  DRAFT: '#666666',
  'FOR COMMENT': '#d97706',
  VOID: '#d62d2d',
  CONFIDENTIAL: '#b91c1c',
  'AS-BUILT': '#0284c7',
  'FINAL RELEASE': '#059669',
};

/**
 * Redraws the picture at its natural size to get PNG data. The data URL must be taken before the
 * canvas is released.
 */
function asPng(image: HTMLImageElement): string {
  const canvas = createCanvas(image.naturalWidth, image.naturalHeight);
  contextOf(canvas).drawImage(image, 0, 0);
  const dataUrl = canvas.toDataURL('image/png');
  releaseCanvas(canvas);
  return dataUrl;
}

/**
 * Loads a picture and keeps it in the tool state until a click on the page places it.
 */
async function holdPicture(source: string, tool: ToolId, name: string): Promise<void> {
  const img = await loadImg(source);
  // The user may have changed tools while the file or dialog was open or the picture was loading;
  // the result is then dropped.
  if (activeTool() !== tool) return;
  // PNG and JPEG data is kept as it came. Anything else, such as a WebP file, is converted to PNG.
  toolState().img = { img, dataUrl: /^data:image\/(png|jpeg)/.test(source) ? source : asPng(img) };
  st(`Click on the page to place the ${name}.`);
}

/**
 * Cancelling the chooser yields no file and goes back to the select tool, so that no picture tool
 * stays in hand with nothing to place.
 */
async function pickImage(): Promise<void> {
  const [file] = await chooseFiles('image/png,image/jpeg,image/webp');
  if (file) await holdPicture(await dataUrlOf(file), 'image', 'image');
  else setTool('select');
}

async function signPad(): Promise<void> {
  const answer = await dialog(
    'Draw your signature',
    [
      { id: 'sig', type: 'pad' },
      { type: 'note', text: 'Draw with the mouse or touch. It is placed as an image you can move and resize.' },
    ],
    'Use',
  );
  // A confirmed dialog without a drawing is treated like a cancelled one.
  if (answer?.sig) await holdPicture(answer.sig, 'sign', 'signature');
  else setTool('select');
}

async function stampPad(): Promise<void> {
  const answer = await dialog(
    'Stamp',
    [
      { id: 'stamp', type: 'select', label: 'Stamp', options: Object.keys(STAMP_COLOURS) },
      { type: 'note', text: 'Click on the page to place it. The stamp is drawn into the page when you save.' },
    ],
    'Next',
  );
  if (!answer) return setTool('select');
  // The text chosen is also the key to its colour, as the options are the table's own keys.
  toolState().stamp = { text: answer.stamp, color: STAMP_COLOURS[answer.stamp] };
  st('Click on the page to place the stamp.');
}

/**
 * Tools missing from this table need nothing fetched before the first click.
 */
const PICKERS: Partial<Record<ToolId, () => Promise<void>>> = { image: pickImage, sign: signPad, stamp: stampPad };

/**
 * Picking a tool starts its picker. For a tool without one the optional call skips the whole
 * chain, `catch` included; a failed picker ends as a status message.
 */
export function initPickers(): void {
  toolChosen.on((tool) => PICKERS[tool]?.().catch((error) => st(`Could not read the picture: ${messageOf(error)}`)));
}

export const pictureTool: ToolHandler = {
  click({ at }) {
    const waiting = toolState().img;
    // A click before the picture has arrived does nothing.
    if (!waiting) return;
    const { naturalWidth, naturalHeight } = waiting.img;
    const width = Math.min(MAX_PICTURE_WIDTH, naturalWidth);
    // An 800 by 600 picture is placed at 160 by 120 around the click, while one 100 wide keeps its
    // size. Spreading `waiting` puts both the image and its data URL on the record.
    addAnn({ t: 'image', ...centredOn(at, width, (width * naturalHeight) / naturalWidth), ...waiting });
    // One click places one picture, after which the select tool takes over.
    setTool('select');
  },
};

export const stampTool: ToolHandler = {
  click({ at }) {
    const waiting = toolState().stamp;
    if (!waiting) return;
    // Measured in the font built for the stamp's size, so the box fits its words: text 90 wide
    // gives a box of 118 by 34.
    const width = textWidth(stampFont(STAMP.fontSize), waiting.text) + STAMP.padding;
    addAnn({ t: 'stamp', ...centredOn(at, width, STAMP.height), fs: STAMP.fontSize, ...waiting });
    setTool('select');
  },
};
