/*
 * Draws one Gerber layer through the PDF page and through the canvas renderer, and samples the
 * same board points in both pictures. Each point is chosen so that a wrong outline, such as a
 * filled hole or a rounded corner, would change its answer. The layer is then compared with a
 * revision that has one more pad.
 */
import { expect, test } from '#tests/driver';
import { gerberText } from '../fixtures/boards';

/** On the default board area of 2.5 by 2 inches, whose origin lies at (95, 36) with 364 points to the inch. */
const LAYER =
  gerberText(`%AMT*7,0,0,0.3,0.2,0.05,45*%%ADD10C,0.02*%%ADD11R,0.3X0.1*%%ADD12C,0.3X0.15*%%ADD13T*%%ADD14C,0*%
  D10*X0.8Y0.3D02*X1.2D01*D12*X1.0D03*D13*X1.5D03*D14*X2.0D03*
  %LR90*%D11*X0.3D03*%LR0*%X0.5Y0.8D02*X1.0D01*
  D10*X2.0Y1.5D02*G03X2.0Y1.5005I-0.3D01*G01*
  G36*X0.2Y1.2D02*X0.8D01*Y1.8*X0.2*G37*%LPC*%D11*X0.5Y1.5D03*`);
/**
 * A slot 0.2 wide from x = 1.6 to 1.9, so its round end reaches x = 2.0 at y = 0.8.
 */
const HOLES = 'M48\nINCH\nT1C0.2\n%\nT1\nX1.6Y0.8G85X1.9';

/**
 * In board inches. The short arc has its centre at (1.7, 1.5) and radius 0.3, so x = 1.4 would be
 * painted if it were taken for a full circle.
 */
const PROBES: [what: string, x: number, y: number, isPainted: boolean][] = [
  ['the length of a turned pad', 0.3, 0.43, true],
  ['beside a turned pad', 0.43, 0.3, false],
  ['the ring of a holed pad', 1, 0.41, true],
  ['the hole of a pad', 1, 0.35, false],
  ['a track seen through that hole', 1, 0.3, true],
  ['the ring of a thermal', 1.625, 0.3, true],
  ['a gap of a thermal', 1.588, 0.388, false],
  ['a pad of no size', 2, 0.3, false],
  ['the corner of a rectangular stroke', 1.14, 0.84, true],
  ['the far side of a short arc', 1.4, 1.5, false],
  ['a pour', 0.5, 1.7, true],
  ['a clear pad in the pour', 0.5, 1.5, false],
];

test('a PDF page and a canvas show the true outline of every feature', async ({ app }) => {
  const seen = await app.page.evaluate(
    async ({ text, holes, probes }) => {
      const { GerberParser, ExcellonParser, PCBRenderer, CAMCompare, layersToVectorPDFBytes } = window.CAMEngine;
      const entry = { parsedGbr: new GerberParser(text).parse(), parsedDrl: new ExcellonParser(holes).parse() };
      const canvas = Object.assign(document.createElement('canvas'), { width: 1100, height: 800 });
      const canvasContext = canvas.getContext('2d');
      if (!canvasContext) throw new Error('No canvas');
      // Canvas y runs down, so the board's origin is at 800 - 36 = 764. A red level above 40
      // counts as painted.
      const isPainted = (x: number, y: number): boolean =>
        canvasContext.getImageData(95 + 364 * x, 764 - 364 * y, 1, 1).data[0] > 40;
      // Answers rows in the form of `PROBES`, so the expected table can be compared directly.
      const probe = () => probes.map(([what, x, y]) => [what, x, y, isPainted(x, y)]);

      await window.compareLoadBytes('A', await layersToVectorPDFBytes([{ entry }]), 'layer.pdf');
      await window.comparisonSettled();
      const page = await window.CMP.A?.getPage(1);
      await page?.render({ canvasContext, viewport: page.getViewport({ scale: 1 }) }).promise;
      // Sampled now, because the canvas renderer draws over the same canvas next. The point (1.99,
      // 0.89) is about 0.127 from the slot's end centre, beyond the radius of 0.1, but a square
      // end would cover it.
      const [onPage, slotEnd] = [probe(), [isPainted(1.98, 0.8), isPainted(1.99, 0.89)]];

      // The same area and margin as the PDF page, so one set of pixel positions serves both
      // pictures.
      const sharedBoundsInches = { minX: 0, minY: 0, maxX: 2.5, maxY: 2 };
      new PCBRenderer(canvas).render(entry.parsedGbr, null, { sharedBoundsInches, padding: 36 });
      // The layer ends in clear polarity, so it is set back to dark before the extra pad is
      // flashed.
      const revised = new GerberParser(`${text}%LPD*%X1.5Y1.2D03*`).parse();
      const { regions, stats } = new CAMCompare().compare(entry.parsedGbr, revised);
      return {
        onPage,
        slotEnd,
        onCanvas: probe(),
        kinds: regions.map(({ kind }) => kind),
        missing: stats.missingCopperPx,
      };
    },
    { text: LAYER, holes: HOLES, probes: PROBES },
  );
  expect(seen).toEqual({ onPage: PROBES, slotEnd: [true, false], onCanvas: PROBES, kinds: ['a'], missing: 0 });
});
