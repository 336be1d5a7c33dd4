import { describe, expect, test } from 'vitest';
import { translation } from '#core/matrix';
import { defect } from '../fixtures/defects';
import { carryOver, type Locator } from './carry-over';
import type { DefectRecord, ListedRecord, Sight } from './record';

const locate: Locator = ({ x, y, w, h, dpi }) => ({
  x: (x * 72) / dpi,
  y: (y * 72) / dpi,
  w: (w * 72) / dpi,
  h: (h * 72) / dpi,
});

type Listed = Partial<DefectRecord & Omit<Sight, 'type' | 'pixels'>>;

/** What tells of the sheet as a whole has no place. */
const OF_SHEET = { x: 0, y: 0, w: 3000, h: 2000, type: 'changed', fingerprint: 'paper', places: [] } as const;

function listed(details: Listed, locator = locate): ListedRecord {
  const { fingerprint, goesByInk, alignment, content, holdsAnywhere, places, ...own } = details;
  const record = defect(own);
  const pixels = { [record.dpi]: record.pixels };
  const placed = { places: places ?? [locator(record)], alignment, content, holdsAnywhere };
  return { ...record, _sight: { type: record.type, fingerprint, goesByInk, pixels, ...placed } };
}

/** Compares again and again, as the checklist does, and answers the last list. */
function after(reviewed: Listed[], ...analyses: Listed[][]): DefectRecord[] {
  let list = reviewed.map((record) => listed(record));
  let unmatched: DefectRecord[] = [];
  for (const analysis of analyses) {
    const fresh = analysis.map((record) => listed(record));
    unmatched = carryOver([...list, ...unmatched], fresh, locate);
    list = fresh;
  }
  return list;
}

const statuses = (records: DefectRecord[]) => records.map(({ status }) => status);

describe('an approval', () => {
  const hole = { fingerprint: '7,9' };
  const onLayer = (fingerprint: string) => ({ fingerprint, goesByInk: true });
  const gathered = (...columns: number[]) => ({ places: columns.map((x) => ({ x, y: 30, w: 6, h: 6 })) });
  const shifted = (points: number, holdsAnywhere = false) => ({ alignment: translation(points, 0), holdsAnywhere });

  test.each<[string, Listed, Listed, string]>([
    ['follows a small shift', {}, { x: 104, y: 98 }, 'Approved'],
    ['follows another resolution', {}, { x: 48, y: 48, w: 32, h: 32, dpi: 150 }, 'Approved'],
    [
      'follows what it knows to any place, size and alignment',
      hole,
      { ...hole, x: 900, w: 9, ...shifted(9) },
      'Approved',
    ],
    ['does not pass to another change in the same place', hole, { fingerprint: '7,8' }, 'Open'],
    ['does not pass to what the pixels show there', hole, {}, 'Open'],
    ['does not pass to what another layer shows there', onLayer('NOTES'), onLayer('CUTS'), 'Open'],
    ['does not follow a layer to another place', onLayer('NOTES'), { ...onLayer('NOTES'), x: 900 }, 'Open'],
    ['follows a fine correction of the alignment', shifted(0), shifted(0.3), 'Approved'],
    ['follows what only one revision has to any alignment', shifted(0, true), shifted(9, true), 'Approved'],
    ['does not cover what another alignment moves', shifted(0), shifted(1.2), 'Open'],
    ['does not cover ink that another alignment lays on it', shifted(0, true), shifted(1.2), 'Open'],
    ['does not pass to another place', {}, { x: 400 }, 'Open'],
    ['does not cover what the difference has grown by', {}, { w: 120 }, 'Open'],
    ['does not pass to a speck inside it', { w: 600, h: 600 }, { x: 300, y: 300, w: 8, h: 8 }, 'Open'],
    ['of many places covers those that are left of them', gathered(10, 30, 50), gathered(11, 50), 'Approved'],
    ['of many places does not cover another one', gathered(10, 50), gathered(10, 30, 50), 'Open'],
    ['does not pass to another kind of change', hole, { ...hole, type: 'removed' }, 'Open'],
  ])('%s', (_, before, now, status) => {
    expect(statuses(after([{ ...before, status: 'Approved' }], [now]))).toEqual([status]);
  });

  test('comes back with the alignment that it was given under', () => {
    const moved = [shifted(1.2)];
    expect(statuses(after([{ ...shifted(0), status: 'Approved' }], moved, moved, [shifted(0)]))).toEqual(['Approved']);
  });

  test.each([{ content: '12.3' }, { content: undefined }, { content: '12.3', note: 'as agreed' }])(
    'waits while the drawing is edited: %o',
    (kept) => {
      let [list, unmatched]: [ListedRecord[], DefectRecord[]] = [[listed({ ...kept, status: 'Approved' })], []];
      const followed = ['12.3', '17.3', '12.3'].map((shown) => {
        const fresh = [listed({ content: shown })];
        unmatched = carryOver([...list, ...unmatched], fresh, locate);
        list = fresh;
        return fresh[0].status;
      });
      expect(followed).toEqual(['Approved', 'Open', 'Approved']);
    },
  );

  test.each([{ status: 'Flagged' }, { note: 'ask' }] as const)('gives way to what was said meanwhile: %o', (said) => {
    const approved = listed({ content: '12.3', status: 'Approved' });
    const edited = listed({ content: '17.3', x: 101 });
    const unmatched = carryOver([approved], [edited], locate);
    Object.assign(edited, said);
    const undone = listed({ content: '12.3' });
    expect(carryOver([edited, ...unmatched], [undone], locate), 'approvals that might return').toEqual([]);
    expect(undone).toMatchObject({ status: 'Open', ...said });
  });

  test('stays with one of several changes in one place, in whatever order they are listed', () => {
    const replies = ['yes', 'no', 'ask'].map((fingerprint) => ({ fingerprint, pixels: 0 }));
    const reviewed = replies.map((reply, index) => ({ ...reply, status: index === 2 ? 'Approved' : 'Open' }) as const);
    expect(statuses(after(reviewed, replies.toReversed(), [replies[1], replies[2], replies[0]]))).toEqual([
      'Open',
      'Approved',
      'Open',
    ]);
  });

  test.each<[string, Partial<DefectRecord>, string]>([
    ['finds what it was given to by the words of the program', { note: 'LINE 3 → 4' }, 'Approved'],
    ['is not given to what reads otherwise', { note: 'LINE 3 → 5' }, 'Open'],
  ])('of a session from before fingerprints %s', (_, { note = '' }, status) => {
    const saved = defect({ status: 'Approved', note: 'LINE 3 → 4', _startNote: 'LINE 3 → 4' });
    const fresh = listed({ ...hole, note, _startNote: note });
    const again = listed({ ...hole, note, _startNote: note });
    carryOver([saved], [fresh], locate);
    carryOver([fresh], [again], locate);
    expect([fresh.status, again.status]).toEqual([status, status]);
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

test('a flag leaves the neighbours alone when an edit has mended its difference', () => {
  const [neighbour, edited] = [{ x: 110, w: 8, h: 8 }, { content: '17.3' }];
  const flagged = listed({ w: 8, h: 8, content: '12.3', status: 'Flagged' });
  const [first, second] = [listed({ ...neighbour, ...edited }), listed({ ...neighbour, ...edited })];
  const unmatched = carryOver([flagged, listed({ ...neighbour, content: '12.3' })], [first], locate);
  expect(first.status).toBe('Open');
  first.status = 'Approved';
  carryOver([first, ...unmatched], [second], locate);
  expect(second.status).toBe('Approved');
});

test('a status and a note come back with a difference that was hidden for a while', () => {
  const [record] = after([{ status: 'Ignored', note: 'date stamp' }], [], [{ x: 700 }], [{}]);
  expect(record).toMatchObject({ status: 'Ignored', note: 'date stamp' });
});

test('under another alignment a reviewed difference leaves its note to no other, and has all back with its own', () => {
  const aligned = (points: number) => ({ alignment: translation(points, 0) });
  const frame = { ...aligned(9), x: 0, y: 0, w: 900, h: 900, type: 'changed' } as const;
  for (const status of ['Open', 'Approved', 'Flagged'] as const) {
    const reviewed = [{ ...aligned(0), status, note: 'ask' }];
    expect(after(reviewed, [frame])).toMatchObject([{ status: 'Open', note: '' }]);
    expect(after(reviewed, [frame], [aligned(0)])).toMatchObject([{ status, note: 'ask' }]);
  }
});

test('a review that followed a difference to one alignment is there again after a look at the next', () => {
  const aligned = (points: number, w: number) => [
    { alignment: translation(points, 0), type: 'changed' as const, w, pixels: w },
  ];
  const [reviewed, widened, shifted] = [aligned(0, 40), aligned(0.3, 120), aligned(3, 124)];
  for (const status of ['Open', 'Flagged'] as const) {
    const noted = [{ ...reviewed[0], status, note: 'ask' }];
    expect(after(noted, widened, shifted, widened)).toMatchObject([{ status, note: 'ask' }]);
  }
});

test('a note stays with its difference when that changes its kind on sheets that lie on each other with a shift', () => {
  const alignment = translation(48, 0);
  const onSheets: Locator = (record) => {
    const place = locate(record);
    return record.type === 'added' ? { ...place, x: place.x + 48 } : place;
  };
  const [added, changed, neighbour] = [
    listed({ alignment, note: 'ask' }, onSheets),
    listed({ alignment, type: 'changed', h: 90 }, onSheets),
    listed({ alignment, type: 'removed', x: 300 }, onSheets),
  ];
  const again = listed({ alignment }, onSheets);
  carryOver([added], [neighbour, changed], onSheets);
  expect([neighbour.note, changed.note]).toEqual(['', 'ask']);
  carryOver([neighbour, changed], [again], onSheets);
  expect(again.note).toBe('ask');
});

test('what is said of the whole sheet passes to nothing on it, and comes back with its cause', () => {
  const reviewed = [{ ...OF_SHEET, status: 'Flagged', note: 'wrong paper' } as const, {}];
  expect(after(reviewed, [{}])).toMatchObject([{ status: 'Open', note: '' }]);
  expect(after(reviewed, [{}], [OF_SHEET, {}])).toMatchObject([
    { status: 'Flagged', note: 'wrong paper' },
    { note: '' },
  ]);
});

test('a flag outranks an approval when their differences merge, and each gets its own back', () => {
  const reviewed: Listed[] = [{ status: 'Approved' }, { x: 200, status: 'Flagged', note: 'too close' }];
  const merged = [{ w: 160 }];
  expect(after(reviewed, merged)).toMatchObject([{ status: 'Flagged', note: 'too close' }]);
  expect(statuses(after(reviewed, merged, [{}, { x: 200 }]))).toEqual(['Approved', 'Flagged']);
});

describe('a difference inside an approved box', () => {
  const ring = { w: 600, h: 600, pixels: 5000 };
  const inner = { x: 300, y: 300, pixels: 400 };
  const merged = [{ ...ring, pixels: 5400 }];

  test.each(['Open', 'Flagged'] as const)('stays %s when the two merge, until they part again', (status) => {
    const reviewed: Listed[] = [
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

  test.each<[string, Listed[][], string]>([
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
    const reviewed: Listed[] = [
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
  const entity = (type: string) => ({ fingerprint: type, note: type, _startNote: type });
  const reviewed: Listed[] = [{ ...entity('LINE'), status: 'Flagged', note: 'reject' }, entity('ARC')];
  expect(after(reviewed, [entity('ARC'), entity('LINE')])).toMatchObject([
    { status: 'Open', note: 'ARC' },
    { status: 'Flagged', note: 'LINE | reject' },
  ]);
});
