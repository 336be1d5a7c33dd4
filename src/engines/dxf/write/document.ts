/*
 * Turns a drawing into the full text of a DXF file. The contents are gathered first, because the
 * version, the tables and the blocks all draw on them. The sections then go into one PairWriter,
 * which also counts out the handles. Block records get theirs before any section is written, so
 * that entities can name their owner and look up a block by name. The header is built last, with a
 * second writer, and put in front.
 */
import { parseDecimal } from '#core/numbers';
import { CARRIED_VARIABLES, COMMENT, STAND_IN } from '../model/format';
import { isAnonymousBlockName } from '../model/tables';
import { gatherContents, type WritableDrawing, type WrittenBlock } from './contents';
import { writeEntity } from './entities';
import { type Destination, startEntity } from './entity-start';
import { FIRST_UNICODE_VERSION, NO_OWNER, PairWriter } from './pair-writer';
import { writeTables } from './tables';

/** R2000: the oldest version that has every entity type written here. */
const OLDEST_VERSION = 'AC1015';
const ANONYMOUS_BLOCK = 1;
const REAL_VALUE = 40;

/**
 * Versions are compared as strings, which works because the pattern admits only `AC10` and two
 * digits. AC1018 stays AC1018 with plain text but becomes AC1021 when Unicode is needed; AC1009 or
 * a missing version becomes AC1015.
 */
function versionToWrite(asRead: string | undefined, needsUnicode: boolean): string {
  const least = needsUnicode ? FIRST_UNICODE_VERSION : OLDEST_VERSION;
  return asRead && /^AC10\d\d$/.test(asRead) && asRead > least ? asRead : least;
}

const emptyBlock = (name: string): WrittenBlock => ({ name, baseX: 0, baseY: 0, entities: [] });

function writeHeader(
  out: PairWriter,
  { unitCode, isImperialByGuess, bounds, header }: WritableDrawing,
  nextHandle: string,
): void {
  const variable = (name: string): PairWriter => out.verbatim(9, name);
  variable('$ACADVER').text(1, out.version);
  variable('$DWGCODEPAGE').text(3, 'ANSI_1252');
  // Writing a unit would turn a guess from $MEASUREMENT into a statement, and writing 0 would lose it.
  if (!isImperialByGuess) variable('$INSUNITS').whole(70, unitCode);
  // A variable whose value yields no number is left out, not written as 0.
  for (const [name, code] of Object.entries(CARRIED_VARIABLES)) {
    const value = parseDecimal(header?.get(name) ?? '');
    if (value === undefined) continue;
    if (code === REAL_VALUE) variable(name).real(code, value);
    else variable(name).whole(code, value);
  }
  variable('$EXTMIN').point(10, [bounds.minX, bounds.minY]);
  variable('$EXTMAX').point(10, [bounds.maxX, bounds.maxY]);
  variable('$HANDSEED').verbatim(5, nextHandle);
}

/**
 * The block record owns the BLOCK, its entities and the ENDBLK alike, so all of them go to the
 * same destination.
 */
function writeBlock(to: Destination, block: WrittenBlock): void {
  const { name } = block;
  const out = startEntity(to, 'BLOCK', { layer: '0' }).subclass('AcDbBlockBegin');
  if (block.isStandIn) out.text(COMMENT, STAND_IN);
  out.text(2, name).whole(70, isAnonymousBlockName(name) ? ANONYMOUS_BLOCK : 0);
  out.point(10, [block.baseX, block.baseY]).text(3, name).text(1, '');
  for (const entity of block.entities) writeEntity(to, entity);
  startEntity(to, 'ENDBLK', { layer: '0' }).subclass('AcDbBlockEnd');
}

/** The least a reader may rely on: the root dictionary, the groups, and the plot style that layers point to. */
function writeObjects(out: PairWriter, plotStyle: string): void {
  // All three handles are taken first, because the root names its children before their records
  // are written.
  const [root, groups, plotStyles] = [out.newHandle(), out.newHandle(), out.newHandle()];
  out.object('DICTIONARY', NO_OWNER, root).subclass('AcDbDictionary');
  out.text(3, 'ACAD_GROUP').verbatim(350, groups).text(3, 'ACAD_PLOTSTYLENAME').verbatim(350, plotStyles);
  out.object('DICTIONARY', root, groups).subclass('AcDbDictionary');
  out
    .object('ACDBDICTIONARYWDFLT', root, plotStyles)
    .subclass('AcDbDictionary')
    .text(3, 'Normal')
    .verbatim(350, plotStyle);
  out.subclass('AcDbDictionaryWithDefault').verbatim(340, plotStyle);
  out.object('ACDBPLACEHOLDER', plotStyles, plotStyle);
}

/** A complete ASCII DXF file of version R2000 or later, with CR LF line ends. */
export function writeDocument(drawing: WritableDrawing): string {
  const contents = gatherContents(drawing);
  const out = new PairWriter(versionToWrite(drawing.header?.get('$ACADVER'), contents.needsUnicode));
  // Taken before the tables, since each layer record points to it, though the object itself is
  // written last.
  const plotStyle = out.newHandle();
  // Model space has to stay first: the ENTITIES section takes its owner from index 0. Both layout
  // blocks are written empty.
  const blockRecords = [emptyBlock('*Model_Space'), emptyBlock('*Paper_Space'), ...contents.blocks].map((block) => ({
    block,
    name: block.name,
    handle: out.newHandle(),
  }));
  // Names that differ only in case share one key, and the later handle wins.
  const blockHandles = new Map(blockRecords.map(({ name, handle }) => [name.toUpperCase(), handle]));
  const inside = (owner: string): Destination => ({ ...contents, out, owner, blockHandles });

  out.section('TABLES', () => writeTables(out, drawing, contents, { blockRecords, plotStyle }));
  out.section('BLOCKS', () => {
    for (const { block, handle } of blockRecords)
      writeBlock({ ...inside(handle), isResized: contents.resizesBlocks }, block);
  });
  out.section('ENTITIES', () => {
    const modelSpace = inside(blockRecords[0].handle);
    for (const entity of drawing.entities) writeEntity(modelSpace, entity);
  });
  out.section('OBJECTS', () => writeObjects(out, plotStyle)).verbatim(0, 'EOF');

  // The header comes first in the file, but names the first handle that is still free.
  const head = new PairWriter(out.version);
  // The handle has to come from `out`: `head` counts from 1 again and would name one that is in
  // use.
  head.section('HEADER', () => writeHeader(head, drawing, out.newHandle()));
  return `${head}${out}`;
}
