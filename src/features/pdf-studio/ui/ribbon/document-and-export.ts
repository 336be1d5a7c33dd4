/*
 * Describes one ribbon tab purely as data: its heading texts and four captioned groups of buttons.
 * Each button is made by opButton, which turns the short operation name into the command ['op',
 * name] and also puts it into the button's data. The work itself is done by whatever handles that
 * command, so nothing runs when this object is built.
 */
import { opButton, type StudioTab } from './buttons';

/**
 * Groups and items are listed in reading order. The first argument of opButton is a key and not a
 * label: 'wm', for instance, becomes the command ['op', 'wm'], so renaming it here alone would cut
 * the button off from its operation. 'merge' and 'images' are also started by launchpad cards,
 * with the same phrase keys. The shortcuts in the titles are only text for the reader; this object
 * binds no keys, so a changed shortcut has to be changed here as well. No button sets lit, since
 * these are single actions and not modes.
 */
export const documentAndExportTab: StudioTab = {
  key: 'doc',
  label: 'Document & Export',
  phrase: 'eribDocument',
  icon: 'merge',
  title: 'Merge PDFs, Split PDF, Images to PDF, Watermark, Header/Footer, Page Numbers, Bates #, Flatten & Optimize',
  groups: [
    {
      caption: 'Order & Extract',
      items: [
        opButton('reverse', {
          icon: 'reverse',
          label: 'Reverse',
          phrase: 'reverseOrder',
          title: 'Reverse the Page Order',
        }),
        opButton('extract', {
          icon: 'dxfOut',
          label: 'Extract',
          phrase: 'extractPdf',
          title: 'Save the Selected Pages as a New PDF',
        }),
      ],
    },
    {
      caption: 'Assemble',
      items: [
        opButton('merge', {
          icon: 'merge',
          label: 'Merge PDFs',
          phrase: 'mergePdfs',
          title: 'Append Other PDFs (Ctrl+Alt+M)',
        }),
        opButton('split', {
          icon: 'split',
          label: 'Split PDF',
          phrase: 'splitPdf',
          title: 'Split into Several Files (Ctrl+Alt+S)',
        }),
        opButton('images', {
          icon: 'image',
          label: 'Images→PDF',
          phrase: 'imagesToPdf',
          title: 'Add Pictures as Pages',
        }),
      ],
    },
    {
      caption: 'Numbering',
      items: [
        opButton('wm', {
          icon: 'watermark',
          label: 'Watermark',
          phrase: 'watermarkBtn',
          title: 'Watermark (Ctrl+Alt+W)',
        }),
        opButton('hf', {
          icon: 'headerFooter',
          label: 'Header/Footer',
          phrase: 'headerFooter',
          title: 'Running Header and Footer (Ctrl+Alt+H)',
        }),
        opButton('nums', { icon: 'number', label: 'Page Numbers', phrase: 'pageNumbers', title: 'Number the Pages' }),
        opButton('bates', { icon: 'bates', label: 'Bates #', phrase: 'batesNum', title: 'Bates Numbering Stamp' }),
      ],
    },
    {
      caption: 'Export',
      items: [
        opButton('png', { icon: 'png', label: 'Export PNG', phrase: 'exportPng', title: 'Save Pages as PNG Images' }),
        opButton('text', {
          icon: 'report',
          label: 'Extract Text',
          phrase: 'extractText',
          title: 'Save the Text of All Pages',
        }),
        opButton('flatten', {
          icon: 'flatten',
          label: 'Flatten PDF',
          phrase: 'flattenPdf',
          title: 'Replace Pages by Images of Themselves',
        }),
        opButton('opt', { icon: 'zap', label: 'Optimize', phrase: 'optimizePdf', title: 'Rewrite the File' }),
        opButton('meta', {
          icon: 'info',
          label: 'Properties',
          phrase: 'propertiesBtn',
          title: 'Title, Author, Subject and Keywords',
        }),
      ],
    },
  ],
};
