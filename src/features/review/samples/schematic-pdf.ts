/*
 * Draws the two-page sample schematic as a PDF, in either revision. Each sheet function gets a
 * Draughtsman, which binds one page to the shared fonts and the default line style, and hands it
 * on to small functions that draw one part each. Shapes are painted in call order, so a filled box
 * hides what was drawn before it. Positions are points from the bottom left corner, and the parts
 * meet because they use the same two rail heights.
 */
import { type Color, PDFDocument, type PDFFont, type PDFPage, rgb, StandardFonts } from '@cantoo/pdf-lib';
import { savePdf } from '#engines/pdf/load-save';
import { getSchematicSpec } from './schematic-spec';

/**
 * Letter paper on its side: 11 by 8.5 inches at 72 points to the inch.
 */
const PAGE_SIZE: [number, number] = [792, 612];
const LINE_WIDTH = 1.5;
const SUPPLY_Y = 420;
const GROUND_Y = 220;

const DARK = rgb(0.1, 0.1, 0.1);
const WHITE = rgb(1, 1, 1);
const RED = rgb(0.75, 0.1, 0.1);
const ADDED_GREEN = rgb(0.05, 0.5, 0.15);
const PROBE_ORANGE = rgb(0.8, 0.45, 0);

type Place = readonly [x: number, y: number];

/**
 * The page is public because the test point needs a circle, which has no method here.
 */
class Draughtsman {
  constructor(
    readonly page: PDFPage,
    private readonly fonts: { regular: PDFFont; bold: PDFFont },
  ) {}

  line([x1, y1]: Place, [x2, y2]: Place, thickness = LINE_WIDTH, color: Color = DARK): void {
    this.page.drawLine({ start: { x: x1, y: y1 }, end: { x: x2, y: y2 }, thickness, color });
  }

  /**
   * Without a fill only the outline is drawn, and whatever lies beneath stays visible.
   */
  box([x, y]: Place, width: number, height: number, fill?: Color): void {
    this.page.drawRectangle({ x, y, width, height, color: fill, borderColor: DARK, borderWidth: LINE_WIDTH });
  }

  text(text: string, [x, y]: Place, size: number, color: Color = DARK): void {
    this.page.drawText(text, { x, y, size, color, font: this.fonts.regular });
  }

  bold(text: string, [x, y]: Place, size: number, color: Color = DARK): void {
    this.page.drawText(text, { x, y, size, color, font: this.fonts.bold });
  }
}

/**
 * The frame leaves 30 points free on all sides (30 + 732 = 792 - 30), and the title block ends at
 * the same right edge, 470 + 292 = 762.
 */
function drawFrame(draw: Draughtsman, sheet: number, revision: string, revisionColor: Color): void {
  draw.box([30, 30], 732, 552);
  draw.box([470, 30], 292, 82);
  draw.bold('PROJECT: INDUSTRIAL POWER SUPPLY SCHEMATIC', [480, 94], 9);
  draw.bold(`REVISION: ${revision}`, [480, 78], 8.5, revisionColor);
  draw.text(`SCALE: 1:1   |   UNITS: MM   |   SHEET: ${sheet} / 2`, [480, 46], 8);
}

function drawRails(draw: Draughtsman): void {
  draw.line([80, SUPPLY_Y], [650, SUPPLY_Y], 2);
  draw.bold('+24V_IN', [36, 417], 9, RED);
  draw.line([80, GROUND_Y], [650, GROUND_Y], 2);
  draw.bold('GND rail (0V COMMON RETURN)', [250, 204], 9);
  for (const x of [280, 380, 500]) {
    draw.line([x, GROUND_Y], [x, 192]);
    // Three bars, 6 points apart and ever shorter, make the ground symbol: 28 wide at y 192, 18 at
    // 186 and 8 at 180.
    for (const [bar, reach] of [14, 9, 4].entries()) draw.line([x - reach, 192 - 6 * bar], [x + reach, 192 - 6 * bar]);
  }
}

function drawFuse(draw: Draughtsman, label: string, color: Color): void {
  // The white box covers the supply rail, so the rails must be drawn first. The thin line then
  // carries the rail through the fuse.
  draw.box([130, 410], 44, 20, WHITE);
  draw.line([130, SUPPLY_Y], [174, SUPPLY_Y], 1);
  draw.text('F1', [145, 396], 8);
  draw.bold(label, [126, 436], 10, color);
}

function drawTestPoint(draw: Draughtsman, label: string): void {
  draw.line([215, SUPPLY_Y], [215, 452], 1.2, PROBE_ORANGE);
  const ring = { borderColor: PROBE_ORANGE, borderWidth: LINE_WIDTH };
  draw.page.drawCircle({ x: 215, y: SUPPLY_Y, size: 4, color: rgb(1, 0.9, 0.1), ...ring });
  draw.bold(label, [186, 457], 8.5, rgb(0.75, 0.35, 0));
}

/**
 * The body spans y 320 to 370, and the two leads join it to the rails. Only x differs between the
 * revisions: 280 in Rev A, 330 in Rev B.
 */
function drawResistor(draw: Draughtsman, x: number): void {
  draw.line([x, SUPPLY_Y], [x, 370]);
  draw.box([x - 10, 320], 20, 50, WHITE);
  draw.line([x, 320], [x, GROUND_Y]);
  draw.bold('R1 10k Ohm', [x + 14, 348], 8.5);
}

function drawCapacitor(draw: Draughtsman, x: number, color: Color): void {
  draw.line([x, SUPPLY_Y], [x, 335], LINE_WIDTH, color);
  // The plates are 10 points apart, and the leads stop at them, so the gap stays open.
  for (const y of [335, 325]) draw.line([x - 15, y], [x + 15, y], 2.5, color);
  draw.line([x, 325], [x, GROUND_Y], LINE_WIDTH, color);
}

function drawPowerSheet(draw: Draughtsman, isRevB: boolean): void {
  // Only the fuse label, the test point label and the resistor's x are read from the spec. The
  // capacitors' places and values are written out below and repeat the spec's 380 and 445, so a
  // change to one belongs in both.
  const spec = getSchematicSpec(isRevB);
  if (isRevB) drawFrame(draw, 1, 'REV B (MODIFIED - 16A & FILTER CAP)', rgb(0.8, 0.1, 0.1));
  else drawFrame(draw, 1, 'REV A (BASE RELEASE)', rgb(0.1, 0.5, 0.2));
  draw.bold('SHEET 1 OF 2: POWER CIRCUIT & DC REGULATOR', [470, 565], 9);
  drawRails(draw);
  drawFuse(draw, spec.fuseLabel, isRevB ? RED : DARK);
  drawTestPoint(draw, spec.testPointLabel);
  drawResistor(draw, spec.resistor.x);
  drawCapacitor(draw, 380, DARK);
  draw.bold('C1 100µF', [400, 330], 8.5);
  if (isRevB) {
    drawCapacitor(draw, 445, ADDED_GREEN);
    draw.bold('C2 10µF', [464, 336], 8.5, ADDED_GREEN);
    draw.text('FILTER CAP', [464, 324], 7.5, ADDED_GREEN);
  }
  // Its fill hides the stretch of supply rail behind it, so it has to come after drawRails.
  draw.box([535, 350], 92, 90, rgb(0.98, 0.98, 0.98));
  draw.bold('U1: DC-DC REG', [544, 402], 8.5);
  draw.text('VOUT: +5.0V', [548, 382], 8);
}

function drawTelemetrySheet(draw: Draughtsman, isRevB: boolean): void {
  drawFrame(draw, 2, `REV ${isRevB ? 'B' : 'A'} - SHEET 2 OF 2`, rgb(0.2, 0.3, 0.4));
  draw.bold('SHEET 2 OF 2: DIGITAL TELEMETRY & PROTECTION LOGIC', [440, 565], 9);
  draw.box([180, 210], 360, 250, rgb(0.98, 0.99, 1));
  draw.bold('U2: SUPERVISORY CONTROLLER & FAULT MONITOR', [220, 430], 10);
  // The inputs end at x 180, the left edge of the controller's box, and the Rev B output starts at
  // its right edge, 180 + 360 = 540.
  for (const [name, y] of Object.entries({ PGOOD_SENSE: 360, OVP_TRIP_IN: 300 })) {
    draw.line([100, y], [180, y]);
    draw.bold(name, [95, y + 6], 8);
  }
  if (isRevB) {
    draw.line([540, 330], [640, 330], LINE_WIDTH, ADDED_GREEN);
    draw.bold('TELEM_IRQ_OUT (REV B)', [548, 338], 8, ADDED_GREEN);
  }
}

export async function drawSampleSchematic(isRevB: boolean): Promise<Uint8Array> {
  const document = await PDFDocument.create();
  // Fonts are embedded once for each document, and both sheets share them.
  const fonts = {
    regular: await document.embedFont(StandardFonts.Helvetica),
    bold: await document.embedFont(StandardFonts.HelveticaBold),
  };
  // Each turn appends a page, so the order of this list is the page order.
  for (const drawSheet of [drawPowerSheet, drawTelemetrySheet]) {
    drawSheet(new Draughtsman(document.addPage(PAGE_SIZE), fonts), isRevB);
  }
  return savePdf(document);
}
