import { csvBytes, csvQuoted } from '#core/csv';
import { fixed } from '#core/numbers';
import type { DXFEntity, DXFEntityDiff } from '#engines/dxf';
import { saveFile } from '#ui/save-file';
import { showToast } from '#ui/toast';
import { listedEntityDiff } from '../sheet/doc-proxy';
import { redactionCaveat } from './caveats';

const CSV_DECIMALS = 3;

function anchorOf(entity: DXFEntity): [x: number, y: number] {
  if ('x1' in entity) return [entity.x1, entity.y1];
  if ('cx' in entity) return [entity.cx, entity.cy];
  return 'x' in entity ? [entity.x, entity.y] : [0, 0];
}

/** One line on an entity: what the comparison says of it, else its text, else where it is. */
export function entityDetail(entity: DXFEntity, decimals: number): string {
  const [x, y] = anchorOf(entity).map((value) => fixed(value, decimals));
  return entity._summary || ('text' in entity && entity.text) || `(${x}, ${y})`;
}

/** A modified pair has no line of its own: its two entities stand among the added and the removed. */
function vectorDiffCsv({ added, removed }: DXFEntityDiff): Uint8Array {
  const rowsOf = (change: string, entities: readonly DXFEntity[]) =>
    entities.map((entity) => [
      change,
      entity.type,
      csvQuoted(entity.layer),
      csvQuoted(entityDetail(entity, CSV_DECIMALS)),
    ]);
  return csvBytes([
    ['change', 'entity_type', 'layer', 'details'],
    ...rowsOf('ADDED', added),
    ...rowsOf('REMOVED', removed),
  ]);
}

export async function exportVectorDiffCsv(): Promise<void> {
  const diff = listedEntityDiff();
  if (!diff) return showToast('Load two DXF files first to export vector diffs.');
  const filters = [{ name: 'CSV', extensions: ['csv'] }];
  await saveFile(
    { name: 'dxf_vector_diff.csv', bytes: vectorDiffCsv(diff), filters },
    { saved: 'Exported DXF Vector Diff CSV.', caveat: redactionCaveat() },
  );
}
