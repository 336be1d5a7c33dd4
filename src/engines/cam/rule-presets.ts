/**
 * Holds the manufacturing limits of four board classes as constants in mils. The ids in this tuple
 * are the source of the rest: IPCClass is derived from them, and the table is typed by IPCClass,
 * so a new id does not compile until it has a rule set.
 */
export const IPC_CLASSES = ['class1', 'class2', 'class3', 'hdi'] as const;

export type IPCClass = (typeof IPC_CLASSES)[number];

export interface DFMRuleSet {
  id: IPCClass;
  /** The short class name, an em dash, and a description. */
  name: string;
  minClearanceMils: number;
  minTraceWidthMils: number;
  minAnnularRingMils: number;
  minDrillDiaMils: number;
  minSolderMaskDamMils: number;
  compareTolMils: number;
}

/**
 * Each limit falls from class1 to hdi, as the clearance does with 6, 4, 3 and 2. The compiler does
 * not check that an `id` equals its key.
 */
export const IPC_DFM_RULES: Readonly<Record<IPCClass, Readonly<DFMRuleSet>>> = {
  class1: {
    id: 'class1',
    name: 'IPC Class 1 — General Electronic Products',
    minClearanceMils: 6,
    minTraceWidthMils: 6,
    minAnnularRingMils: 4,
    minDrillDiaMils: 12,
    minSolderMaskDamMils: 4,
    compareTolMils: 0.5,
  },
  class2: {
    id: 'class2',
    name: 'IPC Class 2 — Dedicated Service / Industrial (Standard)',
    minClearanceMils: 4,
    minTraceWidthMils: 4,
    minAnnularRingMils: 3.5,
    minDrillDiaMils: 8,
    minSolderMaskDamMils: 3,
    compareTolMils: 0.25,
  },
  class3: {
    id: 'class3',
    name: 'IPC Class 3 — High Reliability / Aerospace / Medical',
    minClearanceMils: 3,
    minTraceWidthMils: 3,
    minAnnularRingMils: 2,
    minDrillDiaMils: 6,
    minSolderMaskDamMils: 2.5,
    compareTolMils: 0.15,
  },
  hdi: {
    id: 'hdi',
    name: 'IPC HDI — Fine-Pitch / Microvia Interconnect',
    minClearanceMils: 2,
    minTraceWidthMils: 2,
    minAnnularRingMils: 1.5,
    minDrillDiaMils: 4,
    minSolderMaskDamMils: 2,
    compareTolMils: 0.1,
  },
};
