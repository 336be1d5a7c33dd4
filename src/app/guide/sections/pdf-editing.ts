/*
 * The guide's text on PDF Studio, as three sections: documents, text and markups, and pages.
 * Commands come in three forms here: bare names such as 'eOpen', ['tool', name] to pick up a tool,
 * and ['op', name] for an operation on the document. The same tool and operation names occur in
 * the frame's key table, so renaming one touches both places. The data is constant and holds no
 * state.
 */
import type { GuideSection } from '../section';

/**
 * Where a topic covers several operations, its command stands for just one of them: "Merge and
 * split" has 'merge', "Page setup" has 'crop' and "Numbering" has 'hf'. Send to Compare,
 * Engineering inserts, Arrange and Flatten have none. The texts on Save, Redact and Flatten tell
 * users what can no longer be undone or searched afterwards, so they must be kept in step with
 * what those operations really do.
 */
export const PDF_STUDIO_SECTIONS: readonly GuideSection[] = [
  {
    tab: 'edit',
    view: 'edit',
    title: 'PDF Studio: documents',
    topics: [
      {
        name: 'Open',
        text: 'Each document gets a tab. Pictures and DXF drawings become PDF on the way in; files dropped on an open document are appended to it.',
        command: 'eOpen',
      },
      {
        name: 'Save',
        text: 'Markups stay editable until you save, export or change pages; then they are drawn into the page, and only Undo makes them editable again.',
        command: 'eSave',
      },
      {
        name: 'Undo',
        text: 'Takes back markups, changes of comments and page operations, the last one first. Each document has its own history.',
        command: 'eUndo',
      },
      { name: 'Find', text: 'Searches the text of all pages.', command: 'find' },
      {
        name: 'Send to Compare',
        text: 'Send to A and Send to B, under Review & Measure, put the document on one side of a comparison.',
      },
    ],
  },
  {
    tab: 'edit',
    view: 'edit',
    title: 'PDF Studio: text and markups',
    topics: [
      {
        name: 'Type Text',
        text: 'Click on the page and type. Fonts, lists and styles are under Text & Font.',
        command: ['tool', 'text'],
      },
      { name: 'Edit Text', text: 'Click existing text to replace it in place.', command: ['tool', 'edittext'] },
      {
        name: 'Shapes and stamps',
        text: 'Pen, box, circle, line, arrow, polygon, cloud, callout, pins, pictures, signatures and stamps. Select moves and resizes them.',
        command: ['tool', 'select'],
      },
      {
        name: 'Comments',
        text: 'Notes, highlights, underlines and strikeouts are saved as PDF comments, which other readers show. Reply and resolve in the Comments panel.',
        command: ['tool', 'cnote'],
      },
      {
        name: 'Redact or whiteout',
        text: 'Redact removes an area for good when you save. Whiteout only covers it: the text stays in the file.',
        command: ['tool', 'redact'],
      },
      {
        name: 'Measure',
        text: 'Calibrate on a known length, then measure distances, areas, angles and circles. FAI balloons export as a schedule.',
        command: ['tool', 'measure'],
      },
      {
        name: 'Engineering inserts',
        text: 'Tables, equations, GD&T feature control frames, symbols and title blocks.',
      },
    ],
  },
  {
    tab: 'edit',
    view: 'edit',
    title: 'PDF Studio: pages',
    topics: [
      {
        name: 'Arrange',
        text: 'Select thumbnails, then rotate, duplicate, delete or extract them. Drag thumbnails to reorder the pages.',
      },
      {
        name: 'Merge and split',
        text: 'Append other PDFs or pictures, or split a document into several files.',
        command: ['op', 'merge'],
      },
      {
        name: 'Page setup',
        text: 'Crop, resize, margins, page colour, borders and a cover page are under Page Layout.',
        command: ['op', 'crop'],
      },
      {
        name: 'Numbering',
        text: 'Watermark, header and footer, page numbers and Bates numbers are under Document & Export.',
        command: ['op', 'hf'],
      },
      {
        name: 'Flatten',
        text: 'Replaces pages by images of themselves; their text can then no longer be searched or copied.',
      },
    ],
  },
];
