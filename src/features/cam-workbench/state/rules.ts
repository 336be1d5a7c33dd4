/*
 * Works out the design rules in force from the chosen class and the custom values, and converts
 * rules between mils, in which they are kept, and the unit of a field.
 */
import { positiveOr, roundTo } from '#core/numbers';
import { type DFMRuleSet, IPC_DFM_RULES, type IPCClass, MM_PER_MIL } from '#engines/cam';
import type { UnitSystem } from '#ui/unit-system';
import { CAMState, setCAMSettings } from './state';

const RULE_DECIMALS = 3;

/**
 * A rule that `customRules` leaves out keeps the value of the class preset.
 */
export const rulesInForce = (): DFMRuleSet => ({ ...IPC_DFM_RULES[CAMState.ipcClass], ...CAMState.customRules });

export const featureToleranceMils = (): number =>
  positiveOr(rulesInForce().compareTolMils, IPC_DFM_RULES.class2.compareTolMils);

/** A class is chosen whole: its preset replaces every custom value. */
export const settingsOfClass = (ipcClass: IPCClass) => ({ ipcClass, customRules: { ...IPC_DFM_RULES[ipcClass] } });

export const setIPCClass = (ipcClass: IPCClass): void => setCAMSettings(settingsOfClass(ipcClass));

export const ruleUnit = (system: UnitSystem): string => (system === 'metric' ? 'mm' : 'mils');

/**
 * Rounded for display: 6 mils show as 0.152 mm, which `fieldToMils` turns into 5.984 mils.
 */
export const milsToField = (mils: number, system: UnitSystem): number =>
  system === 'metric' ? roundTo(mils * MM_PER_MIL, RULE_DECIMALS) : mils;

export const fieldToMils = (value: number, system: UnitSystem): number =>
  roundTo(system === 'metric' ? value / MM_PER_MIL : value, RULE_DECIMALS);
