import type { CAMFile } from '#engines/cam';

export interface IntakeFile extends CAMFile {
  name: string;
  /** The archive that it came out of. */
  archive?: IntakeFile;
  /** Why it cannot be read. It is staged all the same, so that its loss shows. */
  problem?: string;
}
