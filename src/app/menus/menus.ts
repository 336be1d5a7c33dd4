/*
 * Lays out the menu bar as plain data, pairing each name with rows to drop down or with one
 * command to run. Four of the row lists are imported and the Help rows are written here. Labels
 * stay in English in these tables, because `entriesOf` translates them when it turns rows into
 * menu entries.
 */
import type { CommandRef } from '#ui/commands';
import { PRODUCT_NAME } from '#ui/views';
import { EDIT_MENU } from './edit-menu';
import { FILE_MENU } from './file-menu';
import type { MenuRow } from './rows';
import { TOOLS_MENU } from './tools-menu';
import { VIEW_MENU } from './view-menu';

/** A button of the menu bar drops its rows down, or runs a command at once. */
export type Menu = { name: string } & ({ rows: readonly MenuRow[] } | { command: CommandRef });

/**
 * Only the sample drawings name a `view`, so `actionOf` switches to Compare before running that
 * command; the other rows run in whatever view is on screen.
 */
const HELP_MENU: readonly MenuRow[] = [
  { label: 'Quick Guide', icon: 'help', command: 'quickGuide' },
  { label: 'Keyboard Shortcuts...', icon: 'keyboard', command: ['settings', 'shortcuts'] },
  { label: 'Sample Drawings...', icon: 'play', command: 'sampleDrawings', view: 'compare' },
  '-',
  { label: 'Check for Updates...', icon: 'refresh', command: 'checkUpdate' },
  { label: 'License', icon: 'file', command: 'licences' },
  { label: `About ${PRODUCT_NAME}`, icon: 'info', command: 'about' },
];

export const MENUS: readonly Menu[] = [
  { name: 'File', rows: FILE_MENU },
  { name: 'Edit', rows: EDIT_MENU },
  { name: 'View', rows: VIEW_MENU },
  { name: 'Tools', rows: TOOLS_MENU },
  { name: 'Settings', command: 'prefs' },
  { name: 'Help', rows: HELP_MENU },
];
