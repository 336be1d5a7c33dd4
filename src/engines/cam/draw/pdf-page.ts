/*
 * Composes the operator text of one page, from the bottom up: backdrop, layers in the order given,
 * then the title. The layers share one fit, so they line up, and one content object, which
 * remembers the last colours and width. Each layer gets its own matrix, because mirroring can
 * differ from layer to layer.
 */
import { boxCorners, rectToBox } from '#core/geometry';
import { IDENTITY } from '#core/matrix';
import { backdropOf, type PCBTheme, themeNamed } from '../themes';
import { Pen } from './outlines';
import { type BoardFit, boardToPage, fitBoard } from './page-fit';
import { PdfContent, pdfColour } from './pdf-content';
import { ACCENT, type GerberLook, type PdfSurface, paintDrills, paintGerber, paintNodes } from './pdf-layers';
import type { DrawableLayer, PageRequest, PdfSettings } from './pdf-request';
import { visibleNodes } from './visible-nodes';

/** Resources that a page's operators name; the document supplies them. */
export const TITLE_FONT = 'Title';
export const FAINT_STROKE = 'Faint';

/**
 * Written outside any `q … Q`, so it holds for the rest of the page, stamped pads included. Tracks
 * drawn as plain strokes get their round ends from it.
 */
const ROUND_CAPS_AND_JOINS = '1 J 1 j';
const EXTENTS_LINE = 0.75;
const TITLE = { left: 12, belowTop: 16, size: 8.5, maxLength: 90, colour: '0.58 0.64 0.72' } as const;

function paintBackdrop(content: PdfContent, fit: BoardFit, theme: PCBTheme, settings: PdfSettings): void {
  content.setFill(pdfColour(backdropOf(theme, settings.inverted)));
  content.write(`0 0 ${fit.sheet.width} ${fit.sheet.height} re f`);
  if (!settings.showExtents) return;
  // Set before `q`, so that `Q` brings back this same colour and width. Set inside, they would be
  // undone by `Q` while the content object still took them as current and skipped writing them
  // again.
  content.setStroke(ACCENT, EXTENTS_LINE);
  content.write(`q /${FAINT_STROKE} gs`);
  new Pen(content, IDENTITY).polygon(boxCorners(rectToBox(fit.area)));
  content.write('S Q');
}

function paintTitle(content: PdfContent, title: string, pageHeight: number): void {
  // Escaping comes last, or the cut could part a backslash from its bracket. `µ (1` becomes two
  // spaces and `\(1`.
  const text = title
    .replace(/[^ -~]/g, ' ')
    .slice(0, TITLE.maxLength)
    .replace(/[\\()]/g, '\\$&');
  content.setFill(TITLE.colour);
  content.write(`BT /${TITLE_FONT} ${TITLE.size} Tf ${TITLE.left} ${pageHeight - TITLE.belowTop} Td (${text}) Tj ET`);
}

function lookOf(layer: DrawableLayer, isOneOfMany: boolean, theme: PCBTheme, inverted: boolean): GerberLook {
  // A layer alone on its page keeps the theme's separate trace and pad colours; among others, its
  // own colour replaces both.
  const own = isOneOfMany ? layer.customColor || layer.layerMeta?.color : undefined;
  return {
    trace: pdfColour(own ?? theme.trace),
    pad: pdfColour(own ?? theme.pad),
    clear: pdfColour(theme.substrate),
    inverted,
    isSilk: layer.layerMeta?.category === 'silk',
  };
}

/** The content stream of one page. */
export function pageOperators(
  { title, layers }: PageRequest,
  settings: PdfSettings,
  defineForm: PdfSurface['defineForm'],
): string {
  const { mode, offsetInches, highlightNet } = settings;
  const theme = themeNamed(settings.theme);
  const fit = fitBoard(settings.bounds, settings.sheet);
  const content = new PdfContent();
  paintBackdrop(content, fit, theme, settings);
  content.write(ROUND_CAPS_AND_JOINS);
  for (const layer of layers) {
    const { parsedGbr, parsedDrl, parsedIPC } = layer;
    // The two settings do not cancel out: with both on, a bottom layer is still mirrored once.
    const mirrored = settings.mirrorX || (settings.mirrorBottom && layer.layerMeta?.side === 'bottom');
    const surface = { content, mode, defineForm, toPage: boardToPage(fit, { mirrored, offsetInches }) };
    if (parsedGbr) paintGerber(surface, parsedGbr, lookOf(layer, layers.length > 1, theme, settings.inverted));
    if (parsedDrl) paintDrills(surface, parsedDrl, pdfColour(theme.hole), settings.showRings);
    paintNodes(surface, visibleNodes(parsedIPC, parsedGbr, highlightNet), highlightNet);
  }
  if (title) paintTitle(content, title, fit.sheet.height);
  return content.text();
}
