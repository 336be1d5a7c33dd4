/*
 * Holds the named looks that a text can be given, each a full style built by laying a few
 * differences over one base style. The gallery draws its cards from the map, and the actions look
 * a style up by the same key.
 */
import type { TextStyle } from '../../tools/state';

/** A preset leaves strike-through, alignment and line spacing as they are. */
export type PresetStyle = Omit<TextStyle, 'strike' | 'align' | 'lineHeight'>;

interface Preset {
  readonly name: string;
  readonly title: string;
  readonly sample: string;
  readonly style: PresetStyle;
}

/**
 * Both the base of the other presets and the answer for an unknown key.
 */
const NORMAL: PresetStyle = {
  fam: 'Helvetica',
  size: 12,
  bold: false,
  italic: false,
  underline: false,
  color: '#111827',
  bgBox: false,
  bgColor: '#fffbeb',
};

/**
 * Fields left out come from the base, so applying a heading after the subtitle also turns italics
 * off.
 */
const preset = (name: string, title: string, style: Partial<PresetStyle>, sample = 'AaBbCc'): Preset => ({
  name,
  title,
  sample,
  style: { ...NORMAL, ...style },
});

/**
 * The order of the entries is the order of the cards.
 */
export const TEXT_STYLE_PRESETS: ReadonlyMap<string, Preset> = new Map(
  Object.entries({
    normal: preset('Normal', 'Normal Body Text (Calibri 12pt)', {}),
    h1: preset('Heading 1', 'Heading 1 (Bold 20pt Royal Blue)', { size: 20, bold: true, color: '#1e3a8a' }),
    h2: preset('Heading 2', 'Heading 2 (Bold 16pt Slate)', { size: 16, bold: true, color: '#0f172a' }),
    title: preset(
      'Title',
      'Document Title (Bold 26pt)',
      { fam: 'Calibri', size: 26, bold: true, color: '#0f172a' },
      'AaBb',
    ),
    subtitle: preset('Subtitle', 'Subtitle (Italic 14pt Gray)', {
      fam: 'Calibri',
      size: 14,
      italic: true,
      color: '#475569',
    }),
    callout: preset(
      'Callout',
      'Boxed Engineering Note / Callout',
      { bold: true, color: '#92400e', bgBox: true },
      'Note',
    ),
  }),
);

export const presetStyle = (key: string): PresetStyle => TEXT_STYLE_PRESETS.get(key)?.style ?? NORMAL;
