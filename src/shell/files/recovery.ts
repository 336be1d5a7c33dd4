import { mkdir, readFile, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import * as v from 'valibot';
import type { RecoveryDocument, RecoveryEntry } from '#bridge/native';
import { createQueue } from '#core/queue';
import { encodeUtf8 } from '#core/text';
import { readRegularFile, statOrNull } from './reading';
import { writeNewFile } from './writing';

const LIST_NAME = 'list.json';

const storedList = v.array(
  v.object({
    file: v.pipe(v.string(), v.regex(/^r\d+\.pdf$/)),
    name: v.string(),
    path: v.nullish(v.string(), null),
    ann: v.optional(v.unknown(), null),
    meas: v.optional(v.unknown(), null),
    calPtsPerInch: v.optional(v.number()),
    at: v.number(),
  }),
);

const remove = (folder: string) => rm(folder, { recursive: true, force: true });

/**
 * The copies of unsaved documents. A new set is built beside the old one and swapped in by two renames; a kill
 * between the two is made good by the next use.
 */
export class RecoveryFolder {
  private readonly current: string;
  private readonly incoming: string;
  private readonly outgoing: string;
  private readonly inTurn = createQueue();
  /** The time that this run's copies in the folder bear. */
  private ownTime: number | undefined;

  constructor(dataFolder: string) {
    this.current = join(dataFolder, 'recovery');
    this.incoming = `${this.current}.new`;
    this.outgoing = `${this.current}.old`;
  }

  write(documents: readonly RecoveryDocument[]): Promise<number> {
    return this.inTurn(async () => {
      await this.settle();
      const now = Date.now();
      try {
        if (documents.length > 0) await this.buildIncoming(documents, now);
        if (await statOrNull(this.current)) await rename(this.current, this.outgoing);
        if (documents.length > 0) await rename(this.incoming, this.current);
        else await remove(this.outgoing);
        this.ownTime = now;
      } finally {
        await this.settle();
      }
      return documents.length;
    });
  }

  /** Empty when there is no folder or its list cannot be read. A lost copy does not take the others with it. */
  list(): Promise<RecoveryEntry[]> {
    return this.inTurn(async () => {
      await this.settle();
      const stored = v.parse(storedList, JSON.parse(await readFile(join(this.current, LIST_NAME), 'utf8')));
      const entries: RecoveryEntry[] = [];
      for (const entry of stored) {
        const copy = await readRegularFile(join(this.current, entry.file));
        if (copy) entries.push({ ...entry, bytes: copy.bytes });
      }
      return entries;
    }).catch(() => []);
  }

  async clear(): Promise<void> {
    await this.write([]);
  }

  /** Leaves the copies of earlier runs: closing the window gives up only the work that was open in it. */
  async dropOwnCopies(): Promise<void> {
    const entries = await this.list();
    const earlier = entries.filter(({ at }) => at !== this.ownTime);
    if (earlier.length < entries.length) await this.write(earlier);
  }

  private async buildIncoming(documents: readonly RecoveryDocument[], now: number): Promise<void> {
    await mkdir(this.incoming, { recursive: true, mode: 0o700 });
    const list: Omit<RecoveryEntry, 'bytes'>[] = [];
    for (const [index, { bytes, name, path, ann, meas, calPtsPerInch, at = now }] of documents.entries()) {
      const file = `r${index}.pdf`;
      await writeNewFile(join(this.incoming, file), bytes);
      list.push({ file, name, path, ann, meas, calPtsPerInch, at });
    }
    await writeNewFile(join(this.incoming, LIST_NAME), encodeUtf8(JSON.stringify(list)));
  }

  /** Takes back a swap that stopped halfway, and removes what is left of any other. */
  private async settle(): Promise<void> {
    const stoppedHalfway = !(await statOrNull(this.current)) && (await statOrNull(this.outgoing));
    if (stoppedHalfway) await rename(this.outgoing, this.current);
    await remove(this.outgoing);
    await remove(this.incoming);
  }
}
