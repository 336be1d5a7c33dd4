/*
 * Loads a font file that the user picks, registers it with the browser under a name taken from the
 * file name, and applies it to the text style. A map in this module keeps each face with its
 * bytes, and the dialogs' font list and the font files handed to other code are both read from
 * that map.
 */
import { messageOf } from '#core/errors';
import { chooseFiles } from '#platform/file-chooser';
import { forgetTextWidths } from '#platform/fonts/metrics';
import { showToast } from '#ui/toast';
import { st } from '../document/status';
import { scheduleOverlay } from '../paint/overlay';
import { applyTextStyle } from '../tools/styling';
import { catalogChoices, type FontChoice } from './choices';

/** By family. They last for the run, and go into a PDF only as pictures of the text. */
const customFonts = new Map<string, { face: FontFace; bytes: ArrayBuffer }>();

export const customFamilies = (): string[] => [...customFonts.keys()];

/**
 * Hands out the stored buffers themselves, not copies.
 */
export const customFontFiles = (): Record<string, ArrayBuffer> =>
  Object.fromEntries([...customFonts].map(([family, { bytes }]) => [family, bytes]));

/** The families that the text dialogs offer. */
export const getFontOptionsList = (): FontChoice[] => [
  ...catalogChoices(),
  ...customFamilies().map((value) => ({ value, label: `${value} (Custom Loaded Font)` })),
];

/**
 * "My_Font-Bold.ttf" becomes "My Font Bold"; a name with nothing left, such as "---.otf", becomes
 * "CustomFont".
 */
const familyNamedAfter = (fileName: string): string =>
  fileName
    .replace(/\.(ttf|otf|woff2?)$/i, '')
    .replace(/[-_]+/g, ' ')
    .trim() || 'CustomFont';

async function register(family: string, file: File): Promise<void> {
  const bytes = await file.arrayBuffer();
  // Loading comes before any change, so a file that fails to parse leaves an earlier font of that
  // name in place.
  const face = await new FontFace(family, bytes).load();
  const replaced = customFonts.get(family);
  if (replaced) document.fonts.delete(replaced.face);
  document.fonts.add(face);
  customFonts.set(family, { face, bytes });
  // Widths measured under this name until now came from another face.
  forgetTextWidths();
  scheduleOverlay();
}

export async function loadCustomFontFile(): Promise<void> {
  const [file] = await chooseFiles('.ttf,.otf,.woff,.woff2');
  if (!file) return;
  const family = familyNamedAfter(file.name);
  try {
    await register(family, file);
  } catch (error) {
    st(`Could not load font file: ${messageOf(error)}`);
    return;
  }
  applyTextStyle({ fam: family }, 'Change font family');
  st(`Loaded custom font "${family}" — ready for text annotations!`);
  showToast(`Loaded custom font: ${family}`);
}
