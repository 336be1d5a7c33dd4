import { expect, test } from 'vitest';
import type { Context2D } from '#core/context-2d';
import { boxCorners } from '#core/geometry';
import { drawLeaderCallout } from './leader';
import { drawRevisionCloud } from './revision-cloud';
import { drawEngineeringStamp } from './stamp';

/** The arguments of every call of one method of the context. */
function callsOf(method: keyof Context2D, draw: (context: Context2D) => void): unknown[][] {
  const calls: unknown[][] = [];
  // Whatever name is read yields a function, and only calls of `method` are kept. `measureText`
  // returns no width here, so callouts with text need the richer context further down.
  const get =
    (_: unknown, name: string | symbol) =>
    (...args: unknown[]) =>
      name === method && calls.push(args);
  draw(new Proxy<Context2D>(Object.create(null), { get }));
  return calls;
}

test('a cloud is one closed chain of scallops that bow out of its box, whichever way it is drawn', () => {
  const corners = boxCorners({ minX: 0, minY: 0, maxX: 100, maxY: 50 });
  const draw = (context: Context2D) => drawRevisionCloud(context, corners, '');
  const scallops = callsOf('quadraticCurveTo', draw);
  expect(scallops).toHaveLength(7 + 4 + 7 + 4);
  // Index 1 is the control point's y. Above the top edge it is negative; drawn backwards, the
  // first scallop hangs below the bottom edge, at 50 + 6.3.
  expect(scallops[0][1]).toBeCloseTo(-6.3);
  expect(scallops.at(-1)?.slice(2)).toEqual([0, 0]);
  expect(callsOf('moveTo', draw)).toEqual([[0, 0]]);
  const backwards = callsOf('quadraticCurveTo', (context) => drawRevisionCloud(context, corners.toReversed(), ''));
  expect(backwards[0][1]).toBeCloseTo(56.3);
});

test('a vast cloud draws only the scallops in view', () => {
  // Only the top edge, at y = 10, crosses the view, so about 140 units of an edge 2e12 long get
  // scallops.
  const corners = boxCorners({ minX: -1e12, minY: 10, maxX: 1e12, maxY: 1e12 });
  const visible = { minX: 0, minY: 0, maxX: 140, maxY: 100 };
  const scallops = callsOf('quadraticCurveTo', (context) => drawRevisionCloud(context, corners, '', { visible }));
  expect(scallops.length).toBeGreaterThanOrEqual(10);
  expect(scallops.length).toBeLessThan(15);
});

test('a stamp prints when it was placed, and invents no fingerprint', () => {
  // Months count from zero, so 2 is March, and the time is local, as is the printed one.
  const placedAt = new Date(2026, 2, 4, 23, 59, 2).getTime();
  const draw = (context: Context2D) => drawEngineeringStamp(context, 0, 0, 'REJECTED', 'R'.repeat(30), '', placedAt);
  expect(callsOf('fillText', draw).map(([text]) => text)).toEqual([
    'REJECTED',
    `BY: ${'R'.repeat(22)}`,
    'DATE: 2026-03-04 23:59:02',
    'SHA256: not recorded',
  ]);
});

test('the box of a callout stays on the sheet, and off the differences beside it', () => {
  const sheet = { minX: 0, minY: 0, maxX: 400, maxY: 300 };
  const keepClear = [
    { minX: 300, minY: 200, maxX: 310, maxY: 210 },
    { minX: 0, minY: 30, maxX: 150, maxY: 250 },
  ];
  const boxAt = (x: number, y: number): unknown[] => {
    const boxes: unknown[][] = [];
    // With a width of 100 the box measures 100 + 2 × 6.5 = 113 by 16 + 1.5 × 6.5 = 25.75.
    const methods = { measureText: () => ({ width: 100 }), roundRect: (...box: unknown[]) => boxes.push(box) };
    const get = (_: unknown, name: string | symbol) => Reflect.get(methods, name) ?? (() => undefined);
    const context = new Proxy<Context2D>(Object.create(null), { get });
    drawLeaderCallout(context, { x: 200, y: 150 }, { x, y }, 'Ask the supplier first', { sheet, keepClear });
    return boxes[0].slice(0, 2);
  };
  expect(boxAt(250, 100)).toEqual([250, 87.125]);
  // Pushed back inside the sheet: 400 - 113 = 287 and 300 - 25.75 = 274.25.
  expect(boxAt(390, 298)).toEqual([287, 274.25]);
  expect(boxAt(10, 2)).toEqual([0, 0]);
  expect(boxAt(250, 200)).toEqual([250, 158.8]);
  expect(boxAt(140, 140), 'too far to go').toEqual([27, 127.125]);
});
