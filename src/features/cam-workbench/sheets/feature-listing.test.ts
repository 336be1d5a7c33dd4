/*
 * Checks how listChanges joins feature differences with pixel regions into rows, and how regionsOf
 * measures and words them. The table cases go through rows(), which turns a short page description
 * into the three arguments of listChanges; the later ones call the functions directly. Identity
 * matrices let feature boxes and pixel boxes share one coordinate system. Expected names follow
 * the listing order: rows found in the pixels first, then features listed by themselves.
 */
import { describe, expect, it } from 'vitest';
import { type Box, boxesOverlap, boxToRect, rectToBox } from '#core/geometry';
import { IDENTITY } from '#core/matrix';
import type { DiffRegion } from '#engines/raster';
import { regionsOf } from '../stack/feature-regions';
import type { ChangedFeature } from '../state/state';
import { listChanges } from './feature-listing';

const box = (minX: number, minY: number, maxX: number, maxY: number): Box => ({ minX, minY, maxX, maxY });

/**
 * PAD lies within WIDE but clear of TRACK, which ends at y 104 while the pad starts at 200.
 */
const [PAD, TRACK, WIDE] = [box(200, 200, 240, 240), box(100, 100, 900, 104), box(0, 0, 1000, 1000)];
const SPECK = box(0, 0, 8, 8);

/**
 * Base that the cases spread and alter. As cuts is false, kind 'a' means added copper and 'r'
 * removed copper.
 */
const CHANGED_PAD: ChangedFeature = {
  kind: 'FLASH',
  xIn: 0,
  yIn: 0,
  box: PAD,
  boxIn: PAD,
  cuts: false,
  fingerprint: 1,
};

type Features = Partial<Record<ChangedFeature['kind'], Box>>;

interface Page {
  /** The added features of each layer. */
  layers: Features[];
  /** The regions of the pixels. */
  found: Box[];
  /** Where pixels differ, when not all over those. */
  ink?: Box[];
  ignore?: Box[];
  /** Regions in which only edges of lines lie aside. */
  edges?: Box[];
}

const KINDS = ['DRAW', 'FLASH', 'REGION'] as const;

/** The kind of feature that each row names, and its box. */
function rows({ layers, found, ink = found, ignore = [], edges = [] }: Page) {
  // All layers get the same code and side, so just their place in the list tells them apart.
  const changes = layers.map((features) => {
    const changed = KINDS.flatMap((kind) =>
      features[kind] ? { ...CHANGED_PAD, kind, box: features[kind], boxIn: features[kind] } : [],
    );
    return { code: 'GIN', regions: regionsOf(changed, 'a', 'GIN') };
  });
  const regionAt = (area: Box): DiffRegion => ({
    ...boxToRect(area),
    ...{ dpi: 300, kind: 'a', subBoxes: [], onlyA: 0, onlyB: 99 },
  });
  const regions = [...found.map(regionAt), ...edges.map((area) => ({ ...regionAt(area), isLineEdges: true }))];
  return listChanges(regions, changes, {
    dpi: 300,
    toSheet: { r: IDENTITY, a: IDENTITY },
    ignore: ignore.map(boxToRect),
    // Without ink of its own a page differs wherever a found region lies.
    differsIn: (area) => ink.some((patch) => boxesOverlap(patch, area)),
  }).map((region) => ({ name: region.dxfSummary?.split(' ')[0] ?? 'unnamed', box: rectToBox(region) }));
}

describe('the list of a board page', () => {
  // In the second case the region takes the track as its source. The pad lies in that row's box
  // too, but the ink ends at 9 and the pad starts at 200, so it is listed by itself. In the last
  // case the ignored area holds the whole pad but only part of the track, so the track alone
  // remains.
  it.each<[string, Page, string[]]>([
    ['a pad in the box of a hidden track', { layers: [{ DRAW: WIDE, FLASH: PAD }], found: [PAD] }, ['FLASH', 'DRAW']],
    [
      'a hidden pad in the box of a track',
      { layers: [{ DRAW: WIDE, FLASH: PAD }], found: [WIDE], ink: [box(0, 0, 9, 9)] },
      ['DRAW', 'FLASH'],
    ],
    ['a pad that shows with its track', { layers: [{ DRAW: WIDE, FLASH: PAD }], found: [WIDE] }, ['DRAW']],
    ['the same on two layers', { layers: [{ DRAW: WIDE }, { FLASH: PAD }], found: [WIDE] }, ['DRAW', 'FLASH']],
    ['line edges beside a changed pad', { layers: [{ FLASH: PAD }], found: [PAD], edges: [SPECK] }, ['FLASH']],
    ['line edges where no features were compared', { layers: [], found: [], edges: [SPECK] }, ['unnamed']],
    ['a speck that is no line edge', { layers: [{}], found: [SPECK] }, ['unnamed']],
    ['a small change of a pour', { layers: [{ REGION: WIDE }], found: [PAD] }, ['unnamed', 'REGION']],
    [
      'a track through an ignored area, and a pad in it',
      { layers: [{ DRAW: TRACK, FLASH: PAD }], found: [], ignore: [box(190, 0, 600, 300)] },
      ['DRAW'],
    ],
  ])('accounts for %s', (_, page, names) => {
    expect(rows(page).map(({ name }) => name)).toEqual(names);
  });

  it('makes one row of the pieces that show of a track, and has it hold all of the track', () => {
    // Both pieces find the track as their source, so the second joins the first one's row, and the
    // source's box widens it to 100 to 900.
    const found = [box(200, 100, 300, 104), box(500, 100, 600, 104)];
    expect(rows({ layers: [{ DRAW: TRACK }], found })).toEqual([{ name: 'DRAW', box: TRACK }]);
  });
});

/** All that the pixels show of a small change. */
const edges = [box(200, 200, 204, 240), box(236, 200, 240, 240)].map(boxToRect);

// The list of sides says which features exist, and the next value is the kind expected. A hole
// resized from 0.0394 to 0.0433 inches reads as 39.4 → 43.3 mil; a plain pad has no such wording,
// so its counterpart is counted as 1 more.
it.each([
  ['a hole that is gone from the copper', ['r'], 'r', 'FLASH @ (0.0, 0.0) mil'],
  ['a pad on a track that changed its width', ['a', 'r'], 'c', 'FLASH @ (0.0, 0.0) mil and 1 more'],
  [
    'a hole of another size',
    ['a', 'r'],
    'c',
    'DRILL_HIT @ (0.0, 0.0) mil, Ø39.4 → 43.3',
    { r: { dIn: 0.0394 }, a: { dIn: 0.0433 } },
  ],
  [
    'a hole that moved',
    ['a', 'r'],
    'c',
    'DRILL_HIT @ (0.0, 0.0) mil → (20.0, 0.0) mil',
    { r: { dIn: 0.02 }, a: { dIn: 0.02, xIn: 0.02 } },
  ],
] as const)('tells the side of %s by its features, not by the pixels', (_, kinds, kind, dxfSummary, drilled?) => {
  const feature: ChangedFeature = { ...CHANGED_PAD, kind: drilled ? 'DRILL_HIT' : 'FLASH' };
  const regions = kinds.flatMap((side) => regionsOf([{ ...feature, ...drilled?.[side] }], side, 'GTL'));
  // One strip of pixels per side, in every case, even where features changed on one side only. A
  // kind taken from the pixels would thus be wrong for the first case.
  const found = (['r', 'a'] as const).map(
    (side, at): DiffRegion => ({ ...edges[at], dpi: 300, kind: side, subBoxes: [], onlyA: 9, onlyB: 9 }),
  );
  const sheet = { dpi: 300, toSheet: { r: IDENTITY, a: IDENTITY }, ignore: [], differsIn: () => true };
  // The expected array has one element, so this also proves that both strips end up in one row.
  expect(listChanges(found, [{ code: 'GTL', regions }], sheet)).toMatchObject([{ kind, dxfSummary }]);
});

// With no pixel regions the clearance is listed by itself. Its kind turns from 'r' to 'a', and the
// counts of the two sides swap with it, which leaves onlyA at 0.
it('counts a clearance that is gone as added copper', () => {
  const regions = regionsOf([{ ...CHANGED_PAD, cuts: true }], 'r', 'GIN');
  const sheet = { dpi: 300, toSheet: { r: IDENTITY, a: IDENTITY }, ignore: [], differsIn: () => false };
  expect(listChanges([], [{ code: 'GIN', regions }], sheet)).toMatchObject([{ kind: 'a', onlyA: 0 }]);
});

it('gives a row the place that belongs to its size, and a note in either unit', () => {
  const pad = (minX: number): ChangedFeature => {
    const boxIn = box(minX, 2, minX + 0.1, 2.1);
    return { ...CHANGED_PAD, xIn: minX + 0.05, yIn: 2.05, boxIn };
  };
  // The pads span x from 1 to 1.1 and from 1.3 to 1.4, so the joined region is 0.4 wide around
  // 1.2. The note gives the first pad's own centre instead: 1.05 inches, which is 1050 mil or
  // 26.670 mm.
  const [row] = regionsOf([pad(1), pad(1.3)], 'a', 'GTL');
  expect(row.measured).toEqual({ x: expect.closeTo(1.2), y: 2.05, w: expect.closeTo(0.4), h: expect.closeTo(0.1) });
  expect([row.note, row.metricNote]).toEqual([
    '[GTL] FLASH @ (1050.0, 2050.0) mil',
    '[GTL] FLASH @ (26.670, 52.070) mm',
  ]);
});
