/*
 * Pins down how keys are spelt, which row or fixed command they reach in each view, and how
 * rebinding changes that. Most checks go through the router, so they cover the manager's bindings
 * and the fixed keys together. The manager is one shared object, so its bindings are reset before
 * every test. Expected ids and notes come from the real shortcut table and change with it.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { safeGet, safeSet } from '#platform/storage';
import { VIEWS, type ViewName } from '#ui/views';
import { eventToKeyStr, formatPretty, normalizeKeyStr } from './key-string';
import { ShortcutManager as manager } from './manager';
import { routeKey, tableKeys } from './route-key';
import { shadowNotes, workingKey } from './working-key';

/**
 * Undefined can mean two things: the key runs nothing, or it runs a fixed command, which carries
 * no row.
 */
const rowOf = (key: string, view: ViewName) => routeKey(key, view)?.row?.id;

// This also stores the empty map, so no key saved by one test reaches the next.
beforeEach(manager.resetAll);

const NO_MODIFIERS = { ctrlKey: false, metaKey: false, altKey: false, shiftKey: false };
const plain = { ...NO_MODIFIERS, code: '', keyCode: 0, getModifierState: () => false };

// Letters of a non-Latin layout are read by their place, so the Russian ы on the S key gives
// "ctrl+s". Latin layouts go by what is typed: Dvorak's comma on the W key stays "ctrl+,", and ü
// stays ü. The last case reports AltGraph as held, and its character is kept.
it.each([
  ['Russian', { key: 'ы', code: 'KeyS', keyCode: 83, ctrlKey: true }, 'ctrl+s'],
  ['Russian', { key: 'Ф', code: 'KeyA', keyCode: 65, shiftKey: true }, 'shift+a'],
  ['Russian', { key: 'б', code: 'Comma', keyCode: 188, ctrlKey: true }, 'ctrl+,'],
  ['Hebrew', { key: "'", code: 'KeyW', keyCode: 87, ctrlKey: true }, 'ctrl+w'],
  ['Arabic', { key: '~', code: 'KeyZ', keyCode: 90, ctrlKey: true, shiftKey: true }, 'ctrl+shift+z'],
  ['Greek', { key: ';', code: 'KeyQ', keyCode: 186 }, 'q'],
  ['Dvorak', { key: ',', code: 'KeyW', keyCode: 188, ctrlKey: true }, 'ctrl+,'],
  ['French', { key: 'z', code: 'KeyW', keyCode: 90, ctrlKey: true }, 'ctrl+z'],
  ['German', { key: 'ü', code: 'BracketLeft', keyCode: 186 }, 'ü'],
  ['German', { key: '€', code: 'KeyE', keyCode: 69, getModifierState: () => true }, '€'],
])('reads a key of the %s layout: %j', (_, press, key) => {
  expect(eventToKeyStr({ ...plain, ...press })).toBe(key);
});

it('spells keys the same way from events, from text and for the eye', () => {
  // The Meta key is spelt as ctrl, so one binding serves both. In the next line Shift is left out,
  // because "?" already tells that it was held.
  expect(eventToKeyStr({ ...plain, key: 'ArrowLeft', metaKey: true, shiftKey: true })).toBe('ctrl+shift+left');
  expect(eventToKeyStr({ ...plain, key: '?', shiftKey: true })).toBe('?');
  expect(eventToKeyStr({ ...plain, key: 'Shift', shiftKey: true })).toBe('');
  expect([' Alt + PgDn', 'Esc', 'escape', 'ArrowUp'].map(normalizeKeyStr)).toEqual([
    'alt+pagedown',
    'escape',
    'escape',
    'up',
  ]);
  // "ctrl++" splits into "ctrl" and two empty parts, which join again to "Ctrl++". Enter has no
  // entry among the pretty texts and is put in capitals.
  expect(['alt+left', 'ctrl++', 'enter', ''].map(formatPretty)).toEqual(['Alt+Left ←', 'Ctrl++', 'ENTER', 'Unbound']);
});

describe('the factory bindings', () => {
  it.each([
    ['alt+w', ['cmp_leader', 'app_world_view', 'app_world_view']],
    ['alt+g', ['cmp_goto_page', 'ed_gdt', undefined]],
    ['alt+shift+m', ['smart_purge', 'ed_area', 'smart_purge']],
    ['alt+d', ['cmp_dist', 'ed_leader', 'dxf_dim']],
    ['ctrl+s', ['app_save', 'app_save', 'app_save']],
  ])('give the shared key %s to one row in each view', (key, rows) => {
    // The expected ids follow the order of VIEWS: compare, edit, dxf. Undefined marks a view where
    // the key reaches no row.
    expect(VIEWS.map((view) => rowOf(key, view))).toEqual(rows);
  });

  it('yield to the fixed keys', () => {
    expect(routeKey('alt+right', 'compare')).toEqual({ command: ['cNudge', 'x1'] });
    // Tabs are counted from zero in the command, so Alt+2 asks for tab 1.
    expect(routeKey('alt+2', 'edit')).toEqual({ command: ['eRibbonTab', 1] });
    expect(routeKey('shift+f1', 'dxf')).toEqual({ command: 'shortcuts' });
    // The quotation mark is what Shift+2 types on some layouts; the filter is found by the
    // physical code in the third argument.
    expect(routeKey('"', 'compare', 'Digit2')).toEqual({ command: ['cEnhance', 'enh'] });
    // The editor's fixed key allows Alt and Shift before it, but not Ctrl.
    expect(routeKey('ctrl+?', 'compare')).toBeUndefined();
  });

  // A fixed key that runs the same command does not count as shadowing: Alt+Left still shows for
  // the nudge row. A row whose sole key runs something else has an empty key and a note.
  it.each([
    ['cmp_swap', 'alt+s', []],
    ['cmp_nudge_left', 'alt+left', []],
    ['app_save', 'ctrl+s', ['Alt+S runs another command in every view.']],
    ['app_world_view', 'alt+w', ['Alt+W runs another command in Compare.']],
    ['cmp_next_page', 'right', ['Alt+Right runs another command in Compare.']],
    ['cmp_cam_dfm', '', ['Alt+D runs another command in Compare.']],
  ])('show for %s a key that runs it, and say where one is shadowed', (id, key, notes) => {
    const row = manager.getItemById(id);
    expect(row && [workingKey(row), shadowNotes(row)]).toEqual([key, notes]);
  });

  it('leave only the known rows without a key', () => {
    // Tries every active and secondary key in every view. The nudge rows are missing from the
    // result because their keys are answered as fixed commands, without a row.
    const reached = new Set(VIEWS.flatMap((view) => tableKeys().map((key) => rowOf(key, view))));
    const unreached = manager.getAllItems().filter(({ id }) => !reached.has(id));
    expect(unreached.map(({ id }) => id).join(' ')).toBe(
      'cmp_nudge_left cmp_nudge_right cmp_nudge_up cmp_nudge_down cmp_nudge_reset cmp_cam_stack cmp_cam_dfm ' +
        'cmp_net_tracer cmp_gdt_frame cmp_title_block cmp_symbol_lib cmp_rot_cw cmp_rot_ccw ed_titleblock ' +
        'app_quick_guide app_focus_lang',
    );
  });
});

describe('rebinding', () => {
  it('hands the old key to every row that held the new one, but not across views', () => {
    manager.setCustomKey('cmp_swap', 'Alt+K');
    // Two rows held Alt+K, and both receive Alt+S, the old key of the swap row.
    expect(manager.customMap).toEqual({ cmp_swap: 'alt+k', cmp_calibrate: 'alt+s', cmd_palette: 'alt+s' });
    manager.setCustomKey('cmp_calibrate', 'alt+k');
    // Binding the key back returns both compare rows to their defaults, which leaves no entry for
    // them. The palette keeps Alt+S, as it was not part of this second exchange.
    expect(JSON.parse(safeGet(manager.STORAGE_KEY, ''))).toEqual({ cmd_palette: 'alt+s' });
  });

  it("drops the row's aliases and takes the key from another row's", () => {
    manager.setCustomKey('cmp_next_diff', 'g');
    // Once the row is rebound, its factory keys N and F3 run no row in this view, while G leaves
    // the grid row until the reset.
    expect(['g', 'n', 'f3'].map((key) => rowOf(key, 'compare'))).toEqual(['cmp_next_diff', undefined, undefined]);
    manager.resetKey('cmp_next_diff');
    expect(['g', 'n'].map((key) => rowOf(key, 'compare'))).toEqual(['cmp_grid', 'cmp_next_diff']);
  });

  it.each(['alt+4', 'f1', 'alt+left'])('makes even the fixed key %s run the chosen row', (key) => {
    manager.setCustomKey('cmp_swap', key);
    expect(rowOf(key, 'compare')).toBe('cmp_swap');
    // The choice belongs to a compare row, so in the dxf view the key does not reach it.
    expect(rowOf(key, 'dxf')).toBeUndefined();
  });

  it('refuses an unknown row and an empty key', () => {
    // "constructor" exists on every plain object, so it shows that ids are not looked up through a
    // prototype. The single space is empty once normalised.
    expect([manager.setCustomKey('constructor', 'a'), manager.setCustomKey('cmp_swap', ' ')]).toEqual([false, false]);
    expect(manager.customMap).toEqual({});
  });

  it.each([
    ['["f2"]', 'alt+s'],
    ['{"cmp_swap":', 'alt+s'],
    ['{"cmp_swap":7}', 'alt+s'],
    ['{"cmp_fit":null,"retired_row":"f4","cmp_swap":"Ctrl + PgUp"}', 'ctrl+pageup'],
  ])('reads the stored text %s', (stored, key) => {
    safeSet(manager.STORAGE_KEY, stored);
    manager.loadCustom();
    expect(manager.getActiveKey('cmp_swap')).toBe(key);
    // An array taken for a record would have put its first element under the key "0".
    expect(manager.customMap).not.toHaveProperty('0');
  });
});
