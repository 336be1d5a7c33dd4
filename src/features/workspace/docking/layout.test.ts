/*
 * Tests the layout as plain data, without a page. Each case applies a preset or changes panels by
 * hand, lets `settle` repair the result, and reads which panels are on screen or how they stack.
 * Cases work on layouts of their own from `startLayout`, so they share no state.
 */
import { describe, expect, it } from 'vitest';
import { allPanels, bringForward, type DockLayout, isOnScreen, settle, startLayout } from './layout';
import { arrangeByPreset } from './presets';

/**
 * Changes and returns the layout it is given, settled as `syncLayout` would leave it.
 */
function arranged(presetId: string, layout = startLayout(), windowWidth = 1200): DockLayout {
  arrangeByPreset(layout, presetId, windowWidth);
  settle(layout);
  return layout;
}

/**
 * Panels are listed in the order of `PANEL_IDS`, not by zone, and the expected texts must follow
 * that.
 */
const onScreen = (layout: DockLayout): string =>
  allPanels(layout)
    .filter((panel) => isOnScreen(layout, panel))
    .map(({ id, zone }) => `${id}@${zone}`)
    .join(' ');

describe('presets', () => {
  it.each([
    ['classic-tabbed', 'diffs@right-up'],
    ['dock-right-split', 'diffs@right-up cam@right-down'],
    ['no-such-preset', 'diffs@right-up cam@right-down'],
    ['dock-quad', 'diffs@right-up cam@right-down vis@left-up markups@left-down'],
    ['dock-left-split', 'diffs@left-up cam@left-down vis@right-up text@right-down'],
    ['dock-bottom-console', 'diffs@right-up cam@right-down vis@left-up text@bottom'],
    ['dock-floating', 'diffs@float cam@float vis@float text@right-up markups@right-down'],
  ])('%s gives the same layout from any other', (presetId, expected) => {
    const disordered = startLayout();
    // Puts every field a preset has to set at odds with it, so that one it leaves alone shows up
    // below.
    for (const panel of allPanels(disordered)) Object.assign(panel, { zone: 'bottom', visible: false, shaded: true });
    const layout = arranged(presetId, disordered);
    expect(onScreen(layout)).toBe(expected);
    // Looks at the panels behind a tab as well, which `onScreen` leaves out.
    expect(allPanels(layout).filter(({ visible, shaded }) => !visible || shaded)).toEqual([]);
  });

  it.each([
    [1200, [810, 430, 24]],
    [700, [310, 20, 24]],
  ])('keeps floating panes inside a window %i wide', (width, xs) => {
    const { diffs, cam, vis } = arranged('dock-floating', startLayout(), width).panels;
    // The window loses 500: the first pane moves by all of it, the second would land at -70 and
    // stops at 20, and the third stays.
    expect([diffs, cam, vis].map(({ floatRect }) => floatRect.x)).toEqual(xs);
  });
});

describe('settling', () => {
  it('shows the first remaining panel of a zone whose front panel has gone', () => {
    const layout = arranged('dock-right-split');
    // Set directly, so `right-down` still names `cam` as its front panel until `settle` runs.
    layout.panels.cam.zone = 'bottom';
    layout.panels.vis.visible = false;
    settle(layout);
    expect(onScreen(layout)).toBe('diffs@right-up cam@bottom text@right-down');
  });

  it('keeps the stacking of panes that float, and puts newcomers on top', () => {
    const layout = arranged('dock-floating');
    const { diffs, cam, vis } = layout.panels;
    bringForward(layout, diffs);
    cam.zone = 'bottom';
    settle(layout);
    arranged('dock-floating', layout);
    // From 120, the three panes get 121 to 123, and raising `diffs` makes it 124. `cam` loses its
    // number when docked and returns with 125.
    expect([vis.z, diffs.z, cam.z]).toEqual([123, 124, 125]);
  });
});
