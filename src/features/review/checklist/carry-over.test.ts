import { describe, expect, test } from 'vitest';
import { scaling, translation } from '#core/matrix';
import { defect } from '../fixtures/defects';
import { carryOver, type Locator } from './carry-over';
import type { DefectRecord } from './record';

const locate: Locator = ({ x, y, w, h, dpi }) => ({
  x: (x * 72) / dpi,
  y: (y * 72) / dpi,
  w: (w * 72) / dpi,
  h: (h * 72) / dpi,
});

/** Compares again and again, as the checklist does, and answers the last list. */
function after(reviewed: Partial<DefectRecord>[], ...analyses: Partial<DefectRecord>[][]): DefectRecord[] {
  let listed = reviewed.map(defect);
  let unmatched: DefectRecord[] = [];
  for (const analysis of analyses) {
    const fresh = analysis.map(defect);
    unmatched = carryOver([...listed, ...unmatched], fresh, locate);
    listed = fresh;
  }
  return listed;
}

const statuses = (records: DefectRecord[]) => records.map(({ status }) => status);

describe('an approval', () => {
  const hole = { dxfLayer: 'HOLES', dxfSummary: 'CIRCLE 3.0 → 3.2' };
  const known = { ...hole, _fingerprint: '7,9', _edits: 0 };
  const shifted = (points: number, holdsAnywhere = false) => ({
    _place: locate(defect()),
    _underlay: { alignment: translation(points, 0), holdsAnywhere },
  });

  const gathered = (...columns: number[]) => ({ _places: columns.map((x) => ({ x, y: 30, w: 6, h: 6 })) });

  test.each<[string, Partial<DefectRecord>, Partial<DefectRecord>, string]>([
    ['follows a small shift', {}, { x: 104, y: 98 }, 'Approved'],
    ['follows another resolution', {}, { x: 48, y: 48, w: 32, h: 32, dpi: 150 }, 'Approved'],
    ['follows its very entity, whatever else is edited', known, { ...known, x: 900, _edits: 1 }, 'Approved'],
    ['does not follow a description to another place', hole, { ...hole, x: 900 }, 'Open'],
    ['does not pass to an entity that only looks the same', known, { ...known, _fingerprint: '7,8' }, 'Open'],
    ['follows a fine correction of the alignment', shifted(0), shifted(0.3), 'Approved'],
    ['follows what only one revision has to any alignment', shifted(0, true), shifted(9, true), 'Approved'],
    ['does not cover what another alignment moves', shifted(0), shifted(1.2), 'Open'],
    ['does not cover ink that another alignment lays on it', shifted(0, true), shifted(1.2), 'Open'],
    ['does not trust mere pixels across an edit', { _edits: 0 }, { _edits: 1 }, 'Open'],
    ['does not pass to another place', {}, { x: 400 }, 'Open'],
    ['does not cover what the difference has grown by', {}, { w: 120 }, 'Open'],
    ['does not pass to a speck inside it', { w: 600, h: 600 }, { x: 300, y: 300, w: 8, h: 8 }, 'Open'],
    ['of many places covers those that are left of them', gathered(10, 30, 50), gathered(11, 50), 'Approved'],
    ['of many places does not cover another one', gathered(10, 50), gathered(10, 30, 50), 'Open'],
    ['does not pass to many places inside its box', {}, gathered(30), 'Open'],
    ['does not pass to another kind of change', {}, { type: 'removed' }, 'Open'],
    ['does not pass to another layer', hole, { ...hole, dxfLayer: 'CUTS' }, 'Open'],
    ['does not survive a further edit', hole, { ...hole, dxfSummary: 'CIRCLE 3.0 → 3.5' }, 'Open'],
  ])('%s', (_, before, now, status) => {
    expect(statuses(after([{ ...before, status: 'Approved' }], [now]))).toEqual([status]);
  });

  test('comes back with the alignment that it was given under', () => {
    const moved = [shifted(1.2)];
    expect(statuses(after([{ ...shifted(0), status: 'Approved' }], moved, moved, [shifted(0)]))).toEqual(['Approved']);
  });

  test('that its entity has outgrown does not come back with the next comparison', () => {
    const grown = [{ ...known, pixels: 900 }];
    expect(statuses(after([{ status: 'Approved', note: 'as agreed' }], grown, grown))).toEqual(['Open']);
  });

  test.each<[string, Partial<DefectRecord>, string]>([
    ['follows a drawing onto a closer fit', { x: 420, y: 420, w: 200, h: 200, pixels: 8000 }, 'Approved'],
    ['does not stay behind on the page', {}, 'Open'],
  ])('%s', (_, now, status) => {
    const [before, fresh] = [defect({ status: 'Approved' }), defect(now)];
    carryOver([], [before], locate, scaling(1));
    carryOver([before], [fresh], locate, scaling(4));
    expect(fresh.status).toBe(status);
  });

  test('does not creep along with a difference that grows step by step', () => {
    const steps = [70, 80, 90, 100].map((w) => [{ w }]);
    expect(statuses(after([{ status: 'Approved' }], ...steps))).toEqual(['Open']);
  });

  test('is not inherited by a close neighbour when its own difference goes', () => {
    const [first, second] = [
      { w: 8, h: 8 },
      { x: 110, w: 8, h: 8 },
    ];
    expect(statuses(after([{ ...first, status: 'Approved' }, second], [second]))).toEqual(['Open']);
  });
});

test('a status and a note come back with a difference that was hidden for a while', () => {
  const [record] = after([{ status: 'Ignored', note: 'date stamp' }], [], [{ x: 700 }], [{}]);
  expect(record).toMatchObject({ status: 'Ignored', note: 'date stamp' });
});

test('under another alignment a reviewed difference leaves its note to no other, and has all back with its own', () => {
  const aligned = (points: number) => ({ _underlay: { alignment: translation(points, 0), holdsAnywhere: false } });
  const frame = { ...aligned(9), x: 0, y: 0, w: 900, h: 900, type: 'changed' } as const;
  for (const status of ['Open', 'Approved', 'Flagged'] as const) {
    const reviewed = [{ ...aligned(0), status, note: 'ask' }];
    expect(after(reviewed, [frame])).toMatchObject([{ status: 'Open', note: '' }]);
    expect(after(reviewed, [frame], [aligned(0)])).toMatchObject([{ status, note: 'ask' }]);
  }
});

test('a review that followed a difference to one alignment is there again after a look at the next', () => {
  const aligned = (points: number, w: number) => [
    { _underlay: { alignment: translation(points, 0), holdsAnywhere: false }, type: 'changed' as const, w, pixels: w },
  ];
  const [reviewed, widened, shifted] = [aligned(0, 40), aligned(0.3, 120), aligned(3, 124)];
  for (const status of ['Open', 'Flagged'] as const) {
    const noted = [{ ...reviewed[0], status, note: 'ask' }];
    expect(after(noted, widened, shifted, widened)).toMatchObject([{ status, note: 'ask' }]);
  }
});

test('a note stays with its difference when that changes its kind on sheets that lie on each other with a shift', () => {
  const _underlay = { alignment: translation(48, 0), holdsAnywhere: false };
  const onSheets: Locator = (record) => {
    const place = locate(record);
    return record.type === 'added' ? { ...place, x: place.x + 48 } : place;
  };
  const [added, changed, neighbour] = [
    defect({ _underlay, note: 'ask' }),
    defect({ _underlay, type: 'changed', h: 90 }),
    defect({ _underlay, type: 'removed', x: 300 }),
  ];
  const again = defect({ _underlay });
  carryOver([], [added], onSheets);
  carryOver([added], [neighbour, changed], onSheets);
  expect([neighbour.note, changed.note]).toEqual(['', 'ask']);
  carryOver([neighbour, changed], [again], onSheets);
  expect(again.note).toBe('ask');
});

test('what is said of the whole sheet passes to nothing on it, and comes back with its cause', () => {
  const resized = { x: 0, y: 0, w: 3000, h: 2000, type: 'changed', _isWholeSheet: true } as const;
  const reviewed = [{ ...resized, status: 'Flagged', note: 'wrong paper' } as const, {}];
  expect(after(reviewed, [{}])).toMatchObject([{ status: 'Open', note: '' }]);
  expect(after(reviewed, [{}], [resized, {}])).toMatchObject([
    { status: 'Flagged', note: 'wrong paper' },
    { note: '' },
  ]);
});

test('a flag outranks an approval when their differences merge, and each gets its own back', () => {
  const reviewed: Partial<DefectRecord>[] = [{ status: 'Approved' }, { x: 200, status: 'Flagged', note: 'too close' }];
  const merged = [{ w: 160 }];
  expect(after(reviewed, merged)).toMatchObject([{ status: 'Flagged', note: 'too close' }]);
  expect(statuses(after(reviewed, merged, [{}, { x: 200 }]))).toEqual(['Approved', 'Flagged']);
});

describe('a difference inside an approved box', () => {
  const ring = { w: 600, h: 600, pixels: 5000 };
  const inner = { x: 300, y: 300, pixels: 400 };
  const merged = [{ ...ring, pixels: 5400 }];

  test.each(['Open', 'Flagged'] as const)('stays %s when the two merge, until they part again', (status) => {
    const reviewed: Partial<DefectRecord>[] = [
      { ...ring, status: 'Approved' },
      { ...inner, status },
    ];
    expect(statuses(after(reviewed, merged))).toEqual([status]);
    expect(statuses(after(reviewed, merged, merged))).toEqual([status]);
    expect(statuses(after(reviewed, merged, [ring, inner]))).toEqual(['Approved', status]);
  });

  const coarse = { x: 50, y: 50, w: 300, h: 300, dpi: 150, pixels: 2400 };
  const inked = (...counts: number[]) => counts.map((pixels) => [{ ...ring, pixels }]);

  const changed = (...counts: number[]) => counts.map((pixels) => [{ ...ring, pixels, type: 'changed' as const }]);

  test.each<[string, Partial<DefectRecord>[][], string]>([
    ['reopens it', [merged, merged], 'Open'],
    ['reopens it when it comes in small steps', inked(5150, 5300, 5450), 'Open'],
    ['reopens it after a change of resolution', [[coarse], [{ ...coarse, pixels: 2600 }]], 'Open'],
    ['is not approved by a change of resolution', [merged, [{ ...coarse, pixels: 2600 }]], 'Open'],
    ['gives the approval back when it goes', [merged, merged, [ring]], 'Approved'],
    ['gives the approval back when all around it shows again', [[inner], [inner], [ring]], 'Approved'],
    ['does not pass the approval on to another kind of change', changed(5400, 5000), 'Open'],
    ['is not suspected in smoothed edges', inked(4000, 5100), 'Approved'],
    ['is not suspected in hairlines at another resolution', [[coarse], [ring]], 'Approved'],
  ])('that was never listed %s', (_, analyses, status) => {
    for (const note of ['', 'as agreed']) {
      expect(after([{ ...ring, status: 'Approved', note }], ...analyses)).toMatchObject([{ status, note }]);
    }
  });

  test('stays open when it merges with too little ink to tell', () => {
    const grown = [{ ...ring, pixels: 5100 }];
    const reviewed: Partial<DefectRecord>[] = [
      { ...ring, status: 'Approved', note: 'as agreed' },
      { ...inner, pixels: 100 },
    ];
    expect(statuses(after(reviewed, grown, grown))).toEqual(['Open']);
  });

  test('gives an approval back when the pieces that it fell into are whole again', () => {
    const pieces = [{ ...ring, pixels: 4600 }, inner];
    expect(statuses(after([{ ...ring, status: 'Approved' }], pieces, [ring]))).toEqual(['Approved']);
  });

  test('leaves the approval alone when it is only ignored', () => {
    expect(statuses(after([{ ...ring, status: 'Approved' }, inner], [ring]))).toEqual(['Approved']);
  });
});

test("two entities with one box keep their own reviews, and the reviewer's note beats the generated one", () => {
  const entity = (dxfSummary: string) => ({ dxfSummary, note: dxfSummary, _startNote: dxfSummary });
  const reviewed: Partial<DefectRecord>[] = [{ ...entity('LINE'), status: 'Flagged', note: 'reject' }, entity('ARC')];
  expect(after(reviewed, [entity('ARC'), entity('LINE')])).toMatchObject([
    { status: 'Open', note: 'ARC' },
    { status: 'Flagged', note: 'reject' },
  ]);
});
