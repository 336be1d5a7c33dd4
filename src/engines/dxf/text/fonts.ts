import { SYMBOL_FONT } from '#core/symbol-font';

/** Each script falls to the first of these that the system has. Only the symbols are shipped. */
export const MULTILINGUAL_FONT_STACK = [
  '"Noto Sans CJK JP", "Noto Sans JP", "Yu Gothic", "Meiryo", "MS Gothic", "Hiragino Sans"',
  '"Noto Sans CJK SC", "Noto Sans SC", "Microsoft YaHei", "PingFang SC", "SimHei"',
  '"Noto Sans CJK TC", "Microsoft JhengHei"',
  '"Noto Sans CJK KR", "Malgun Gothic"',
  '"Noto Sans Tamil", "Nirmala UI", "Latha"',
  '"Noto Sans Devanagari", "Mangal"',
  '"Noto Sans Arabic"',
  '"Segoe UI", Arial, sans-serif',
  SYMBOL_FONT,
].join(', ');

export const canvasFont = (weight: number, pixels: number): string =>
  `${weight} ${pixels}px ${MULTILINGUAL_FONT_STACK}`;
