/*
 * Declares the Home tab as plain data: three groups of entries that the ribbon draws when this
 * object reaches it through the tab list. An entry names its action in one of three ways. A
 * literal object carries its own command string, toolButton takes the key of a tool to pick up,
 * and opButton takes the key of an operation. The last group is imported ready-made and contains
 * views that read the open document, so it changes from one drawing to the next while the rest of
 * the tab stays fixed.
 */
import { opButton, type StudioTab, toolButton } from './buttons';
import { pageAndZoomGroup } from './page-and-zoom';

/**
 * The blank operation also stands on the Page Layout tab and the cnote tool on Review & Measure,
 * so a change of key has to be made in both places. The blank entry here passes the id
 * eNewBlankBtn and its twin passes none; an HTML id must be unique in the page. Shortcuts in the
 * titles are display text, and editing them here rebinds no key.
 */
export const homeTab: StudioTab = {
  key: 'home',
  label: 'Home',
  phrase: 'eribHome',
  icon: 'file',
  title: 'File Commands, Cursor Tools, Direct PDF Typing, Tables, Equations & Page Navigation',
  groups: [
    {
      caption: 'File',
      items: [
        {
          id: 'eOpen',
          icon: 'open',
          label: 'Open',
          phrase: 'openPdf',
          title: 'Open PDF Document (Ctrl+O)',
          command: 'eOpen',
        },
        { id: 'eSave', icon: 'save', label: 'Save', phrase: 'savePdf', title: 'Save PDF (Ctrl+S)', command: 'eSave' },
        {
          id: 'eSaveAs',
          icon: 'saveAs',
          label: 'Save As',
          phrase: 'saveAsPdf',
          title: 'Save As New PDF (Ctrl+Shift+S)',
          small: true,
          command: 'eSaveAs',
        },
        opButton('blank', {
          id: 'eNewBlankBtn',
          icon: 'blank',
          label: 'New Page',
          phrase: 'newPage',
          title: 'Insert a Blank Page (Ctrl+Shift+B)',
          small: true,
        }),
        opButton('print', { icon: 'print', label: 'Print', phrase: 'printPdf', title: 'Print (Ctrl+P)', small: true }),
        { id: 'eUndo', icon: 'undo', label: 'Undo', phrase: 'undo', title: 'Undo (Ctrl+Z)', command: 'eUndo' },
        { id: 'eRedo', icon: 'redo', label: 'Redo', phrase: 'redo', title: 'Redo (Ctrl+Y)', command: 'eRedo' },
      ],
    },
    {
      id: 'tools',
      caption: 'Tools & Text',
      items: [
        toolButton('select', {
          icon: 'select',
          label: 'Select',
          phrase: 'selectTool',
          title: 'Select, Move & Resize (V)',
        }),
        toolButton('hand', { icon: 'hand', label: 'Pan', phrase: 'panTool', title: 'Pan the Page (H)' }),
        toolButton('text', { icon: 'text', label: 'Type Text', phrase: 'typeText', title: 'Type on the Page (T)' }),
        toolButton('edittext', {
          icon: 'edittext',
          label: 'Edit Text',
          phrase: 'editText',
          title: 'Edit PDF Text in Place (E)',
        }),
        toolButton('multisel', {
          icon: 'listOrdered',
          label: 'Multi 1·2·3',
          title: 'Select Words in an Order of Your Own',
          small: true,
        }),
        toolButton('cnote', {
          icon: 'note',
          label: 'Note',
          phrase: 'noteTool',
          title: 'Add Sticky Note (N)',
          small: true,
        }),
        opButton('table', {
          id: 'eInsertTableBtn',
          icon: 'table',
          label: 'Table',
          phrase: 'tableBtn',
          title: 'Insert an Editable Table',
          small: true,
        }),
        {
          id: 'eEquationBtn',
          icon: 'equation',
          label: 'Equation',
          phrase: 'equationBtn',
          title: 'Insert a Mathematical Equation (Alt+=)',
          command: 'eEquation',
        },
      ],
    },
    pageAndZoomGroup,
  ],
};
