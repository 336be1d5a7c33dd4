import { DEFAULT_FAMILY } from '#platform/fonts/catalog';

/** The only families that go into a PDF as real text. By weight and slant: plain, bold, italic, both. */
const FACES = {
  Helvetica: ['Helvetica', 'Helvetica-Bold', 'Helvetica-Oblique', 'Helvetica-BoldOblique'],
  Times: ['Times-Roman', 'Times-Bold', 'Times-Italic', 'Times-BoldItalic'],
  Courier: ['Courier', 'Courier-Bold', 'Courier-Oblique', 'Courier-BoldOblique'],
} as const;

type StandardFamily = keyof typeof FACES;

const isListed = (family: string): family is StandardFamily => Object.hasOwn(FACES, family);

export const isStandardFamily = (family: string | undefined): boolean => isListed(family || DEFAULT_FAMILY);

/** The PDF base-font name of a family's face; any other family takes Helvetica's. */
export function standardFace(family = DEFAULT_FAMILY, style: { bold?: boolean; italic?: boolean } = {}): string {
  const faces = FACES[isListed(family) ? family : DEFAULT_FAMILY];
  return faces[(style.bold ? 1 : 0) + (style.italic ? 2 : 0)];
}
