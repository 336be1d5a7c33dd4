/** Reads every board of the corpus as the workbench would, and holds it against what other tools measured. */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import * as v from 'valibot';
import { messageOf } from '#core/errors';
import { baseName, extensionOf } from '#core/file-names';
import { type Box, emptyBox, includeBox } from '#core/geometry';
import { decodeUtf8 } from '#core/text';
import { readZipArchive } from '#core/zip/read';
import {
  CAMCompare,
  CAMJobStack,
  type CAMLayerEntry,
  type ExcellonParser,
  type GerberParser,
  IPCD356Parser,
  isCAMText,
} from '#engines/cam';
import { commandBox } from '#engines/cam/geometry/aperture-shape';
import { boxInInches } from '#engines/cam/geometry/bounds';
import type { CorpusCheck, Finding } from './check';

/**
 * A section absent from the expectations becomes an empty record, so the lookups by file name need
 * no check for it.
 */
const section = <Schema extends v.GenericSchema>(facts: Schema) => v.optional(v.record(v.string(), facts), {});

const GerberFacts = v.object({
  extents_in: v.optional(v.array(v.number())),
  tolerance_in: v.optional(v.number(), 0),
  empty: v.optional(v.boolean(), false),
});
const DrillFacts = v.object({ hits: v.number(), slots: v.number(), routed_paths: v.optional(v.number(), 0) });
const NetlistFacts = v.object({ records: v.record(v.string(), v.number()) });
const Expected = v.object({
  gerber: section(GerberFacts),
  excellon: section(DrillFacts),
  ipc356: section(NetlistFacts),
});

/** An edge and its tolerance are each written to three decimals. */
const FACT_ROUNDING_INCHES = 0.001;
/**
 * Skipped by extension before anything is read. Members of an archive do not pass through this
 * filter.
 */
const NEVER_CAM = ['pdf', 'dxf', 'json', 'md', 'png', 'jpg'];

const unlessEqual = (what: string, found: number, expected: number): string[] =>
  found === expected ? [] : [`${found} ${what}, expected ${expected}`];

/** Of the dark features alone, as a rendering shows it. The parser's own bounds leave some room to spare. */
function inkBox(layer: GerberParser): Box {
  // Clear features are left out but not subtracted, so a dark feature that is later erased still
  // widens the box.
  const box = emptyBox();
  for (const command of layer.commands) if (command.polarity === 'DARK') includeBox(box, commandBox(command));
  return boxInInches(box, layer);
}

function gerberProblems(layer: GerberParser | null, facts: v.InferOutput<typeof GerberFacts>): string[] {
  if (!layer) return ['not typed as Gerber'];
  if (facts.empty) return unlessEqual('commands', layer.commands.length, 0);
  const { minX, minY, maxX, maxY } = inkBox(layer);
  const found = [minX, minY, maxX, maxY];
  // Edges are compared in the order min x, min y, max x, max y. A tolerance of 0.01 allows a
  // deviation of 0.011 once rounding is added. Without expected extents the layer agrees.
  const agrees =
    facts.extents_in?.every(
      (edge, index) => Math.abs(edge - found[index]) <= facts.tolerance_in + FACT_ROUNDING_INCHES,
    ) ?? true;
  return agrees ? [] : [`extents ${found.map((edge) => edge.toFixed(3))}, expected ${facts.extents_in}`];
}

function drillProblems(layer: ExcellonParser | null, facts: v.InferOutput<typeof DrillFacts>): string[] {
  if (!layer) return ['not typed as a drill file'];
  const { hits, slots } = layer;
  // A path starts at each slot that does not begin exactly where the previous one ended; the first
  // slot starts one too. Slots (0,0)-(1,0), (1,0)-(1,1) and (3,0)-(4,0) make 2 paths, which fits 1
  // slot plus 1 routed path. When no routed paths are expected, every slot counts by itself.
  const paths = slots.filter(({ x1, y1 }, index) => x1 !== slots[index - 1]?.x2 || y1 !== slots[index - 1]?.y2);
  return [
    ...unlessEqual('hits', hits.length, facts.hits),
    ...unlessEqual(
      'slots and routed paths',
      (facts.routed_paths > 0 ? paths : slots).length,
      facts.slots + facts.routed_paths,
    ),
  ];
}

function netlistProblems(netlist: IPCD356Parser | null, facts: v.InferOutput<typeof NetlistFacts>): string[] {
  if (!netlist) return ['not typed as a netlist'];
  // Only the record codes named in the expectations are counted; others in the netlist go
  // unmentioned.
  return Object.entries(facts.records).flatMap(([code, expected]) =>
    unlessEqual(`${code} records`, netlist.records.filter(({ opCode }) => opCode === code).length, expected),
  );
}

function selfCompareProblems({ parsedGbr, parsedDrl, parsedIPC }: CAMLayerEntry): string[] {
  // The same parsed objects stand on both sides, so any difference comes from the comparison and
  // not from reading the file twice.
  const sides = { drillA: parsedDrl, drillB: parsedDrl, ipcA: parsedIPC, ipcB: parsedIPC };
  const { totalDiffs } = new CAMCompare().comparePrimitives(parsedGbr, parsedGbr, sides);
  const netDiffs = parsedIPC ? IPCD356Parser.compareNetlists(parsedIPC, parsedIPC).length : 0;
  return unlessEqual('differences against itself', totalDiffs + netDiffs, 0);
}

function fileProblems(
  file: string,
  text: string,
  { gerber, excellon, ipc356 }: v.InferOutput<typeof Expected>,
): string[] {
  // An archive member is known as archive!path. Turning the mark into a slash gives the entry the
  // member's own name: set.zip!top/board.gbr becomes board.gbr.
  const entry = CAMJobStack.createLayerEntry({ name: baseName(file.replaceAll('!', '/')), text });
  try {
    CAMJobStack.parseLayerEntry(entry);
  } catch (error) {
    // A file that fails to parse reports that alone, as there is nothing to measure or compare.
    return [messageOf(error)];
  }
  // Facts are checked only under the sections that list the file, and a file listed under a type
  // it was not parsed as is a problem. The comparison with itself runs for every file that parses.
  return [
    ...(file in gerber ? gerberProblems(entry.parsedGbr, gerber[file]) : []),
    ...(file in excellon ? drillProblems(entry.parsedDrl, excellon[file]) : []),
    ...(file in ipc356 ? netlistProblems(entry.parsedIPC, ipc356[file]) : []),
    ...selfCompareProblems(entry),
  ];
}

const check: CorpusCheck = async ({ folder, files, expected }) => {
  const facts = v.parse(Expected, expected);
  // Holds the listed names that have not been examined yet. Whatever remains at the end is
  // reported as not found, including a listed file that the extension filter skips.
  const unseen = new Set(Object.values(facts).flatMap((byFile) => Object.keys(byFile)));
  const findings: Finding[] = [];
  const examine = (file: string, bytes: Uint8Array): void => {
    const text = decodeUtf8(bytes);
    // The deletion has to come first: it marks the file as seen, and its result lets a listed file
    // be examined even if its text does not look like CAM data. In the other order, recognised
    // files would stay in the set and be reported as not found.
    if (unseen.delete(file) || isCAMText(text)) findings.push({ file, problems: fileProblems(file, text, facts) });
  };

  for (const file of files.filter((name) => !NEVER_CAM.includes(extensionOf(name)))) {
    const bytes = readFileSync(join(folder, file));
    if (extensionOf(file) !== 'zip') {
      examine(file, bytes);
      continue;
    }
    const { members, skipped } = readZipArchive(bytes);
    // The archive gets a finding of its own, which passes when no member was skipped.
    findings.push({ file, problems: skipped.map(({ path, reason }) => `${path}: ${reason}`) });
    for (const member of members) examine(`${file}!${member.path}`, member.bytes);
  }
  return [...findings, ...Array.from(unseen, (file) => ({ file, problems: ['not found'] }))];
};

export default check;
