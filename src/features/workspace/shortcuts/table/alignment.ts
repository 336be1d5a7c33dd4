/*
 * Builds the rows that align, nudge and rescan drawings in Compare, and the rows for sidebar, view
 * switching, theme and preferences that apply in every view. The first key in a row's list becomes
 * its default, the rest its aliases. Some keys recur in the navigation rows, where a default goes
 * before an alias: alt+left is the default of cmp_nudge_left but an alias of cmp_prev_page, so the
 * nudge has it.
 */
import { everywhere, inCompare, type ShortcutSpecItem } from './row';

/**
 * Rows that spread a helper's result set `keys` after the spread, or the helper's single cap would
 * win. This changes what the editor shows, not what is bound: cmp_nudge_left shows Alt+Arrows for
 * the four nudge rows but itself answers alt+left. `run` has already closed over the command and
 * description, so overriding those here would not change what runs.
 */
export const alignmentAndTools: readonly ShortcutSpecItem[] = [
  inCompare('cmp_auto_align', ['alt+a', 'a', 'ctrl+a'], 'Auto-Align Drawings', 'align'),
  inCompare('cmp_fiducial', ['alt+t', 't'], '3-Point Fiducial Affine Alignment', 'cFiducial'),
  inCompare('cmp_ignore', ['alt+i', 'i'], 'Draw Ignore Area Mask', 'ignore'),
  inCompare('cmp_clear_ignore', ['alt+shift+i', 'shift+i'], 'Clear All Ignore Areas', 'clearIgnore'),
  inCompare('cmp_swap', ['alt+s', 's'], 'Swap Rev A & Rev B Sheets', 'swap'),
  inCompare('cmp_rescan', ['alt+r', 'r'], 'Re-Scan All Pages', 'rescan'),
  inCompare('cmp_text_diff', ['alt+t', 'ctrl+t'], 'Open Line-by-Line LCS Text & BOM Diff', 'textDiff'),
  {
    ...inCompare('cmp_nudge_left', ['alt+left'], 'Nudge Rev B Left 1px (Shift+Alt+Arrows: 0.1px)', ['cNudge', 'x-1']),
    keys: ['Alt+Arrows'],
  },
  inCompare('cmp_nudge_right', ['alt+right'], 'Nudge Rev B Right 1px', ['cNudge', 'x1']),
  inCompare('cmp_nudge_up', ['alt+up'], 'Nudge Rev B Up 1px', ['cNudge', 'y-1']),
  inCompare('cmp_nudge_down', ['alt+down'], 'Nudge Rev B Down 1px', ['cNudge', 'y1']),
  inCompare('cmp_nudge_reset', ['alt+0'], 'Reset X, Y & Rotation Skew', 'cResetAlign'),
  inCompare('cmp_osnap', ['alt+o', 'o'], 'Toggle 8px Magnetic Object Snap (OSNAP)', 'cOsnap'),
  inCompare('cmp_units', ['alt+u', 'u'], 'Toggle IPC English (mils/in) / Metric (mm)', 'toggleUnitSystem'),
  {
    ...everywhere('app_sidebar_collapse', ['alt+[', '[', 'ctrl+b'], 'Collapse / Expand Sidebar', 'collapseSidebar'),
    keys: ['Alt+[', 'Alt+]'],
    sep: '/',
  },
  everywhere('app_sidebar_expand', ['alt+]', ']'], 'Expand Inspector Sidebar', 'expandSidebar'),
  everywhere('app_view_cmp', ['alt+1', 'ctrl+1'], 'Compare Workspace  |  Editor Workspace', ['showView', 'compare']),
  everywhere('app_view_edit', ['alt+2', 'ctrl+2'], 'Switch to PDF Studio Workspace', ['showView', 'edit']),
  everywhere('app_view_dxf', ['alt+3', 'ctrl+3'], 'Switch to DXF Studio Workspace', ['showView', 'dxf']),
  everywhere('app_theme', ['alt+shift+d', 'ctrl+shift+d'], 'Toggle Dark / Light Workstation Theme', 'toggleTheme'),
  everywhere('app_prefs', ['alt+,', 'ctrl+,'], 'Open Preferences Dialog', 'prefs'),
];
