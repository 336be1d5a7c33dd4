import type { Ann, AnnKind, AnnOf } from './types';

/** Besides colour and size. */
type StyleOption = 'opacity' | 'dash' | 'fill';

/** What a new markup takes from the ribbon's style controls. */
const OPTIONS: Readonly<Record<AnnKind, readonly StyleOption[]>> = {
  text: ['opacity'],
  rect: ['opacity', 'dash', 'fill'],
  circle: ['opacity', 'dash', 'fill'],
  poly: ['opacity', 'dash', 'fill'],
  line: ['opacity', 'dash'],
  arrow: ['opacity', 'dash'],
  leader: ['opacity', 'dash'],
  draw: ['opacity', 'dash'],
  cloud: ['opacity'],
  checkmk: ['opacity'],
  crossmk: ['opacity'],
  pin: ['opacity'],
  fai: [],
  highlight: [],
  whiteout: [],
  redact: [],
  stamp: [],
  image: [],
  meas: [],
  area: [],
  angle: [],
  rad3: [],
};

/** `kind` may also be that of a tool, most of which are named for what they draw. */
export const takesStyle = (kind: string, option: StyleOption): boolean =>
  Object.entries(OPTIONS).some(([known, options]) => known === kind && options.includes(option));

export const isFillable = (ann: Ann): ann is AnnOf<'rect' | 'circle' | 'poly'> => takesStyle(ann.t, 'fill');
