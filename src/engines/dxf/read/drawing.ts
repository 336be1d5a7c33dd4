import { MAX_EXPANDED_RECORDS, measureExpansion } from '../model/block-limits';
import { countPrimitives } from '../model/counts';
import type { DXFParser } from '../model/drawing';
import type { DXFEntity } from '../model/entities';
import { uniteSpellings } from '../model/layers';
import { Simplified } from '../model/left-out';
import { isDefpointsLayer, isLayoutBlock } from '../model/tables';
import { settleDimension } from './dimension';
import { numberEntities } from './entity-ids';
import { RecordCursor } from './records';
import { readSections, type Spaces } from './sections';

export const INVALID_DXF_MESSAGE = 'Invalid or binary DXF format. Please provide standard ASCII DXF.';

/** Of such a drawing less than a tenth could be shown, and that only after a long wait. */
const HOPELESS_RECORDS = 10 * MAX_EXPANDED_RECORDS;
const HOPELESS_BLOCKS = `Its blocks expand to more than ${HOPELESS_RECORDS / 1e6} million entities, too many to draw.`;

const HEAD_LENGTH = 32_768;
const TAIL_LENGTH = 16_384;
const BINARY_SENTINEL = /^AutoCAD Binary DXF/i;
const HEAD_WORDS =
  /\b(?:SECTION|HEADER|TABLES|BLOCKS|ENTITIES|LINE|LWPOLYLINE|POLYLINE|CIRCLE|ARC|ELLIPSE|SPLINE|SOLID|3DFACE|TEXT|MTEXT|INSERT|DIMENSION|HATCH|EOF)\b/i;
const TAIL_WORDS = /\b(?:SECTION|ENTITIES|LINE|LWPOLYLINE|POLYLINE|CIRCLE|ARC|TEXT|MTEXT|INSERT|EOF)\b/i;

/** Model space is passed over when it draws at most this much and paper space this many times more. */
const NEARLY_EMPTY = 2;
const PAPER_MAJORITY = 4;

function looksLikeAsciiDXF(text: string): boolean {
  const head = text.slice(0, HEAD_LENGTH).trim();
  if (!head || BINARY_SENTINEL.test(head)) return false;
  return HEAD_WORDS.test(head) || TAIL_WORDS.test(text.slice(-TAIL_LENGTH));
}

function chooseSpace({ model, paper }: Spaces, drawing: DXFParser): DXFEntity[] {
  // A whole part is often a single block reference.
  const drawn = model.length > NEARLY_EMPTY ? model.length : countPrimitives(model, drawing);
  const chosen = drawn <= NEARLY_EMPTY && paper.length > PAPER_MAJORITY * drawn ? paper : model;
  if (chosen.length > 0) return chosen;
  const spaceBlock = drawing._getBlock('*Model_Space') ?? drawing._getBlock('*Paper_Space');
  return spaceBlock ? [...spaceBlock.entities] : [];
}

function entitiesNotShown({ model, paper }: Spaces, drawing: DXFParser): DXFEntity[] {
  const layouts = [...drawing.blockDefinitions()].filter(isLayoutBlock).map((layout) => layout.entities);
  const others = [model, paper, ...layouts].filter((entities) => entities !== drawing.entities);
  // Only the entities that are shown have been given an id.
  return others.flat().filter(({ _id }) => !_id);
}

/** A drawing that would open as a blank page gets the layers of its entities switched on. */
function revealIfBlank(drawing: DXFParser): void {
  if (!drawing.entities.every((entity) => drawing._isNonPlottingLayer(entity.layer))) return;
  for (const entity of drawing.entities) {
    const layer = drawing._ensureLayer(entity.layer);
    layer.visible = true;
    layer.frozen = false;
  }
}

function checkBlocks(drawing: DXFParser): void {
  const { records, isCutShort, missing } = measureExpansion(drawing.entities, drawing);
  if (records > HOPELESS_RECORDS) throw new Error(HOPELESS_BLOCKS);
  drawing.leftOut.missingBlocks = missing;
  drawing.leftOut.blocksCutShort = isCutShort || records > MAX_EXPANDED_RECORDS;
}

/**
 * Fills a new drawing from DXF text. Damaged text is read as far as it goes; only what is no ASCII DXF at all, or could
 * never be drawn, is refused.
 */
export function readDrawing(content: string, drawing: DXFParser): void {
  // Big-endian UTF-16 without a mark passes for UTF-8, with a NUL before every character.
  const text = content.includes('\0') ? content.replaceAll('\0', '') : content;
  const record = looksLikeAsciiDXF(text) ? new RecordCursor(text) : undefined;
  if (!record?.hasPairs) throw new Error(INVALID_DXF_MESSAGE);

  drawing._ensureLayer('0');
  const spaces = readSections(record, drawing);
  const blockContents = [...drawing.blockDefinitions()].map((block) => block.entities);
  const everyList = new Set([spaces.model, spaces.paper, ...blockContents]);
  uniteSpellings(drawing, [...everyList]);
  drawing.entities = chooseSpace(spaces, drawing);
  if (drawing.entities === spaces.paper) drawing.leftOut.simplified.add(Simplified.paperSpace);
  checkBlocks(drawing);
  numberEntities(drawing.entities);
  drawing.leftOut.otherLayouts = entitiesNotShown(spaces, drawing);
  for (const entities of everyList)
    for (const entity of entities) if (entity.type === 'DIMENSION') settleDimension(entity, drawing);
  revealIfBlank(drawing);
  for (const layer of drawing.layers.values())
    if (!layer.visible || isDefpointsLayer(layer.name)) layer.offInFile = true;
}
