/*
 * Declares the Text & Font tab as one group of three rows, for font, text format and paragraph,
 * whose controls are imported and not built here.
 */
import { paragraphRow } from '../../text/formatting/controls';
import type { StudioTab } from './buttons';
import { fontRow, textFormatRow } from './font-controls';

export const textAndFontTab: StudioTab = {
  key: 'typo',
  label: 'Text & Font',
  icon: 'text',
  title: 'Font Family, Size, Formatting, Alignment, Lists & Quick Text Styles',
  groups: [
    {
      caption: 'Font & Paragraph',
      items: [{ id: 'eRowFont', row: [fontRow] }, { id: 'eRowTextFmt', row: [textFormatRow] }, paragraphRow],
    },
  ],
};
