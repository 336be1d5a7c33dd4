/*
 * Two font-family lists, each ending in `SYMBOL_FONT` for glyphs the others lack.
 */
import { SYMBOL_FONT } from '#core/symbol-font';

export const SANS_FONT = `"Inter Variable", system-ui, "Segoe UI", Helvetica, Arial, sans-serif, ${SYMBOL_FONT}`;
export const MONO_FONT = `ui-monospace, Consolas, "DejaVu Sans Mono", monospace, ${SYMBOL_FONT}`;
