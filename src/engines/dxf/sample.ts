/*
 * Draws two revisions of one sheet and returns it as DXF text. The revision records hold the
 * values that differ, while the drawing functions hold the fixed coordinates. A single writer
 * passes through the sheet, the carrier and the dimensions, gathering entities until the string is
 * generated at the end. Pens made by `penFor` bind a layer and a colour and convert lengths on the
 * way to that writer.
 */
import { ACI } from './model/palettes';
import { DXFWriter } from './write/builder';

/**
 * Centres, each 10 in from both edges of the board, which spans 20 to 180 by 48 to 148.
 */
const MOUNTING_HOLES = [
  [30, 58],
  [170, 58],
  [30, 138],
  [170, 138],
];
const HOLE_DIAMETER = 4.2;
const BOSS_Y = 104;

/** Everything that the engineering change touches. */
const REV_A = {
  boss: { x: 84, radius: 3, color: ACI.GREEN },
  bossCallout: { text: 'BOSS X = 84.0 mm (REV A)', y: 112.5, color: ACI.YELLOW },
  cutout: { width: 26, label: 'J1: 26x14mm (REV A)', labelY: 82 },
  ventSlots: 4,
};
/**
 * Labels are plain text, so a changed width or boss position must be changed in its wording too.
 */
const REV_B = {
  boss: { x: 104, radius: 4, color: ACI.RED },
  bossCallout: { text: 'BOSS X = 104.0 mm (ECO-204)', y: 117, color: ACI.RED },
  cutout: { width: 34, label: 'J1: 34x14mm (REV B)', labelY: 86 },
  ventSlots: 5,
};

/** Draws on one layer in one colour, in drawing units where the builder takes points. */
function penFor(writer: DXFWriter, layer: string, color: number) {
  // Every coordinate, size and text height must pass through here once. At a scale factor of 2, a
  // length of 160 reaches the builder as 80.
  const pt = (length: number): number => length / writer.scaleFactor;
  return {
    line: (x1: number, y1: number, x2: number, y2: number) =>
      writer.addLine(pt(x1), pt(y1), pt(x2), pt(y2), layer, color),
    rect: (x: number, y: number, w: number, h: number) => writer.addRect(pt(x), pt(y), pt(w), pt(h), layer, color),
    circle: (x: number, y: number, radius: number) => writer.addCircle(pt(x), pt(y), pt(radius), layer, color),
    text: (text: string, x: number, y: number, height: number) =>
      writer.addText(text, pt(x), pt(y), pt(height), 0, layer, color),
  };
}

function drawSheet(writer: DXFWriter, isRevB: boolean): void {
  const title = (color: number) => penFor(writer, 'TITLE_BLOCK', color);
  penFor(writer, 'SHEET_BORDER', ACI.CYAN).rect(0, 0, 260, 180);
  title(ACI.CYAN).rect(148, 6, 106, 34);
  // These rules split the block, from y 6 to 40, into four rows with one text each. The row from
  // 14 to 22 stays empty in revision A.
  for (const y of [30, 22, 14]) title(ACI.CYAN).line(148, y, 254, y);
  title(ACI.YELLOW).text('ORVANE STUDIO - CNC PCB CARRIER', 151, 33, 2.2);
  title(ACI.GREEN).text('REV A: INITIAL PRODUCTION RELEASE', 151, 24.8, 1.9);
  if (isRevB) title(ACI.RED).text('REV B: ECO-204 SLOT & BOSS UPDATED', 151, 16.8, 1.9);
  title(ACI.WHITE).text(`UNITS: ${writer.unit.toUpperCase()} | TOL: +/-0.05mm | 日本語 / 中文`, 151, 8.8, 1.9);
}

function drawCarrier(writer: DXFWriter, { boss, cutout, ventSlots }: typeof REV_A | typeof REV_B): void {
  penFor(writer, 'BOARD_OUTLINE', ACI.WHITE).rect(20, 48, 160, 100);
  for (const [x, y] of MOUNTING_HOLES) {
    penFor(writer, 'MOUNTING_HOLES', ACI.GREEN).circle(x, y, HOLE_DIAMETER / 2);
    // The factor applies to the diameter but gives a radius: 3.99, a ring around the hole's 2.1.
    penFor(writer, 'MOUNTING_HOLES', ACI.GRAY).circle(x, y, HOLE_DIAMETER * 0.95);
  }
  penFor(writer, 'MOUNTING_HOLES', boss.color).circle(boss.x, BOSS_Y, boss.radius);
  const centreLines = penFor(writer, 'CENTERLINES', ACI.CYAN);
  centreLines.line(boss.x - 6, BOSS_Y, boss.x + 6, BOSS_Y);
  centreLines.line(boss.x, BOSS_Y - 6, boss.x, BOSS_Y + 6);
  penFor(writer, 'CONNECTOR_CUTOUTS', ACI.MAGENTA).rect(38, 66, cutout.width, 14);
  penFor(writer, 'TEXT', ACI.YELLOW).text(cutout.label, 38, cutout.labelY, 2);
  // Slots 4.5 wide at a pitch of 9 leave gaps of 4.5. The fifth runs from 162 to 166.5, still
  // within the board's edge at 180.
  for (let slot = 0; slot < ventSlots; slot++)
    penFor(writer, 'VENT_SLOTS', ACI.ORANGE).rect(126 + 9 * slot, 68, 4.5, 34);
}

function drawDimensions(writer: DXFWriter, { boss, bossCallout }: typeof REV_A | typeof REV_B): void {
  const pen = penFor(writer, 'DIMENSIONS', ACI.YELLOW);
  pen.line(20, 156, 180, 156);
  // Both extension lines start 3 above the board's top edge at 148 and run 4 past the dimension
  // line.
  pen.line(20, 151, 20, 160);
  pen.line(180, 151, 180, 160);
  pen.text('160.00 mm (基板幅 / 板宽)', 78, 159, 2.2);
  // The callout starts 12 left of the boss and so moves along with it, from x 72 to 92.
  penFor(writer, 'DIMENSIONS', bossCallout.color).text(bossCallout.text, boss.x - 12, bossCallout.y, 2);
}

/** Either revision of a small circuit-board carrier, for trying the comparison without a file. The numbers are the same in every unit. */
export function generateSampleMechanicalDXF(isRevB = false, unit = 'mm'): string {
  const writer = new DXFWriter({ unit });
  const revision = isRevB ? REV_B : REV_A;
  drawSheet(writer, isRevB);
  drawCarrier(writer, revision);
  drawDimensions(writer, revision);
  return writer.generateString();
}
