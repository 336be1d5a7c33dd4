/*
 * Declares the Page Layout tab: turning and mirroring, adding and removing pages, page setup, and
 * choosing which pages are selected. Its visible entries are opButtons, each naming an operation
 * by key, so this data holds no page logic at all. One further item is a function that draws a
 * hidden button. Like the other tabs, the object is passed on to the ribbon by way of the tab
 * list, which adds the data attributes to the tab and its groups.
 */
import { html } from 'lit-html';
import { button } from '#ui/controls';
import { opButton, type StudioTab } from './buttons';

/**
 * The hidden span keeps this button out of sight and out of the tab order, yet it stays in the
 * page, where a script can find it by its op data and click it. It carries the op twice on
 * purpose: data is for finding the button, command is what a click runs. Removing it would leave
 * the tab with no entry for flipV, since the visible Mirror button runs flipH.
 */
const flipButtonForScripts = () =>
  html`<span hidden>${button({ label: 'Flip Vert', data: { op: 'flipV' }, command: ['op', 'flipV'] })}</span>`;

/**
 * The first argument of each opButton is the operation's key and has to match the operation
 * exactly, while label, phrase and title can change freely. The five selection entries are marked
 * small; the other visible entries are not.
 */
export const pageLayoutTab: StudioTab = {
  key: 'pages',
  label: 'Page Layout',
  phrase: 'eribLayout',
  icon: 'margins',
  title: 'Rotate, Insert Blank/PDF, Duplicate, Delete, Crop, Resize (A4/A3/ANSI), Extract & Reorder Pages',
  groups: [
    {
      caption: 'Rotate & Mirror',
      items: [
        opButton('rotL', {
          icon: 'rotL',
          label: 'Rot Left',
          phrase: 'rotateLeft',
          title: 'Rotate Left (Ctrl+Shift+R)',
        }),
        opButton('rotR', { icon: 'rotR', label: 'Rot Right', phrase: 'rotateRight', title: 'Rotate Right (Ctrl+R)' }),
        opButton('rot180', { icon: 'refresh', label: 'Rot 180°', title: 'Turn Upside Down' }),
        opButton('flipH', { icon: 'flipH', label: 'Mirror', phrase: 'flipHoriz', title: 'Mirror Left to Right' }),
        flipButtonForScripts,
      ],
    },
    {
      caption: 'Pages',
      items: [
        opButton('blank', {
          icon: 'blank',
          label: 'Blank',
          phrase: 'newPage',
          title: 'Insert a Blank Page (Ctrl+Shift+B)',
        }),
        opButton('insertpdf', {
          icon: 'dxfIn',
          label: 'Insert PDF',
          phrase: 'insertPdf',
          title: 'Insert a PDF after This Page',
        }),
        opButton('dup', { icon: 'copy', label: 'Duplicate', phrase: 'duplicatePage', title: 'Duplicate (Ctrl+D)' }),
        opButton('del', {
          icon: 'trash',
          label: 'Delete',
          phrase: 'deletePage',
          title: 'Delete the Selected Pages (Ctrl+Delete)',
        }),
      ],
    },
    {
      caption: 'Page Setup',
      items: [
        opButton('crop', { icon: 'crop', label: 'Crop', phrase: 'cropMargins', title: 'Crop Pages (Ctrl+Alt+C)' }),
        opButton('resize', { icon: 'scale', label: 'Resize', phrase: 'resizePage', title: 'Change the Paper Size' }),
        opButton('margins', { icon: 'margins', label: 'Margins', title: 'Fit the Content inside a Margin' }),
        opButton('pagecolor', { icon: 'paint', label: 'Color', title: 'Tint the Page' }),
        opButton('pageborder', { icon: 'border', label: 'Border', title: 'Draw a Page Border' }),
        opButton('coverpage', { icon: 'cover', label: 'Cover', title: 'Insert a Cover Page' }),
      ],
    },
    {
      caption: 'Select',
      items: [
        opButton('selAll', { icon: 'selectAll', label: 'All', title: 'Select All Pages (Ctrl+A)', small: true }),
        opButton('selNone', { icon: 'x', label: 'None', title: 'Clear the Page Selection', small: true }),
        opButton('selInv', { icon: 'swap', label: 'Invert', title: 'Invert the Page Selection', small: true }),
        opButton('selOdd', { icon: 'list', label: 'Odd', title: 'Select the Odd Pages', small: true }),
        opButton('selEven', { icon: 'list', label: 'Even', title: 'Select the Even Pages', small: true }),
      ],
    },
  ],
};
