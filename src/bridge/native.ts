/** The requests the page makes of the shell, and what the shell asks of the page. Types only. */

import type { Slot } from '#core/slots';

export interface FileFilter {
  name: string;
  /** Without the dot; "*" admits every file. */
  extensions: readonly string[];
}

export interface NamedBytes {
  name: string;
  bytes: Uint8Array;
}

export interface NativeFile extends NamedBytes {
  path: string;
}

export interface OpenFilesRequest {
  title?: string;
  multi?: boolean;
  filters?: readonly FileFilter[];
}

export interface SaveFileRequest extends NamedBytes {
  filters?: readonly FileFilter[];
  /**
   * What the file ends in. A save without a dialog then replaces only a file that ends in the same, and gets a number
   * beside any other.
   */
  mark?: string;
}

export interface SaveManyRequest {
  files: readonly NamedBytes[];
  /** Names that the page will write into the same folder afterwards; they are asked about with the rest. */
  following?: readonly string[];
}

export interface PickFolderRequest {
  title?: string;
  /** "all" includes subfolders. */
  mode?: 'pdf' | 'cam' | 'all';
}

export interface FolderPick {
  dir: string;
  /** Full paths, in natural name order. */
  files: string[];
}

/** A document as the recovery folder keeps it. The shell stores `ann` and `meas` as JSON without looking inside. */
export interface RecoveryDocument extends NamedBytes {
  path: string | null;
  ann: unknown;
  meas: unknown;
  /** The calibrated scale of the measurements, in page points per inch. */
  calPtsPerInch?: number;
  /** Only for an earlier run's copy that nobody has restored or given up. It keeps its time, and outlasts this run. */
  at?: number;
}

export interface RecoveryEntry extends RecoveryDocument {
  file: string;
  /** When it was written, in milliseconds since 1970. */
  at: number;
}

export interface UpdateManifest {
  version: string;
  releaseDate?: string;
  notes?: string;
  downloadUrl?: string;
  linuxDownloadUrl?: string;
  websiteUrl?: string;
}

export type UpdateAnswer =
  { status: 'ok'; manifest: UpdateManifest } | { status: 'unconfigured' } | { status: 'failed'; reason: string };

/** A cancelled dialog answers `null` or an empty list; a failed write rejects. */
export interface NativeRequests {
  openFiles(request?: OpenFilesRequest): Promise<NativeFile[]>;
  readFile(path: string): Promise<NativeFile | null>;
  writeFile(path: string, bytes: Uint8Array): Promise<string>;
  saveFile(request: SaveFileRequest): Promise<string | null>;
  saveMany(request: SaveManyRequest): Promise<string | null>;
  pickFolder(request?: PickFolderRequest): Promise<FolderPick | null>;
  /** Milliseconds since 1970; 0 when the file cannot be read. */
  mtime(path: string): Promise<number>;
  reveal(path: string): Promise<void>;
  /** Replaces the whole recovery folder and answers how many documents it now holds. */
  recWrite(documents: readonly RecoveryDocument[]): Promise<number>;
  recList(): Promise<RecoveryEntry[]>;
  recClear(): Promise<void>;
  /** 0 to 1; -1 removes the bar. */
  setProgress(fraction: number): Promise<void>;
  setBusyLock(busy: boolean): Promise<void>;
  openUrl(url: string): Promise<void>;
  checkUpdate(): Promise<UpdateAnswer>;
  copyText(text: string): Promise<void>;
  quit(): Promise<void>;
}

/** A file handed from the shell to the page. */
export interface ExternalOpenRequest {
  name: string;
  path: string;
  b64: string;
  slot?: Slot | null;
}
