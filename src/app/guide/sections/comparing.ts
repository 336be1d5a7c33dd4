/*
 * Holds the guide's text for the Compare tab as plain data, in sections that run from looking at
 * differences through alignment and sign-off to measuring and markup. The guide draws sections and
 * topics in the order in which they stand here, and its search reads the title, name and text of
 * each. The command names tie a topic to the program, since the key beside it is looked up through
 * them. The sentences have no such tie: when comparison, export or redaction changes its
 * behaviour, they have to be changed by hand.
 */
import type { GuideSection } from '../section';

/**
 * A command is a plain name, such as "align", or a name with its argument, such as cTool with
 * "dist"; the argument tells apart the topics that share cTool. A topic can name one command, so
 * where it covers several tools the key shown belongs to that one: Measure shows the key for
 * "dist" and Markups the key for "cloud". View modes has no command and shows no key. Search
 * ignores case and matches parts of words, so "dpi" finds both Resolution and Tol, Noise and Edge
 * in this list.
 */
export const COMPARE_SECTIONS: readonly GuideSection[] = [
  {
    tab: 'compare',
    view: 'compare',
    title: 'Looking at differences',
    topics: [
      {
        name: 'View modes',
        text: 'Overlay on paper, overlay on a dark ground, differences only, side by side, blink, or either revision alone. The mode changes the picture, not what is found.',
      },
      {
        name: 'Split curtain',
        text: 'A divider to drag across the sheet, with Rev A on its left and Rev B on its right.',
        command: 'toggleCurtain',
      },
      {
        name: 'Pan and zoom',
        text: 'Drag to pan; the wheel zooms about the pointer. Fit brings the whole sheet back.',
        command: 'cFit',
      },
      {
        name: 'Pages',
        text: 'Short documents are scanned whole on opening; for long ones use Scan All Pages. A page that only one side has counts as wholly added or removed.',
        command: 'rescan',
      },
      {
        name: 'Boxes around nothing',
        text: "A PDF's comments, its stamps without a picture and its hidden layers are compared, though the sheet cannot show them. The note of the difference says what changed.",
      },
      {
        name: 'Loupe, grid, crosshair',
        text: 'View & Enhance has a 4x magnifier, a reference grid, a crosshair and contrast filters for faint lines.',
        command: 'cLoupe',
      },
      {
        name: 'Text Diff',
        text: 'Compares the text of the two documents line by line. A scanned page has no text to compare.',
        command: 'textDiff',
      },
      {
        name: 'Batch Folder Compare',
        text: 'Compares the drawings of one folder with those of another and lists the results.',
        command: 'batch',
      },
    ],
  },
  {
    tab: 'compare',
    view: 'compare',
    title: 'Alignment and sensitivity',
    topics: [
      {
        name: 'Auto-Align',
        text: 'Finds the shift between the sheets; of scans also the turn and the scale, page by page, and settings that suit them. Nudge and skew Rev B by hand under Layers & Align.',
        command: 'align',
      },
      {
        name: '3-Pt Fiducial',
        text: 'Where Auto-Align finds no place: pick the same three marks on both revisions, then use Auto-Align for what the picks were off by.',
        command: 'cFiducial',
      },
      {
        name: 'Rotate and mirror',
        text: 'Turns or mirrors Rev A, Rev B or both, for a sheet that was plotted the other way round.',
      },
      {
        name: 'Tol, Noise and Edge',
        text: 'Tol is how far a colour may differ, Noise the fewest pixels that count, Edge how far a line may shift. Raising them hides small real changes too. Auto-Align chooses them for scans, as fine as the scans allow. At 300 dpi or more it finds a digit that changed in small type; below that, or with a greater Edge, one can be missed. Where Tol, Noise or Edge is coarser than any scan needs, the page stays PENDING when that hides a difference.',
      },
      {
        name: 'Resolution',
        text: 'A higher DPI finds finer changes and takes longer. A very large sheet is compared at a lower one.',
      },
      {
        name: 'Ignore areas',
        text: 'Drag a box over a date stamp or a title block to leave it out, on this page or on all.',
        command: 'ignore',
      },
    ],
  },
  {
    tab: 'compare',
    view: 'compare',
    title: 'Review and sign-off',
    topics: [
      {
        name: 'Defect checklist',
        text: 'Every difference has a severity, a note and a status: Open, Approved, Flagged or Ignored. When a new analysis leaves a difference in doubt, it is open again.',
        command: 'nextDefect',
      },
      {
        name: 'Sessions',
        text: 'A .tavrick file keeps statuses, notes, markups and settings, so that a review can go on later.',
        command: 'saveSession',
      },
      {
        name: 'Comparison PDF',
        text: 'A summary, then each page that has differences, with numbered boxes and their list.',
        command: 'report',
      },
      {
        name: 'Executive Audit PDF',
        text: 'The sign-off report with its disposition, decided over all pages.',
        command: 'auditReport',
      },
      {
        name: 'Pictures and lists',
        text: 'High-Res PNG saves the sheet with its markups; Defects CSV saves the checklist for a spreadsheet.',
        command: 'savePng',
      },
    ],
  },
  {
    tab: 'compare',
    view: 'compare',
    title: 'Measuring and marking up',
    topics: [
      {
        name: 'Calibrate',
        text: 'Pick two points of a known length, so that measurements read in real units rather than paper size.',
        command: ['cTool', 'calibrate'],
      },
      {
        name: 'Measure',
        text: 'Distance, polyline run, area, angle and three-point circle. With OSNAP on, points snap to DXF drawings and to markups.',
        command: ['cTool', 'dist'],
      },
      {
        name: 'Markups',
        text: 'Revision clouds, leader callouts, pen strokes, numbered pins and stamps. They appear in exports and never change the source files.',
        command: ['cTool', 'cloud'],
      },
      {
        name: 'Tally and FAI balloons',
        text: 'Badges count parts, and balloons number the dimensions of a first-article inspection. Schedule & BOM lists both and exports the badges. An inspection schedule is exported from PDF Studio, for the balloons placed there.',
        command: ['cTool', 'tally'],
      },
      {
        name: 'Redact Box',
        text: 'Covers an area in exported pictures and reports, and withholds the notes that quote it. A session file and the DXF drawing itself still hold it. To remove content from a PDF itself, redact it in PDF Studio.',
        command: ['cTool', 'redact'],
      },
      {
        name: 'Done, Rewind, Cancel',
        text: 'While a tool is armed, Done keeps what you drew, Rewind steps back, and Cancel removes what was drawn on the page shown since the last Done.',
        command: 'cToolDone',
      },
    ],
  },
];
