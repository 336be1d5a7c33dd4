/*
 * Describes the markup buttons as data and adds them to the groups of the Compare ribbon and to
 * the floating bar. A button holds no state: its command changes `QV_MEASURE` or the aligner, and
 * its `lit` test reads the result back. For this reason a change made by key or context menu shows
 * on the buttons as well. `addMarkupButtons` does all the registering; until it is called, the
 * lists are only built.
 */
import type { StampType } from '#engines/measure';
import { addToCompareRibbon, floatingBarButtons } from '#features/compare';
import type { RibbonButton } from '#ui/ribbon';
import { isStampArmed } from '../commands';
import { FiducialAligner } from '../fiducial/aligner';
import { QV_MEASURE, type ToolName } from '../state';
import { addStyleGroup } from './style-group';

/**
 * The part of a button that differs from one tool to the next. Command, lit test and data are left
 * out because the two helpers below derive them.
 */
type Look = Pick<RibbonButton, 'id' | 'icon' | 'label' | 'phrase' | 'title'>;

/**
 * One tool name feeds the command, the lit test and the data attribute, so the three cannot drift
 * apart. They come after the spread and would win over a field of the same name in `look`.
 */
const toolButton = (tool: ToolName, look: Look): RibbonButton => ({
  ...look,
  command: ['cTool', tool],
  // A function, so that it is evaluated anew when called. `activeTool` holds one name, hence two
  // buttons for different tools are not lit together.
  lit: () => QV_MEASURE.activeTool === tool,
  data: { qvtool: tool },
});

/**
 * Stamps need their own helper because they share one tool. Comparing `activeTool` alone would
 * light all the stamp buttons at once.
 */
const stampButton = (type: StampType, look: Look): RibbonButton => ({
  ...look,
  command: ['cStamp', type],
  // The same test that makes `cStamp` put the stamp down, so a lit button is one whose next click
  // switches it off.
  lit: () => isStampArmed(type),
  data: { qvtool: 'stamp' },
});

const markup = [
  toolButton('cloud', {
    id: 'rib-rev-cloud',
    icon: 'revCloud',
    label: 'Rev Cloud',
    phrase: 'revCloud',
    title: 'Draw ANSI/ISO Scalloped Revision Cloud with Delta Triangle (Δ Rev 2)',
  }),
  toolButton('leader', {
    id: 'rib-leader',
    icon: 'leader',
    label: 'Callout',
    phrase: 'leaderCallout',
    title: 'Place Multi-Point Leader Arrow with Engineering Callout Box',
  }),
  toolButton('pen', {
    id: 'rib-pen',
    icon: 'pen',
    label: 'Pen',
    phrase: 'freehandPen',
    title: 'Freehand Tavrick Markup Pen (Customizable Thickness, Colour & Dash)',
  }),
  toolButton('pin', {
    id: 'rib-pin',
    icon: 'pin',
    label: 'Pin',
    phrase: 'pinMarker',
    title: 'Place Engineering Inspection Pin / Callout Marker Badge',
  }),
];

/**
 * The first two select a tool and stay lit while it is active. Clearing is done at once, so that
 * button has no lit test.
 */
const erase: RibbonButton[] = [
  toolButton('eraser', {
    id: 'rib-eraser',
    icon: 'eraser',
    label: 'Eraser',
    title: 'Eraser — Click or Drag Over Any Markup or Pin to Erase It',
  }),
  toolButton('redact', {
    id: 'rib-redact',
    icon: 'redact',
    label: 'Redact',
    phrase: 'redactBox',
    title: 'Place Opaque Security Redaction Mask',
  }),
  {
    id: 'rib-clear-markups',
    icon: 'trash',
    label: 'Clear',
    title: 'Clear Placed Markups & Measurements on All Sheets',
    command: 'cClearMarkups',
  },
];

/**
 * The first argument must be a `StampType`, while the label is free text: the button labelled
 * "SHA-256" arms the type "FOR REVIEW ONLY".
 */
const stamps = [
  stampButton('APPROVED', {
    id: 'rib-stamp-app',
    icon: 'stampApp',
    label: 'APPROVED',
    title: 'Place Dynamic APPROVED Engineering Sign-Off Stamp',
  }),
  stampButton('REJECTED', {
    id: 'rib-stamp-rej',
    icon: 'stampRej',
    label: 'REJECTED',
    title: 'Place Dynamic REJECTED Engineering Sign-Off Stamp',
  }),
  stampButton('REVISED & RESUBMIT', {
    id: 'rib-stamp-rev',
    icon: 'stampRev',
    label: 'REVISED',
    title: 'Place Dynamic REVISED & RESUBMIT Engineering Stamp',
  }),
  stampButton('FOR REVIEW ONLY', {
    id: 'rib-stamp-sha',
    icon: 'stampSha',
    label: 'SHA-256',
    title: 'Place Cryptographic SHA-256 Document Hash Verification Stamp',
  }),
];

/**
 * Calibration is a tool and gives way to the next one chosen. Object snap is an aid with its own
 * flag, so both buttons can be lit together.
 */
const scale: RibbonButton[] = [
  toolButton('calibrate', {
    id: 'rib-calibrate',
    icon: 'calibrate',
    label: 'Calibrate Scale',
    title: 'Calibrate Real-World Drawing Scale from Known Dimension Line (mm / mils / in)',
  }),
  {
    id: 'rib-osnap-toggle',
    icon: 'osnap',
    // A getter, since the text contains the state. A plain string would be fixed when the module
    // loads and would go on saying "ON" after the snap is switched off.
    get label() {
      return `OSNAP: ${QV_MEASURE.osnapEnabled ? 'ON' : 'OFF'}`;
    },
    title: 'Toggle 8px Magnetic Object Snap to Endpoints, Midpoints & Centers',
    command: 'cOsnap',
    lit: () => QV_MEASURE.osnapEnabled,
  },
];

/**
 * These go through `toolButton` alone, so choosing one replaces whichever tool was active,
 * including those of other groups.
 */
const measure = [
  toolButton('dist', {
    id: 'rib-dist',
    icon: 'dist',
    label: 'Distance',
    title: 'Measure Point-to-Point Linear Distance with OSNAP',
  }),
  toolButton('poly', {
    id: 'rib-poly',
    icon: 'polyline',
    label: 'Polyline Run',
    title: 'Measure Multi-Segment Cumulative Wire / Pipe / Trace Run',
  }),
  toolButton('area', {
    id: 'rib-area',
    icon: 'area',
    label: 'Polygon Area',
    title: 'Calculate Closed Polygon Area & Perimeter (Shoelace Formula)',
  }),
  toolButton('angle', {
    id: 'rib-angle',
    icon: 'angle',
    label: 'Angle (°)',
    title: '3-Point Angle Protractor — Click 3 Points (Start, Vertex, End) to Measure Angle (°) (Shift+G)',
  }),
  toolButton('rad3', {
    id: 'rib-circle-find',
    icon: 'rad3',
    label: '3-Pt ⌀/R',
    title: '3-Point Circle / Arc Diameter & Radius Finder — Click 3 Points Along Any Hole or Arc (Shift+C)',
  }),
];

const inspection = [
  toolButton('tally', {
    id: 'rib-tally',
    icon: 'tally',
    label: 'Tally / BOM Badge',
    title: 'Click Drawing to Place Numbered Inspection / BOM Tally Badges (#1, #2...)',
  }),
  toolButton('fai', {
    id: 'rib-fai-balloon',
    icon: 'faiBalloon',
    label: 'FAI Balloon',
    title: 'AS9102 First Article Inspection (FAI) Auto-Balloon (Shift+F)',
  }),
];

/**
 * The aligner is not one of the `QV_MEASURE` tools and keeps its own flag, so this button is
 * written out instead of using `toolButton`.
 */
const fiducial: RibbonButton = {
  id: 'rib-fiducial',
  icon: 'fiducial',
  label: 'Fiducial',
  phrase: 'fiducial3Pt',
  title: 'Manual 3-Point Fiducial Affine Snap (Click 3 reference points on A & B)',
  command: 'cFiducial',
  lit: () => FiducialAligner.active,
};

/**
 * Kept apart from the other aids because it is added to the "split" group, not to "optics".
 */
const loupe: RibbonButton = {
  id: 'rib-loupe-toggle',
  icon: 'loupe',
  label: '4x Loupe',
  title: '4x Optical Magnifier Loupe with Crosshair Reticle (Shortcut: L)',
  command: 'cLoupe',
  lit: () => QV_MEASURE.loupeEnabled,
};

/**
 * Aids, not tools: each has its own flag, and any combination of them may be lit.
 */
const optics: RibbonButton[] = [
  {
    id: 'rib-grid-toggle',
    icon: 'grid',
    label: 'Ref Grid',
    title: 'Calibrated Engineering Reference Grid Overlay',
    command: 'cGrid',
    lit: () => QV_MEASURE.gridEnabled,
  },
  {
    id: 'rib-crosshair-toggle',
    icon: 'crosshair',
    label: 'Crosshair',
    title: 'Full-Viewport Precision Alignment Crosshair',
    command: 'cCrosshair',
    lit: () => QV_MEASURE.crosshairEnabled,
  },
];

export function addMarkupButtons(): void {
  // Here `lit` is a plain boolean, unlike in the ribbon. It stays correct because the whole button
  // is made anew each time this function is called; an object made once would keep its first
  // state.
  floatingBarButtons.add(() => ({
    id: 'cHudLoupe',
    icon: 'loupe',
    title: 'Toggle 4x Magnifier Loupe (L)',
    command: 'cLoupe',
    lit: QV_MEASURE.loupeEnabled,
  }));
  floatingBarButtons.add(() => ({
    id: 'cHudCross',
    icon: 'crosshair',
    title: 'Toggle Precision Crosshair (X)',
    command: 'cCrosshair',
    lit: QV_MEASURE.crosshairEnabled,
  }));
  // The group names must match those of the Compare ribbon. The lists go in as they are, so their
  // getters and lit tests remain live.
  addToCompareRibbon('alignment', 2, [fiducial]);
  addToCompareRibbon('split', 2, [loupe]);
  addToCompareRibbon('optics', 2, optics);
  addToCompareRibbon('markup', 1, markup);
  addToCompareRibbon('erase', 1, erase);
  // This group builds its own fields from the active tool, so it registers itself instead of
  // passing a list of buttons.
  addStyleGroup();
  addToCompareRibbon('stamps', 1, stamps);
  addToCompareRibbon('scale', 1, scale);
  addToCompareRibbon('measure', 1, measure);
  addToCompareRibbon('inspection', 1, inspection);
}
