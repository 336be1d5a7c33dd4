import { readFileSync, statSync, writeFileSync } from 'node:fs';

/** Where the last dialog of a kind ended; kept in `file` for the next start. */
export class LastFolder {
  private folder: string | undefined;

  constructor(
    private readonly file: string,
    private readonly first: () => string,
  ) {
    this.folder = this.stored();
  }

  get path(): string {
    return this.folder ?? this.first();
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
