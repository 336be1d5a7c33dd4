import type { CompareAnnotation } from './annotation';

/** What was put on a page that has shrunk since counts as drawn just as much finer. */
export const resized = <Item extends { dpi?: number }>(item: Item, growth: number): Item =>
  item.dpi ? { ...item, dpi: item.dpi / growth } : item;

export function resizedAnnotation(annotation: CompareAnnotation, growth: number): CompareAnnotation {
  if (annotation.kind !== 'redact' || !annotation.covers) return resized(annotation, growth);
  const area = (covered: typeof annotation.covers.A) =>
    covered && {
      ...covered,
      size: { width: covered.size.width * growth, height: covered.size.height * growth },
      corners: covered.corners.map(({ x, y }) => ({ x: x * growth, y: y * growth })),
    };
  return { ...resized(annotation, growth), covers: { A: area(annotation.covers.A), B: area(annotation.covers.B) } };
}
