import type { Size } from '#core/geometry';
import type { DefectRecord } from '../../checklist/record';
import type { ReviewedPage } from '../disposition';

export interface AuditAlert {
  category?: string;
  severity?: string;
  layerLabel?: string;
  description: string;
  /** Its check found more than are listed. */
  truncated?: true;
}

export interface AuditedPage extends ReviewedPage {
  defects: readonly (DefectRecord & { location: string })[];
}

/** All that the audit report says, as plain data. */
export interface AuditContent {
  /** The program's. */
  version: string;
  names: { A: string; B: string };
  madeAt: Date;
  reviewer: string;
  isMetric: boolean;
  ipcClass: string;
  parameters: {
    dpi: number;
    lowestDpi: number;
    tol: number;
    minpx: number;
    edge: number;
    dx: number;
    dy: number;
    skew: number;
  };
  /** The alignment in full, a calibration, and the settings of a DXF or board comparison. */
  conditions: readonly string[];
  /** Of a board, whose slots go by the names of its stacks: a line for each revision. */
  files: readonly string[];
  fingerprint: string;
  pages: readonly AuditedPage[];
  /** One of the pages, as a JPEG. */
  picture?: Size & { bytes: Uint8Array; page: number };
  /** What was kept out of the comparison, a line for each. */
  exclusions: readonly string[];
  /** Those of every sheet. */
  markups: readonly string[];
  alerts: readonly AuditAlert[];
}

export const EXCLUSIONS_POINTER = 'Not everything was compared: see section 3A.';
export const FILES_POINTER = 'Compared files: see section 3C';

export const unitLabel = ({ isMetric }: AuditContent): string =>
  isMetric ? 'IPC Metric (mm / um)' : 'IPC English (mils / in)';
