/*
 * Holds the guide's text on circuit boards and on comparing DXF drawings, as plain data. The guide
 * joins these sections with the others, and its search reads section title, topic name and text,
 * so the wording here also decides what a search finds. A topic's command supplies the key shown
 * beside it; a topic without one, such as Units, shows its text alone.
 */
import type { GuideSection } from '../section';

/**
 * Both sections are listed under the cam tab but have compare as their view: the tab decides where
 * a topic appears, the view which keys are looked up. Because the section title is searched with
 * each topic, "circuit netlist" finds CAM Tables and Net Tracer here, though neither text contains
 * "circuit".
 */
export const CAM_SECTIONS: readonly GuideSection[] = [
  {
    tab: 'cam',
    view: 'compare',
    title: 'Circuit boards',
    topics: [
      {
        name: 'Open Gerber / Drill',
        text: 'Open loose layers or a ZIP for each revision. The setup dialog shows how the layers were paired: check it, then compare. Each layer pair becomes a page.',
        command: 'camOpen',
      },
      {
        name: 'Run DFM / DRC',
        text: 'Tests the board against the design rules of IPC Class 1, 2 or 3, or against values of your own. Alerts are listed in the CAM/DFM panel.',
        command: 'camScan',
      },
      {
        name: 'CAM Tables',
        text: 'The apertures (D-codes), drill tools and IPC-D-356 netlist of the loaded files.',
        command: 'camWorkbench',
      },
      {
        name: 'Net Tracer',
        text: 'Highlights a net and its pins on the board. It needs an IPC-D-356 netlist.',
        command: 'netTracer',
      },
      { name: 'BOM Locator', text: 'Finds a component on the board by its centroid.', command: 'bomLocator' },
      {
        name: 'Stackup & Z₀',
        text: 'Estimates trace impedance (IPC-2141) and current capacity (IPC-2152).',
        command: 'pcbCalculator',
      },
      {
        name: 'Units',
        text: 'One choice, mils or millimetres, holds for CAM data, measurements, defect lists and reports.',
      },
    ],
  },
  {
    tab: 'cam',
    view: 'compare',
    title: 'Comparing DXF drawings',
    topics: [
      {
        name: 'Import DXF',
        text: 'Two drawings are compared entity by entity, not by pixels: added, removed and modified geometry is listed with its layer.',
        command: 'promptDXFImport',
      },
      {
        name: 'Compare Layers',
        text: 'Choose the layers that take part. A change inside a block counts under the layer of its insert.',
        command: 'showDXFPreCompareModal',
      },
      {
        name: 'DXF Layers & Diff',
        text: 'The layer table, the list of changed entities and the DXF exports.',
        command: 'showDXFWorkbenchModal',
      },
    ],
  },
];
