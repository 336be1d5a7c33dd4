import { copySettings } from '../state/state';

/** What the workbench edits until one of its footer buttons saves it. */
export const createDraft = () =>
  copySettings([
    'zeroSuppression',
    'coordFormat',
    'coordMode',
    'renderMode',
    'pcbTheme',
    'mirrorX',
    'invertPolarity',
    'showOrigin',
    'showDrillRings',
    'customRules',
  ]);

export type WorkbenchDraft = ReturnType<typeof createDraft>;
