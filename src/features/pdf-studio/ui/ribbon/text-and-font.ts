import type { StudioTab } from './buttons';

export const textAndFontTab: StudioTab = {
  key: 'typo',
  label: 'Text & Font',
  icon: 'text',
  title: 'Font Family, Size, Formatting, Alignment, Lists & Quick Text Styles',
  groups: [
    {
      caption: 'Font & Paragraph',
      items: [],
    },
  ],
};
