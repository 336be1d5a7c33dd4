/** The line styles of a markup's pen. */
export const DASHES = ['solid', 'dashed', 'dotted'] as const;
export type Dash = (typeof DASHES)[number];

/** Dash and gap for a line of this width, in the same unit; empty for a solid line. */
export function dashLengths(dash: Dash | undefined, width: number): number[] {
  const gap = Math.max(3, 2 * width);
  if (dash === 'dashed') return [Math.max(5, 3 * width), gap];
  return dash === 'dotted' ? [Math.max(1.5, width), gap] : [];
}
