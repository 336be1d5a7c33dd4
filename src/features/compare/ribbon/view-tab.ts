/*
 * Fills the view tab and the last part of its optics group: raster ceiling, rotation and
 * mirroring, contrast filters, the split curtain and the markers. The rotate and mirror controls
 * share one piece of state, the transform target, which the first select sets and the others read.
 * Button states are given as functions or read while drawing, so they follow changes made by
 * keyboard or from another tab.
 */
import { ACT } from '#ui/commands';
import { selectField } from '#ui/controls';
import { t } from '#ui/i18n/language';
import type { RibbonButton, RibbonItem } from '#ui/ribbon';
import { isMirrored, setCompareSlotRotation, setTransformTarget, transformTarget } from '../alignment/transforms';
import { getComparePerfBounds } from '../analysis/raster-ceiling';
import { compareParams } from '../params';
import { choosePerformanceMode } from '../settings';
import { type ScreenFilter, screenFilter } from '../sheet/filters';
import { isCurtainActive } from '../sheet/mode';
import { CMP } from '../state';
import { shiftableButton } from '../view/shift-click';
import { translated } from './fields';
import { addToCompareRibbon } from './layout';

/**
 * Shows the bounds that are in force, reduced to two choices by isLowSpec.
 */
const ceiling: RibbonItem = () =>
  selectField<'detail' | 'perf'>({
    id: 'rib-perf-mode',
    title:
      'Adaptive Hardware Memory Ceiling (Maximum Detail 9000px/45MP vs High Performance 6144px/25MP Low-Spec Safeguard)',
    value: getComparePerfBounds().isLowSpec ? 'perf' : 'detail',
    options: translated([
      { value: 'detail', label: 'Maximum Detail' },
      { value: 'perf', label: 'High Performance' },
    ]),
    onChange: choosePerformanceMode,
  });

/**
 * Sets what the mirror button and the angle select beside it act on. "AB" stands for both
 * revisions at once.
 */
const targetSelect: RibbonItem = () =>
  selectField({
    id: 'rib-target-rev',
    title: 'Select Revision to Rotate or Mirror',
    value: transformTarget(),
    options: translated([
      { value: 'A', label: 'Rev A' },
      { value: 'B', label: 'Rev B' },
      { value: 'AB', label: 'Rev A & B' },
    ]),
    onChange: setTransformTarget,
  });

/**
 * One field can't show two angles, so for "AB" it shows Rev B's. With A at 90° and B at 0° it
 * reads 0° for "AB" and 90° for "A".
 */
const angleSelect: RibbonItem = () =>
  selectField({
    id: 'rib-rot-sel',
    title: 'Rotation Angle for Selected Revision',
    value: transformTarget() === 'A' ? CMP.degA : CMP.degB,
    options: [0, 90, 180, 270].map((value) => ({ value, label: `${value}°` })),
    // The target is asked for again at the moment of the change, and for "AB" the one chosen angle
    // is passed for both.
    onChange: (degrees) => setCompareSlotRotation(transformTarget(), degrees),
  });

/**
 * Runs the command through ACT because its argument depends on the click: "y" with Shift held, "x"
 * without. The fixed command of a plain ribbon button can't express that.
 */
const mirrorButton: RibbonItem = () =>
  shiftableButton(
    {
      id: 'rib-mirror-btn',
      icon: 'mirror',
      label: t('Mirror', 'mirrorTool'),
      title: 'Mirror Selected Revision (Shift+Click for Vertical Mirror)',
      className: 'btn quiet small',
      lit: isMirrored(transformTarget()),
    },
    (shifted) => ACT.cMirror(shifted ? 'y' : 'x'),
  );

/**
 * The two buttons pass a turn of 90° either way, whereas the select between them passes the angle
 * to end at.
 */
const rotateAndMirror: RibbonItem[] = [
  { row: [targetSelect, mirrorButton] },
  {
    row: [
      {
        id: 'rib-rot-ccw',
        icon: 'rotL',
        command: ['cRotate', -90],
        title: 'Rotate Selected Revision 90° Counter-Clockwise (↺)',
      },
      angleSelect,
      { id: 'rib-rot-cw', icon: 'rotR', command: ['cRotate', 90], title: 'Rotate Selected Revision 90° Clockwise (↻)' },
    ],
  },
];

/**
 * The filter name serves as command argument, data attribute and test for the lit state, so a
 * button can't switch on one filter and light up for another.
 */
const filterButton = (filter: ScreenFilter, look: Omit<RibbonButton, 'command'>): RibbonButton => ({
  ...look,
  command: ['cEnhance', filter],
  data: { enh: filter },
  // Compared with a single current filter, so at most one of the four buttons is lit.
  lit: () => screenFilter() === filter,
});

/**
 * "off" is a filter value like the rest, which is why Normal lights up when no enhancement is
 * chosen.
 */
const contrast: RibbonItem[] = [
  filterButton('off', {
    id: 'rib-enh-norm',
    icon: 'enhNorm',
    label: 'Normal',
    phrase: 'enhNormal',
    title: 'Standard Unfiltered Drawing Rendering',
  }),
  filterButton('enh', {
    id: 'rib-enh-boost',
    icon: 'enhBoost',
    label: 'High Contrast',
    phrase: 'enhHigh',
    title: 'Boost Line Contrast & Darken Faint Schematic Nets',
  }),
  filterButton('dark', {
    id: 'rib-enh-dark',
    icon: 'enhDark',
    label: 'Extra Dark',
    phrase: 'enhDark',
    title: 'Maximum Line Density for Fine Thin Scans',
  }),
  filterButton('blue', {
    id: 'rib-enh-inv',
    icon: 'blueprint',
    label: 'Blueprint CAD',
    phrase: 'enhBlue',
    title: 'High-Contrast Dark Blueprint CAD Mode (Low Eye Strain)',
  }),
];

/**
 * isCurtainActive is passed as a function and not called, so the state is read at drawing time.
 */
const curtain: RibbonItem = {
  id: 'rib-curtain-toggle',
  icon: 'curtain',
  label: 'Split Curtain',
  phrase: 'splitCurtain',
  command: 'toggleCurtain',
  lit: isCurtainActive,
  title: 'Interactive 60 FPS Split Curtain Divider (Rev A Left / Rev B Right)',
};

const markersAndFit: RibbonItem[] = [
  {
    id: 'rib-view-markers',
    icon: 'rect',
    label: 'Markers',
    phrase: 'markers',
    command: 'toggleMarkers',
    // The same setting as the "Marks" box of the align tab, so both show the same state whichever
    // one was used.
    lit: () => compareParams.lM,
    title: 'Show/Hide Difference Markers',
  },
  {
    id: 'rib-sharp-100',
    icon: 'fit',
    label: 'Fit & Sharpen',
    phrase: 'fitSharpen',
    command: 'cFitSharp',
    title: 'Fit Drawing to Viewport & Re-Rasterize Crisp Vectors',
  },
];

/**
 * Position 4 leaves the front of the optics group to controls added elsewhere with a lower
 * position. The other groups are filled from position 1.
 */
export function fillViewTab(): void {
  addToCompareRibbon('ceiling', 1, [ceiling]);
  addToCompareRibbon('rotate', 1, rotateAndMirror);
  addToCompareRibbon('contrast', 1, contrast);
  addToCompareRibbon('split', 1, [curtain]);
  addToCompareRibbon('optics', 4, markersAndFit);
}
