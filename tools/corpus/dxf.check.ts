/** Every DXF is read, measured, written, held against its original by an independent reader, and read again. */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import * as v from 'valibot';
import { messageOf } from '#core/errors';
import { type Box, emptyBox, includePoint, isEmptyBox } from '#core/geometry';
import { transformPoint } from '#core/matrix';
import {
  BlockWalker,
  compareDXFEntities,
  DXFParser,
  decodeDXFBytes,
  describeNotSaved,
  entityOutlines,
  type LeafEntity,
  type Vertex,
} from '#engines/dxf';
import { Simplified } from '#engines/dxf/model/left-out';
import { INVALID_DXF_MESSAGE } from '#engines/dxf/read/drawing';
import { isEntityType } from '#engines/dxf/read/entities';
import { RecordCursor } from '#engines/dxf/read/records';
import { changesInEzdxf, readWithEzdxf } from '#tests/readers/ezdxf';
import type { CorpusCheck, Finding } from './check';

const Facts = v.object({
  binary: v.optional(v.boolean()),

  extents_without_text: v.nullish(v.array(v.number())),
});
const Expected = v.object({ dxf: v.optional(v.record(v.string(), Facts), {}) });

type Facts = v.InferOutput<typeof Facts>;

/** As a share of the drawing's size. Both sides measure curves by their chords. */
const EXTENTS_TOLERANCE = 0.005;
/** Of an extrusion direction from the z axis. */
const MAX_LEAN = 0.001;

/** Types that are left out or shortened on reading, so that no other program can agree on the extents. */
const UNMEASURED_TYPES = ['TOLERANCE', 'ARC_DIMENSION', 'IMAGE', 'MESH', 'RAY', 'XLINE'];

/** What the file holds that reading does not take into account. */
function unmeasuredContent(bytes: Uint8Array): string[] {
  const found = new Set<string>();
  for (const record = new RecordCursor(decodeDXFBytes(bytes)); !record.done; record.next()) {
    if (UNMEASURED_TYPES.includes(record.type)) found.add(record.type);
    if (isEntityType(record.type) && Math.hypot(record.number(210), record.number(220)) > MAX_LEAN)
      found.add('tilted planes');
    const widths = record.type === 'LWPOLYLINE' ? [40, 41, 43].flatMap((code) => record.numbers(code)) : [];
    if (widths.some((width) => width > 0)) found.add('polyline widths');
  }
  return [...found];
}

function pointsOf(entity: LeafEntity): Vertex[] {
  if (entity.type === 'POINT') return [[entity.x, entity.y]];
  // Without its block a dimension has no picture that two programs would agree on.
  return entity.type === 'DIMENSION' ? [] : entityOutlines(entity).flatMap((outline) => outline.points);
}

/** What is drawn, text aside and hidden layers included. The drawing's own bounds are generous estimates. */
function drawnExtents(drawing: DXFParser): Box {
  const box = emptyBox();
  const walker = new BlockWalker(drawing);
  for (const topLevel of drawing.entities) {
    walker.walk(topLevel, ({ entity, matrix }) => {
      for (const [x, y] of pointsOf(entity)) {
        const placed = transformPoint(matrix, { x, y });
        includePoint(box, placed.x, placed.y);
      }
    });
  }
  return box;
}

function extentsProblems(drawing: DXFParser, facts: Facts | undefined): string[] {
  const expected = facts?.extents_without_text;
  if (!expected) return [];
  const box = drawnExtents(drawing);
  const measured = [box.minX, box.minY, box.maxX, box.maxY];
  const slack = EXTENTS_TOLERANCE * Math.max(expected[2] - expected[0], expected[3] - expected[1]);
  if (measured.every((side, i) => Math.abs(side - expected[i]) <= slack)) return [];
  const shown = (sides: number[]): string => sides.map((side) => side.toFixed(2)).join(', ');
  return [`extents are ${isEmptyBox(box) ? 'empty' : shown(measured)}, not ${shown(expected)}`];
}

/** The words of the notice on saving that answer for a change. A type that is not read answers for itself. */
const NAMED_AS: [change: RegExp, words: string][] = [
  [/^other layout$/, 'on other layouts'],
  [/^VIEWPORT$/, Simplified.viewports],
  [/^draw order$/, Simplified.drawOrder],
  [/^BLOCK flags$/, 'external reference'],
  [/^ATT(RIB|DEF)$/, Simplified.attributes],
  [
    /^DIMSTYLE|^(DIMENSION|LEADER) (overrides|dimstyle|has_hookline|oblique_angle|horizontal_direction)$/,
    Simplified.dimensionStyles,
  ],
  [/^ACAD_TABLE$/, Simplified.tables],
  [/^M(ULTI)?LEADER$/, Simplified.multileaders],
  [/^(RAY|XLINE)$/, Simplified.constructionLines],
  [/^WIPEOUT$/, Simplified.wipeouts],
  [/^MESH POLYLINE$/, Simplified.meshes],
  [/^HELIX$/, Simplified.spatialCurves],
  [/ extrusion$/, Simplified.planes],
  [/^HATCH (gradient|background)$/, Simplified.fills],
  [/^MTEXT columns$/, Simplified.textColumns],
  [/^LTYPE symbols$/, Simplified.linetypeSymbols],
  [/^LAYER transparency$/, Simplified.layerTransparency],
  [/^INSERT clipping$/, 'block clipping'],
  [/^SPLINE (start|end)_tangent$/, 'SPLINE end tangents'],
];

/** What ezdxf finds changed in the saved copy, and the user is not told of. */
function unnamedChanges(bytes: Uint8Array, { leftOut }: DXFParser, written: string): string[] {
  const notice = describeNotSaved(leftOut);
  const space = leftOut.simplified.has(Simplified.paperSpace) ? 'paper' : 'model';
  return Object.entries(changesInEzdxf(bytes, space, written))
    .filter(([change]) => !notice.includes(NAMED_AS.find(([kind]) => kind.test(change))?.[1] ?? ` ${change}`))
    .map(([change, count]) => `saving changes ${count} × ${change}`);
}

function savingProblems(bytes: Uint8Array, drawing: DXFParser): string[] {
  const written = drawing.toDXFString();
  const audit = readWithEzdxf(written);
  const problems = audit.problems.slice(0, 3).map((problem) => `audit: ${problem}`);
  if (audit.entities.length !== drawing.entities.length) {
    problems.push(`ezdxf finds ${audit.entities.length} of ${drawing.entities.length} entities`);
  }
  const { added, removed } = compareDXFEntities(drawing, new DXFParser(written).parse());
  if (added.length + removed.length > 0)
    problems.push(`saving adds ${added.length} and removes ${removed.length} entities`);
  return [...problems, ...unnamedChanges(bytes, drawing, written)];
}

function checkFile(bytes: Uint8Array, facts: Facts | undefined): Omit<Finding, 'file'> {
  const isBinary = facts?.binary ?? Buffer.from(bytes.subarray(0, 32)).includes('Binary DXF');
  try {
    const drawing = new DXFParser(bytes).parse();
    if (isBinary) return { problems: ['a binary file was not refused'] };
    const extents = extentsProblems(drawing, facts);
    const saving = savingProblems(bytes, drawing);
    const unmeasured = extents.length > 0 ? unmeasuredContent(bytes) : [];
    const isExplained = saving.length === 0 && unmeasured.length > 0;
    return {
      problems: [...extents, ...saving],
      knownLimit: isExplained ? `holds ${unmeasured.join(', ')}` : undefined,
    };
  } catch (error) {
    const message = messageOf(error).trim().split('\n').at(-1) ?? '';
    return { problems: isBinary && message === INVALID_DXF_MESSAGE ? [] : [message] };
  }
}

const check: CorpusCheck = async ({ folder, files, expected }) => {
  const facts = v.parse(Expected, expected).dxf;
  return files
    .filter((file) => /\.dxf$/i.test(file))
    .map((file) => ({ file, ...checkFile(readFileSync(join(folder, file)), facts[file]) }));
};

export default check;
