/** ezdxf as an independent reader of the DXF we write. */
import { execFileSync } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import * as v from 'valibot';
import type { Point } from '#core/geometry';

/** The interpreter that the distribution's python3-ezdxf package belongs to. */
const PYTHON = '/usr/bin/python3';
const SCRIPT = fileURLToPath(new URL('./ezdxf_report.py', import.meta.url));

const Report = v.object({
  version: v.string(),
  units: v.number(),
  /** What the audit deleted or stripped, or could not mend. A sound file has none. */
  problems: v.array(v.string()),
  layers: v.array(v.string()),
  /** Model space after the audit: each entity's type word and its attributes by ezdxf's names. */
  entities: v.array(v.looseObject({ type: v.string() })),
});

const Shape = v.array(v.array(v.object({ x: v.number(), y: v.number() })));

export type EzdxfReport = v.InferOutput<typeof Report>;

function run(mode: 'report' | 'time' | 'shape' | 'changes', input: string | Uint8Array, ...more: string[]): unknown {
  // -B leaves no compiled files in the source tree.
  const output = execFileSync(PYTHON, ['-B', SCRIPT, mode, ...more], {
    input,
    encoding: 'utf8',
    maxBuffer: 2 ** 30,
    stdio: 'pipe',
  });
  return JSON.parse(output);
}

/** Opens the text as a UTF-8 file with the strict reader, which throws when it refuses, and audits it. */
export const readWithEzdxf = (dxfText: string): EzdxfReport => v.parse(Report, run('report', dxfText));

/** The same, with model space as runs of points. */
export const flattenWithEzdxf = (dxfText: string): EzdxfReport & { shape: Point[][] } =>
  v.parse(v.object({ ...Report.entries, shape: Shape }), run('shape', dxfText));

/**
 * What a saved copy of one space of a file has changed: "TEXT width" for an attribute, "XLINE" for an entity that it
 * lacks, "$LTSCALE" for a header variable. Each comes with the number of its cases.
 */
export function changesInEzdxf(
  original: Uint8Array,
  space: 'model' | 'paper',
  savedText: string,
): Record<string, number> {
  const both = Buffer.concat([original, Buffer.from(savedText)]);
  return v.parse(v.record(v.string(), v.number()), run('changes', both, String(original.length), space));
}

/** The milliseconds that reading takes, without starting Python. */
export const timeEzdxf = (dxfText: string): number => v.parse(v.number(), run('time', dxfText));
