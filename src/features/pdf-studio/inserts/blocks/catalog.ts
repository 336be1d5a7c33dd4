/*
 * Supplies the engineering blocks that the library dialog shows: a fixed built-in list and the
 * blocks that the user saved, kept as JSON in the platform's storage. Stored data is checked on
 * each read, and saving reads the list again, appends the new block and writes the whole list
 * back. The category of a block also decides the markup layer it is placed on.
 */
import * as v from 'valibot';
import { readStoredJson, writeStoredJson } from '#platform/storage';
import type { MarkupLayer } from '../../annotations/types';

export interface EngineeringBlock {
  /** Chooses the drawing. */
  id: string;
  name: string;
  /**
   * Shown as the card's badge and used to choose the layer.
   */
  cat: string;
  /** The caption under the symbol. */
  label: string;
  /** Written in place of the symbol when the id has no drawing. */
  sym: string;
}

export const BUILTIN_ENGINEERING_BLOCKS: readonly EngineeringBlock[] = [
  { id: 'res', name: 'Resistor (IEEE Zigzag)', cat: 'Electrical', label: 'R = 10kΩ ±1%', sym: 'IEEE-R' },
  { id: 'cap', name: 'Capacitor (Parallel Plate)', cat: 'Electrical', label: 'C = 100µF 25V', sym: 'IEC-C' },
  { id: 'gnd', name: 'Protective Earth / GND', cat: 'Electrical', label: 'GND (0V REF)', sym: 'IEC-GND' },
  { id: 'opamp', name: 'Differential Op-Amp', cat: 'Electrical', label: 'U1: OP-AMP', sym: 'IEEE-AMP' },
  { id: 'surf', name: 'ISO 1302 Surface Finish', cat: 'Mechanical', label: 'Ra 1.6 µm', sym: 'ISO-1302' },
  { id: 'weld', name: 'AWS / ISO Fillet Weld', cat: 'Mechanical', label: '5mm Fillet Weld', sym: 'ISO-2553' },
  { id: 'datum', name: 'ASME Y14.5 Datum [A]', cat: 'Mechanical', label: 'DATUM A', sym: 'ASME-DAT' },
  { id: 'esd', name: 'JEDEC ESD Class 1', cat: 'Compliance', label: 'CAUTION: ESD SENSITIVE', sym: 'JESD-625' },
  {
    id: 'rohs',
    name: 'RoHS 3 / Pb-Free Mark',
    cat: 'Compliance',
    label: 'RoHS COMPLIANT · Pb-FREE',
    sym: 'EU-2015/863',
  },
  { id: 'iso', name: 'IPC-A-610 Class 3 QA', cat: 'Compliance', label: 'IPC-A-610 CLASS 3 VERIFIED', sym: 'IPC-A-610' },
];

/**
 * Everything but the two drawing trades falls to QA: Compliance, Custom, and a stored block whose
 * category is empty.
 */
export const layerOf = ({ cat }: EngineeringBlock): MarkupLayer =>
  cat === 'Electrical' || cat === 'Mechanical' ? cat : 'QA';

const STORAGE_KEY = 'qv_custom_blocks';
export const CUSTOM = 'Custom';

/**
 * A missing field or one of the wrong type reads as an empty string, so a block that lost its
 * label is still usable; the painter then falls back on its name.
 */
const storedText = v.fallback(v.string(), '');
const storedBlock = v.object({ id: storedText, name: storedText, cat: storedText, label: storedText, sym: storedText });

/** One damaged entry does not cost the others. */
export function readCustomBlocks(): EngineeringBlock[] {
  // An entry that is not an object at all becomes null and is filtered out below, while its
  // neighbours survive. With nothing usable stored, the list is empty.
  const entries = readStoredJson(STORAGE_KEY, v.array(v.fallback(v.nullable(storedBlock), null))) ?? [];
  return entries.filter((block) => block !== null);
}

export function saveCustomBlock(title: string, code: string): EngineeringBlock {
  // The "cust_" id matches no drawing, so the tile shows the typed code. The title serves as name
  // and caption alike.
  const block: EngineeringBlock = { id: `cust_${Date.now()}`, name: title, cat: CUSTOM, label: title, sym: code };
  writeStoredJson(STORAGE_KEY, [...readCustomBlocks(), block]);
  return block;
}
