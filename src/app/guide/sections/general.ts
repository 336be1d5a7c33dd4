/*
 * The guide's text for the first steps and for what the views have in common, as two exported
 * lists of sections. The first list walks through a comparison from opening to export and then
 * explains views and files; the second covers settings, panels, recovery and the command line.
 * Both are constants that hold no state, and the order of the entries is the order in which they
 * are meant to be read.
 */
import type { GuideSection } from '../section';

/**
 * The step numbers are part of the names and the title says "five steps", so adding or moving a
 * step means editing those strings too. The commands follow the same order as the work: openA,
 * openBInCompare, align, nextDefect, exportQAPackage. The second section has no commands at all.
 */
export const START_SECTIONS: readonly GuideSection[] = [
  {
    tab: 'start',
    view: 'compare',
    title: 'Review a revision in five steps',
    topics: [
      {
        name: '1. Open Rev A',
        text: 'Open the base drawing in Compare, or drop it on its card. Choosing two files at once fills both sides.',
        command: 'openA',
      },
      {
        name: '2. Open Rev B',
        text: 'Open the revised drawing. The comparison starts by itself: red is removed, green is added.',
        command: 'openBInCompare',
      },
      {
        name: '3. Align',
        text: 'If the whole sheet lights up, the two are offset. Auto-Align moves Rev B onto Rev A.',
        command: 'align',
      },
      {
        name: '4. Work through the list',
        text: 'Step from difference to difference and approve, flag or ignore each in the side panel.',
        command: 'nextDefect',
      },
      {
        name: '5. Export the evidence',
        text: 'Export QA Package writes the audit report, the defect list and the pictures into one ZIP.',
        command: 'exportQAPackage',
      },
    ],
  },
  {
    tab: 'start',
    view: 'compare',
    title: 'Views and files',
    topics: [
      {
        name: 'Three views',
        text: 'Compare finds and reviews differences. PDF Studio marks up and assembles PDF documents. DXF Studio edits DXF drawings. Each keeps its work while you are in another.',
      },
      {
        name: 'What can be opened',
        text: 'PDF (also with a password), PNG, JPEG, WebP, BMP, GIF, ASCII DXF, Gerber, Excellon, IPC-D-356 and ZIP archives of fabrication data. Binary DXF and DWG are not read.',
      },
      {
        name: 'Recent files',
        text: 'File > Open Recent lists the last eight. A PDF or picture opens in PDF Studio while that view is shown, and on its side of the comparison while Compare is.',
      },
      {
        name: 'Samples',
        text: 'Help > Sample Drawings loads a schematic, a circuit board or a DXF pair to try things on.',
      },
    ],
  },
];

/**
 * Here tab and view differ: the sections stand under 'workspace' but name 'compare' as their view,
 * so one cannot be derived from the other. Theme is the one topic with a command. Menu paths, key
 * rules and the two command-line switches are written out as prose and not read from the code that
 * implements them, so a change there has to be carried over by hand.
 */
export const WORKSPACE_SECTIONS: readonly GuideSection[] = [
  {
    tab: 'workspace',
    view: 'compare',
    title: 'Workspace',
    topics: [
      {
        name: 'Settings',
        text: 'Language, appearance, comparison defaults, units and shortcuts are on the Settings page of the menu bar.',
      },
      {
        name: 'Keyboard shortcuts',
        text: 'Help > Keyboard Shortcuts lists the keys and lets you bind others. While you type in a field, only keys with Ctrl act.',
      },
      {
        name: 'Command palette',
        text: 'Type a few letters of a command to run it. The palette also frees memory and takes checkpoints, which last until the program closes.',
      },
      {
        name: 'Panel layout',
        text: 'View > Workspace Panel Layout docks the panels of Compare left, right or below, or lets them float. A panel can also be dragged by its header.',
      },
      { name: 'World View', text: 'A small map of the whole drawing. In Compare, press or drag on it to move there.' },
      {
        name: 'Theme',
        text: 'The button at the right of the top bar switches between dark and light.',
        command: 'toggleTheme',
      },
      {
        name: 'Crash recovery',
        text: 'Unsaved PDF Studio documents are copied aside as you work and offered again after a crash, until you restore or cancel them. Reviews and DXF drawings are not: save them.',
      },
      {
        name: 'Command line',
        text: '"orvane-pro --compare A B" opens a pair. "orvane-pro --batch-ci A B" compares it and writes the QA package without a review.',
      },
    ],
  },
];
