import { readFileSync, statSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';

/** Where the last dialog ended, or where the last file came from; kept for the next start. */
export class LastFolder {
  private readonly file: string;
  private folder: string;

  constructor(dataFolder: string) {
    this.file = join(dataFolder, 'last-folder.txt');
    this.folder = this.stored() ?? homedir();
  }

  get path(): string {
    return this.folder;
  }

  set path(folder: string) {
    if (folder === this.folder) return;
    this.folder = folder;
    try {
      writeFileSync(this.file, folder);
    } catch {
      // It still holds for this run.
    }
  }

  private stored(): string | undefined {
    try {
      const folder = readFileSync(this.file, 'utf8');
      return statSync(folder).isDirectory() ? folder : undefined;
    } catch {
      return undefined;
    }
  }
}
