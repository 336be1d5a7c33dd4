const characteristic = (code: string, symbol: string, title: string) => ({
  code,
  symbol,
  name: `${title} (${symbol})`,
});

/** The geometric characteristics of a feature control frame. */
export const GDT_SYMBOLS = [
  characteristic('position', '⌖', 'Position'),
  characteristic('flatness', '⏥', 'Flatness'),
  characteristic('perpendicularity', '⊥', 'Perpendicularity'),
  characteristic('parallelism', '∥', 'Parallelism'),
  characteristic('concentricity', '◎', 'Concentricity'),
  characteristic('circularity', '○', 'Circularity / Roundness'),
  characteristic('cylindricity', '⌭', 'Cylindricity'),
  characteristic('profile_surface', '⌓', 'Profile of a Surface'),
  characteristic('profile_line', '⌒', 'Profile of a Line'),
  characteristic('angularity', '∠', 'Angularity'),
  characteristic('runout_circular', '↗', 'Circular Runout'),
  characteristic('runout_total', '⌰', 'Total Runout'),
  characteristic('straightness', '―', 'Straightness'),
  characteristic('symmetry', '≡', 'Symmetry'),
] as const;

export interface GDTFrameSpec {
  symbol?: string;
  /** The tolerance zone's prefix. Missing means "⌀"; empty means none. */
  diaPrefix?: string;
  tolerance?: string;
  /** The material condition. Missing means "Ⓜ"; empty means none. */
  modifier?: string;
  datumA?: string;
  datumB?: string;
  datumC?: string;
}

/** The texts of a frame's compartments, left to right: characteristic, tolerance, and up to three datums. */
export function buildGDTControlFrameCompartments(spec?: GDTFrameSpec | null): string[] {
  const { symbol, diaPrefix = '⌀', tolerance, modifier = 'Ⓜ', datumA, datumB, datumC } = spec ?? {};
  const datums = [datumA, datumB, datumC].flatMap((datum) => datum?.trim() || []);
  return [symbol || '⌖', `${diaPrefix}${tolerance || '0.05'} ${modifier}`.trim(), ...datums];
}
