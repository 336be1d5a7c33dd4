/*
 * Holds the wording of each IPC class for four places of the interface and turns that of one place
 * into select options. The figures in the labels are text only, so editing them changes no rule.
 * The Record types make the compiler reject a class or place without a label.
 */
import { IPC_CLASSES, type IPCClass } from '#engines/cam';
import type { Option } from '#ui/controls';

type Place = 'ribbon' | 'setup' | 'workbench' | 'settings';

/** What each place calls a class, with the clearance that it asks for. */
export const CLASS_LABELS: Readonly<Record<IPCClass, Record<Place, string>>> = {
  class1: {
    ribbon: 'Class 1 (6 mil / 0.15mm)',
    setup: 'IPC Class 1 (6 mil)',
    workbench: 'IPC Class 1 — General Electronics (6.0 mil / 0.152 mm)',
    settings: 'IPC Class 1 — General Electronics (6.0 mil)',
  },
  class2: {
    ribbon: 'Class 2 (4 mil / 0.10mm)',
    setup: 'IPC Class 2 (4 mil Std)',
    workbench: 'IPC Class 2 — Industrial / Dedicated (4.0 mil / 0.102 mm)',
    settings: 'IPC Class 2 — Dedicated Service (4.0 mil)',
  },
  class3: {
    ribbon: 'Class 3 (3 mil / 0.08mm)',
    setup: 'IPC Class 3 (3 mil Aero)',
    workbench: 'IPC Class 3 — High-Rel / Aerospace (3.0 mil / 0.076 mm)',
    settings: 'IPC Class 3 — High-Rel / Aerospace (3.0 mil)',
  },
  hdi: {
    ribbon: 'HDI (2 mil / 0.05mm)',
    setup: 'IPC HDI (2 mil Microvia)',
    workbench: 'IPC HDI — Fine Pitch / Microvia (2.0 mil / 0.051 mm)',
    settings: 'HDI Microvia / Fine-Pitch (2.0 mil)',
  },
};

/**
 * Follows the order of IPC_CLASSES. For setup, hdi gives the value "hdi" with the label "IPC HDI
 * (2 mil Microvia)".
 */
export const classOptions = (place: Place): Option<IPCClass>[] =>
  IPC_CLASSES.map((value) => ({ value, label: CLASS_LABELS[value][place] }));
