/** ezdxf as an independent reader of the DXF we write. */
import { execFileSync } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import * as v from 'valibot';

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

export type EzdxfReport = v.InferOutput<typeof Report>;

function run(mode: 'report' | 'time', dxfText: string): unknown {
  const output = execFileSync(PYTHON, [SCRIPT, mode], {
    input: dxfText,
    encoding: 'utf8',
    maxBuffer: 2 ** 30,
    stdio: 'pipe',
  });
  return JSON.parse(output);
}

/** Opens the text as a UTF-8 file with the strict reader, which throws when it refuses, and audits it. */
export const readWithEzdxf = (dxfText: string): EzdxfReport => v.parse(Report, run('report', dxfText));

/** The milliseconds that reading takes, without starting Python. */
export const timeEzdxf = (dxfText: string): number => v.parse(v.number(), run('time', dxfText));
