/** Marks the pins of the highlighted net and the centroids of the BOM on the sheet. */
import { type Box, boxContains, boxesOverlap, type Point, padBox, TAU } from '#core/geometry';
import { transformPoint } from '#core/matrix';
import { MILS_PER_INCH } from '#core/numbers';
import type { Slot } from '#core/slots';
import { counted } from '#core/text';
import { MONO_FONT } from '#engines/measure';
import { type OverlayFrame, shownPage } from '#features/compare';
import { boardToSheet } from '../sheets/board-mapping';
import { shownSheets } from '../sheets/sheets';
import { activeParse } from '../state/parsing';
import { type BOMItem, CAMState, type NetNode } from '../state/state';
import { placedBOM } from './bom-places';

/** In inches. */
interface Pin extends Point {
  label: string;
}

/** Sizes in screen pixels. */
const NET_STYLE = {
  radius: 12,
  fill: 'rgba(251, 191, 36, 0.28)',
  outline: '#fbbf24',
  lineWidth: 2.5,
  text: '#fef08a',
  fontSize: 11.5,
  gap: 4,
};
/**
 * The smaller circle is drawn after the net's, so where both mark one point it lies inside the
 * larger ring.
 */
const BOM_STYLE = {
  radius: 7,
  fill: 'rgba(56, 189, 248, 0.18)',
  outline: '#38bdf8',
  lineWidth: 1.5,
  text: '#38bdf8',
  fontSize: 10.5,
  gap: 3,
};
/**
 * Puts the baseline a little below the pin's centre, so the text stands about level with it.
 */
const BASELINE_DROP = 3;
/**
 * How far outside the view, in screen pixels, a pin is still drawn, so that its label can reach
 * into view.
 */
const LABEL_REACH = 300;
/** In inches, by which connectors may stand out. */
const OVERHANG = 0.25;

/**
 * Pin 8 of U1 on VCC_5V reads "VCC_5V (U1-8)". Without a designator, the net name stands alone.
 */
const netPin = ({ net, netName, refDes, pin, xIn, yIn }: NetNode): Pin => ({
  x: xIn,
  y: yIn,
  label: `${net || netName || 'NET'}${refDes ? ` (${refDes}-${pin || 1})` : ''}`,
});

/**
 * Answers a list of one or none, so that flatMap drops parts without a place. F1 of the sample, at
 * 450 and 850 mil, becomes 0.45 and 0.85 inches.
 */
function bomPins({ refDes, value, xMil, yMil }: BOMItem): Pin[] {
  if (xMil === undefined || yMil === undefined) return [];
  return [
    {
      x: xMil / MILS_PER_INCH,
      y: yMil / MILS_PER_INCH,
      label: value && value !== '—' ? `${refDes} (${value})` : refDes,
    },
  ];
}

/**
 * Expects a context already scaled by zoom, so sizes are divided by it: at zoom 2 a radius of 12
 * is drawn as 6 and still covers 12 pixels. All circles come before the labels, so none covers a
 * text.
 */
function drawPins(
  context: CanvasRenderingContext2D,
  pins: readonly Pin[],
  style: typeof NET_STYLE,
  zoom: number,
): void {
  context.strokeStyle = style.outline;
  context.lineWidth = style.lineWidth / zoom;
  context.fillStyle = style.fill;
  for (const { x, y } of pins) {
    context.beginPath();
    context.arc(x, y, style.radius / zoom, 0, TAU);
    context.fill();
    context.stroke();
  }

  // On a crowded net, a label that would lie over another waits for a closer zoom.
  const height = style.fontSize / zoom;
  // Boxes of the labels drawn so far. Earlier pins take precedence, and a label left out blocks no
  // later one.
  const written: Box[] = [];
  // Set before the loop, because measureText measures with the current font.
  context.font = `bold ${height}px ${MONO_FONT}`;
  context.fillStyle = style.text;
  for (const { x, y, label } of pins) {
    const [minX, maxY] = [x + (style.radius + style.gap) / zoom, y + BASELINE_DROP / zoom];
    const box = { minX, minY: maxY - height, maxX: minX + context.measureText(label).width, maxY };
    if (written.some((other) => boxesOverlap(other, box))) continue;
    written.push(box);
    context.fillText(label, minX, maxY);
  }
}

const pinSets = () => {
  const { highlightedNodes, showBOMOverlay } = CAMState;
  // The net pins follow the offset of slot B, unless A alone has a netlist.
  const hasOnlyA = activeParse('A', 'netlist') && !activeParse('B', 'netlist');
  return [
    { pins: highlightedNodes.map(netPin), style: NET_STYLE, slot: hasOnlyA ? 'A' : 'B' },
    { pins: showBOMOverlay ? placedBOM().flatMap(bomPins) : [], style: BOM_STYLE, slot: 'B' },
  ] as const;
};

/** Anywhere, while no board is shown. */
function isOnBoard({ x, y }: Point, slot: Slot): boolean {
  const framing = shownSheets()?.framing;
  if (!framing) return true;
  // Pins are in the board's own inches, so the slot's offset is added before the test. With bounds
  // from 0 to 2, a shifted x of 2.2 passes and 2.3 does not.
  const { dxIn, dyIn } = framing.offsets[slot];
  return boxContains(padBox(framing.bounds, OVERHANG), { x: x + dxIn, y: y + dyIn });
}

/** Follows a notice of pins that are shown. */
export function describePinsOffBoard(): string {
  // Counts both sets, so a notice about BOM centroids also includes pins of a highlighted net.
  const off = pinSets().flatMap(({ pins, slot }) => pins.filter((pin) => !isOnBoard(pin, slot)));
  return off.length > 0 ? `. Off the board, as from another origin, and not drawn: ${counted(off.length, 'pin')}.` : '';
}

/**
 * Draws the net pins, then the BOM centroids, on the shown page. Each pin is tested in board
 * inches, moved to the sheet, copied to each offset, and kept if it is near the view.
 */
export function paintPins(context: CanvasRenderingContext2D, { target, zoom, visible, offsets }: OverlayFrame): void {
  const page = shownPage();
  if (!page || target === 'report') return;
  // The view is in sheet units, so the reach shrinks as the zoom grows: 150 units at zoom 2.
  const inReach = padBox(visible, LABEL_REACH / zoom);
  for (const { pins, style, slot } of pinSets()) {
    const toSheet = boardToSheet(page.n, page.layout, slot);
    // The board test has to precede the transform, as isOnBoard works in inches and not in sheet
    // units.
    const placed = pins
      .filter((pin) => isOnBoard(pin, slot))
      .flatMap((pin) => {
        const { x, y } = transformPoint(toSheet, pin);
        // The offsets move a copy sideways only. Dropping copies out of reach spares the label
        // measuring and overlap tests in drawPins.
        return offsets.map((offset) => ({ ...pin, x: x + offset, y })).filter((copy) => boxContains(inReach, copy));
      });
    drawPins(context, placed, style, zoom);
  }
}
