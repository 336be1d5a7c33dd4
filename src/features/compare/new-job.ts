/**
 * What was set, drawn or decided for one job does not reach the next. A job lasts as long as one of the drawings that it
 * began with is left; a newer Rev B under the same Rev A is the same job. Whatever is drawn or decided goes with
 * `jobBegun`; every setting stands in the table below.
 */

type Owner = 'user' | 'job';

/** The user's settings stay. A job's go back to the preferences, or to what the program starts with. */
export const SETTING_OWNERS = {
  comparison: {
    dpi: 'job',
    tol: 'job',
    minpx: 'job',
    edge: 'job',
    dx: 'job',
    dy: 'job',
    nudgeDpi: 'job',
    lA: 'job',
    lB: 'job',
    lC: 'job',
    lM: 'job',
    ignAll: 'user',
  },
  colors: {
    tintA: 'user',
    tintB: 'user',
    tintC: 'user',
    opA: 'job',
    opB: 'job',
    opC: 'job',
  },
  boards: {
    unitsOverrideA: 'job',
    unitsOverrideB: 'job',
    zeroSuppression: 'job',
    coordFormat: 'job',
    coordMode: 'job',
    stackCompareMode: 'job',
    alignmentMode: 'job',
    ipcClass: 'job',
    customRules: 'job',
    runDFMOnCompare: 'job',
    mirrorX: 'job',
    autoMirrorBottom: 'job',
    invertPolarity: 'job',
    renderMode: 'job',
    pcbTheme: 'user',
    showOrigin: 'user',
    showDrillRings: 'user',
  },
  drawings: {
    compareTol: 'job',
    alignmentMode: 'job',
    ignoreLockedLayers: 'job',
    ignoreText: 'job',
    ignoreDimensions: 'job',
    highlightBoxMils: 'job',
    background: 'user',
    lineWidth: 'user',
    showGrid: 'user',
  },
} as const;

/** A copy of those that are a job's. A setting that the table lacks does not compile. */
export function jobSettings<Settings extends object>(
  owners: Readonly<Record<keyof Settings, Owner>>,
  settings: Readonly<Settings>,
): Partial<Settings> {
  const copy: Partial<Settings> = {};
  for (const name in owners) if (owners[name] === 'job') copy[name] = structuredClone(settings[name]);
  return copy;
}

/** Tells when a job ends. Whoever asks for settings before the drawings reach the slots keeps a watch of their own. */
export class JobWatch {
  private drawings = new WeakSet<object>();
  /** The revisions that have been filled together. */
  private filled = 0;

  /** Call with what each revision holds whenever that has changed. Answers whether the last job has ended with it. */
  follow(revisions: readonly (readonly object[])[]): boolean {
    const present = revisions.flat();
    const ends = this.filled > 0 && !present.some((drawing) => this.drawings.has(drawing));
    if (ends) Object.assign(this, { drawings: new WeakSet(), filled: 0 });
    // The second revision belongs to the job. One that later takes the place of either does not prolong it.
    if (this.filled < revisions.length) for (const drawing of present) this.drawings.add(drawing);
    this.filled = Math.max(this.filled, revisions.filter(({ length }) => length > 0).length);
    return ends;
  }
}
