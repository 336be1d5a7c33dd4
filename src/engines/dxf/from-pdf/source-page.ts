import type { Size } from '#core/geometry';
import { IDENTITY, type Matrix, multiply } from '#core/matrix';

export interface OperatorList {
  fnArray: ArrayLike<number>;
  argsArray: ArrayLike<unknown>;
}

/** What the export asks of a PDF page. */
export interface SourcePage {
  getViewport(options: { scale: number }): Size & { transform?: ArrayLike<number> };
  /** Without the words that an edit has covered. */
  getTextContent(): Promise<{ items: readonly object[] }>;
  getOperatorList(): Promise<OperatorList>;
}

/** Which layers of the document are on. The renderer's own answer fits. */
export interface LayerStates {
  isVisible(membership: unknown): boolean;
}

/** The page as shown, in points with y up. */
export interface Sheet extends Size {
  /** Takes the page's rotation and crop origin into account. */
  fromUserSpace: Matrix;
}

/** The numbers of a list or typed array; none for anything else. */
export function numbersOf(value: unknown): ArrayLike<number> {
  if (value instanceof Float32Array || value instanceof Float64Array) return value;
  return Array.isArray(value) && value.every((item) => typeof item === 'number') ? value : [];
}

export function matrixOf(value: unknown): Matrix | undefined {
  const m = numbersOf(value);
  return m.length === 6 ? [m[0], m[1], m[2], m[3], m[4], m[5]] : undefined;
}

export function sheetOf(page: SourcePage): Sheet {
  const { width, height, transform } = page.getViewport({ scale: 1 });
  const toViewport = matrixOf(transform);
  return { width, height, fromUserSpace: toViewport ? multiply([1, 0, 0, -1, 0, height], toViewport) : IDENTITY };
}
