/*
 * Builds the rows that finish, rewind or cancel a drawn part in any view, and those that turn
 * pages, step through defects and change the display in Compare. The three tool rows carry a
 * command per view, and `run` picks one by the view shown at the moment of the press, not when the
 * table is built. Rewind is the one row here that can decline a key, and it asks the shown view's
 * feature whether something is selected.
 */
import { isSelectionInHand } from '#features/dxf-studio';
import { isMarkupInHand } from '#features/pdf-studio';
import { currentView } from '#ui/views';
import { everywhere, inCompare, type ShortcutSpecItem } from './row';

/** Backspace alone then deletes the selection, as the view's own keys have it. */
function hasSelection(): boolean {
  // Each studio is asked about its own selection only, so one left behind in the hidden studio
  // does not count. Compare falls through to false, and there Backspace stays with Rewind.
  if (currentView() === 'edit') return isMarkupInHand();
  return currentView() === 'dxf' && isSelectionInHand();
}

/**
 * This table comes first in the search for a key, so its rows win ties between defaults: in
 * Compare, alt+1 sets mode 1 rather than switching view. The cMode argument counts from 0 while
 * titles and keys count from 1, so key 4 passes 3. cPage takes a step, 1 forward or -1 back.
 */
export const navigationAndDiff: readonly ShortcutSpecItem[] = [
  everywhere('app_world_view', ['alt+w'], 'Toggle World View Radar Overview (View Menu & Ribbon)', 'toggleWorldView'),
  everywhere('tool_done', ['alt+enter', 'enter'], 'Done — Save Current Drawn Part & Start Next', {
    compare: 'cToolDone',
    edit: 'edToolDone',
    dxf: 'dxfToolDone',
  }),
  {
    ...everywhere('tool_rewind', ['alt+backspace', 'backspace'], 'Rewind — Step Back Point or Restore Canceled Part', {
      compare: 'cToolRewind',
      edit: 'edToolRewind',
      dxf: 'dxfToolRewind',
    }),
    // Only the bare key is given up. With a selection in hand, alt+backspace still rewinds, which
    // leaves a way to step back without deleting.
    leavesToView: (key) => key === 'backspace' && hasSelection(),
  },
  everywhere('tool_cancel', ['alt+escape'], 'Cancel — Delete Unsaved Part or Exit Active Tool', {
    compare: 'cToolCancel',
    edit: 'edToolCancel',
    dxf: 'dxfToolCancel',
  }),
  {
    ...inCompare('cmp_next_page', ['right', 'alt+right', 'pagedown', '.'], 'Next Page or CAM Layer (Compare)', [
      'cPage',
      1,
    ]),
    keys: ['Alt+Right', 'Right'],
    sep: 'or',
  },
  {
    ...inCompare('cmp_prev_page', ['left', 'alt+left', 'pageup', ','], 'Previous Page or CAM Layer (Compare)', [
      'cPage',
      -1,
    ]),
    keys: ['Alt+Left', 'Left'],
    sep: 'or',
  },
  inCompare('cmp_first_page', ['alt+home', 'home', 'ctrl+home'], 'First Page or CAM Layer', 'cFirst'),
  inCompare('cmp_last_page', ['alt+end', 'end', 'ctrl+end'], 'Last Page or CAM Layer', 'cLast'),
  inCompare('cmp_goto_page', ['alt+g', 'ctrl+g'], 'Go to Specific Page Number...', 'cGotoDialog'),
  inCompare('cmp_next_diff', ['alt+n', 'n', 'f3'], 'Next Defect (Auto-center & Zoom)', 'nextDefect'),
  inCompare('cmp_prev_diff', ['alt+p', 'p', 'shift+f3'], 'Previous Defect', 'prevDefect'),
  inCompare('cmp_blink', ['alt+space', 'space'], 'Instant Blink Toggle (A / B)', 'cFlipRevision'),
  inCompare('cmp_curtain', ['alt+c', 'c', '8'], 'Toggle Interactive Curtain Split Slider', 'toggleCurtain'),
  inCompare('cmp_fit', ['alt+f', 'f', 'ctrl+0'], 'Fit Drawing to Viewport & Re-Sharpen Vectors', 'cFit'),
  inCompare('cmp_crosshair', ['alt+x', 'x'], 'Precision Full-Viewport Crosshair Toggle', 'cCrosshair'),
  inCompare('cmp_loupe', ['alt+l', 'l'], 'Toggle 4x Magnifier Loupe', 'cLoupe'),
  inCompare('cmp_grid', ['alt+g', 'g'], 'Toggle Calibrated Reference Grid', 'cGrid'),
  inCompare('cmp_markers', ['alt+m', 'm'], 'Toggle Defect Markers Overlay', 'toggleMarkers'),
  inCompare(
    'cmp_mark_all',
    ['alt+shift+space', 'shift+space'],
    'Approve / Mark All Defects on Sheet Reviewed',
    'markAllAsked',
  ),
  inCompare('cmp_mode_paper', ['alt+1', '1'], 'Compare Mode 1: Overlay on Paper', ['cMode', 0]),
  inCompare('cmp_mode_dark', ['alt+2', '2'], 'Compare Mode 2: Overlay Dark (CAM)', ['cMode', 1]),
  inCompare('cmp_mode_diff', ['alt+3', '3'], 'Compare Mode 3: Differences Only', ['cMode', 2]),
  inCompare('cmp_mode_side', ['alt+4', '4'], 'Compare Mode 4: Side by Side', ['cMode', 3]),
  inCompare('cmp_mode_blink', ['alt+5', '5'], 'Compare Mode 5: Blink A / B', ['cMode', 4]),
  inCompare('cmp_mode_a', ['alt+6', '6'], 'Compare Mode 6: Base (Rev A) Only', ['cMode', 5]),
  inCompare('cmp_mode_b', ['alt+7', '7'], 'Compare Mode 7: Revised (Rev B) Only', ['cMode', 6]),
];
