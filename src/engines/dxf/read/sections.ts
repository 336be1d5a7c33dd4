/*
 * Walks all records of a file, fills the drawing and sorts the top-level entities into model and
 * paper space. The name of the current section is carried from record to record and decides which
 * reader gets each one. All readers share one cursor, so every branch of the main loop has to
 * leave it further on, or the loop would not end.
 */
import type { DXFParser } from '../model/drawing';
import type { DXFEntity } from '../model/entities';
import type { DXFBlock } from '../model/tables';
import { isStandIn } from './common';
import { isEntityType, readEntity } from './entities';
import type { RecordCursor } from './records';
import { noteSimplified } from './simplified';
import { readHeader, readTableEntry } from './tables';
import { noteAttachment, noteExternalReference } from './unread';

const SECTION_NAME = 2;
const PAPER_SPACE = 1;

/** The top-level entities of a file. */
export interface Spaces {
  model: DXFEntity[];
  paper: DXFEntity[];
}

/** Leaves the cursor on the ENDBLK or ENDSEC that ends the block. */
function readBlock(record: RecordCursor, drawing: DXFParser): void {
  const block: DXFBlock = {
    name: record.name(2) || record.name(3),
    baseX: record.number(10),
    baseY: record.number(20),
    entities: [],
  };
  // Everything that concerns the BLOCK record is asked before `next()`, which replaces its values.
  const isKept = block.name !== '' && !isStandIn(record);
  noteSimplified(record, drawing.leftOut);
  noteExternalReference(record, drawing.leftOut);
  record.next();
  // ENDSEC also stops the loop, so a block that lacks its ENDBLK does not swallow the next
  // section.
  while (!record.done && record.type !== 'ENDBLK' && record.type !== 'ENDSEC') {
    // Entities of a block that is not kept are read as well, which takes the cursor past them.
    readEntity(record, drawing, block.entities, true);
  }
  if (isKept) drawing.addBlock(block);
}

function sectionAfter(record: RecordCursor, current: string | undefined): string | undefined {
  if (record.type === 'ENDSEC') return undefined;
  if (record.type !== 'SECTION') return current;
  const nameAt = record.seek([SECTION_NAME]);
  // A SECTION without a name leaves the current section in force.
  return nameAt < record.length ? record.textAt(nameAt).toUpperCase() : current;
}

/** Fills the drawing's header, tables and blocks. */
export function readSections(record: RecordCursor, drawing: DXFParser): Spaces {
  const spaces: Spaces = { model: [], paper: [] };
  let section: string | undefined;
  let sawEnd = false;
  let sawEntities = false;
  while (!record.done) {
    sawEnd ||= record.type === 'EOF';
    section = sectionAfter(record, section);
    sawEntities ||= section === 'ENTITIES';
    // Outside any section the record's type decides, so entities without a section around them are
    // still read.
    const isEntity =
      section === undefined ? isEntityType(record.type) : section === 'ENTITIES' && record.type !== 'SECTION';
    if (isEntity) {
      readEntity(record, drawing, record.whole(67) === PAPER_SPACE ? spaces.paper : spaces.model, false);
    } else if (section === 'BLOCKS' && record.type === 'BLOCK') {
      readBlock(record, drawing);
    } else {
      if (section === 'HEADER') readHeader(record, drawing);
      if (section === 'TABLES') readTableEntry(record, drawing);
      noteSimplified(record, drawing.leftOut);
      noteAttachment(record, drawing.leftOut);
      record.next();
    }
  }
  const holdsNothing = !sawEntities && spaces.model.length + spaces.paper.length === 0;
  // Some writers leave out the EOF, so its absence alone proves nothing.
  drawing.leftOut.breaksOff = !sawEnd && (section !== undefined || holdsNothing);
  return spaces;
}
