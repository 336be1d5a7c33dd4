import type { NamedBytes } from '#bridge/native';
import { baseName } from '#core/file-names';
import { native } from '#platform/native';
import { whileBusy } from '#ui/progress';
import { st } from '../document/status';

/** So much is gathered before the folder is asked for; the rest is written as it is made. */
const FIRST_BATCH_BYTES = 32 * 1024 * 1024;

async function firstBatch(files: AsyncIterator<NamedBytes>): Promise<NamedBytes[]> {
  const batch: NamedBytes[] = [];
  for (let size = 0; size < FIRST_BATCH_BYTES; ) {
    const next = await files.next();
    if (next.done) break;
    batch.push(next.value);
    size += next.value.bytes.length;
  }
  return batch;
}

/** Writes the files into a folder of the user's choice, without ever holding all of them. */
export async function saveMany(files: AsyncGenerator<NamedBytes, void>): Promise<void> {
  try {
    const batch = await whileBusy(() => firstBatch(files));
    const folder = await native.saveMany({ files: batch });
    if (!folder) return;
    let count = batch.length;
    await whileBusy(async () => {
      for await (const { name, bytes } of files) {
        await native.writeFile(`${folder}/${baseName(name)}`, bytes);
        count++;
      }
    });
    st(`Saved ${count} files to ${folder}`);
  } finally {
    await files.return();
  }
}
