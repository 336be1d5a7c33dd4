import type { NamedBytes } from '#bridge/native';
import { baseName } from '#core/file-names';
import { native } from '#platform/native';
import { whileBusy } from '#ui/progress';
import { st } from '../document/status';

/** So much is gathered before the folder is asked for; the rest is written as it is made. */
const FIRST_BATCH_BYTES = 32 * 1024 * 1024;

async function firstBatch(names: readonly string[], contents: AsyncIterator<Uint8Array>): Promise<NamedBytes[]> {
  const batch: NamedBytes[] = [];
  for (let size = 0; batch.length < names.length && size < FIRST_BATCH_BYTES; ) {
    const next = await contents.next();
    if (next.done) break;
    batch.push({ name: names[batch.length], bytes: next.value });
    size += next.value.length;
  }
  return batch;
}

/**
 * Writes one file for each name into a folder of the user's choice, without ever holding all of them. Answers whether the user
 * has chosen one.
 */
export async function saveMany(names: readonly string[], contents: AsyncGenerator<Uint8Array, void>): Promise<boolean> {
  try {
    const batch = await whileBusy(() => firstBatch(names, contents));
    const folder = await native.saveMany({ files: batch, following: names.slice(batch.length) });
    if (!folder) return false;
    let count = batch.length;
    await whileBusy(async () => {
      for await (const bytes of contents) {
        await native.writeFile(`${folder}/${baseName(names[count])}`, bytes);
        count++;
      }
    });
    st(`Saved ${count} files to ${folder}`);
    return true;
  } finally {
    await contents.return();
  }
}
