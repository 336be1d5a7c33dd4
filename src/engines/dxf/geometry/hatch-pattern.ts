import { type Point, toRadians } from '#core/geometry';
import type { GroupPair, HatchEntity, Vertex } from '../model/entities';
import { fromMillimetres, type UnitKey } from '../model/units';
import { hatchRings } from './hatch-loops';

/** The usual lines of a section: at 45 degrees, an eighth of an inch apart. */
export const SECTION_PATTERN = 'ANSI31';
const SECTION_SPACING_MM = 3.175;

/** More than these only blacken the area, and would hold up the drawing. */
const MOST_LINES = 4000;

/** Parallel lines; `step` leads from one to the next. Angles are in degrees. */
interface LineFamily {
  angle: number;
  base: Point;
  step: Point;
  hasDashes: boolean;
}

export function sectionPattern(unitName: UnitKey): GroupPair[] {
  const step = String(fromMillimetres(SECTION_SPACING_MM, unitName) * Math.SQRT1_2);
  const plain: GroupPair[] = [
    [75, '0'],
    [76, '1'],
    [52, '0'],
    [41, '1'],
    [77, '0'],
    [78, '1'],
  ];
  return [...plain, [53, '45'], [43, '0'], [44, '0'], [45, `-${step}`], [46, step], [79, '0']];
}

function familiesOf(groups: readonly GroupPair[]): LineFamily[] {
  const families: LineFamily[] = [];
  for (const [code, text] of groups) {
    const value = Number(text);
    if (code === 53) families.push({ angle: value, base: { x: 0, y: 0 }, step: { x: 0, y: 0 }, hasDashes: false });
    const family = families.at(-1);
    if (!family) continue;
    if (code === 43) family.base.x = value;
    else if (code === 44) family.base.y = value;
    else if (code === 45) family.step.x = value;
    else if (code === 46) family.step.y = value;
    else if (code === 79) family.hasDashes = value > 0;
  }
  return families;
}

/** The stretches of a family's lines inside the rings, islands left out; nothing when there are too many. */
function linesWithin(rings: readonly Vertex[][], { angle, base, step }: LineFamily): Vertex[][] | undefined {
  const [cos, sin] = [Math.cos(toRadians(angle)), Math.sin(toRadians(angle))];
  const gap = Math.abs(step.y * cos - step.x * sin);
  if (!(gap > 0)) return undefined;
  const along = ([x, y]: Vertex): number => (x - base.x) * cos + (y - base.y) * sin;
  /** How many lines up. */
  const across = ([x, y]: Vertex): number => ((y - base.y) * cos - (x - base.x) * sin) / gap;
  const crossings = new Map<number, number[]>();
  for (const ring of rings) {
    for (const [i, end] of ring.entries()) {
      const start = ring.at(i - 1) ?? end;
      const [from, to] = [across(start), across(end)];
      const last = Math.ceil(Math.max(from, to));
      if (last - Math.min(from, to) > MOST_LINES) return undefined;
      for (let line = Math.ceil(Math.min(from, to)); line < last; line++) {
        const place = along(start) + ((along(end) - along(start)) * (line - from)) / (to - from);
        const places = crossings.get(line);
        if (places) places.push(place);
        else crossings.set(line, [place]);
      }
    }
    if (crossings.size > MOST_LINES) return undefined;
  }
  const pointAt = (line: number, place: number): Vertex => [
    base.x + place * cos - line * gap * sin,
    base.y + place * sin + line * gap * cos,
  ];
  return [...crossings].flatMap(([line, places]) => {
    places.sort((a, b) => a - b);
    return places.flatMap((place, i) => (i % 2 === 1 ? [[pointAt(line, places[i - 1]), pointAt(line, place)]] : []));
  });
}

/** The lines of a hatch's pattern. Patterns with dashes have none here, and show as their boundary. */
export function patternLines(hatch: HatchEntity): Vertex[][] {
  const families = familiesOf(hatch.patternGroups ?? []);
  if (hatch.solid || families.some(({ hasDashes }) => hasDashes)) return [];
  // The pattern is in the hatch's own coordinates.
  const side = hatch.boundary?.mirrored ? -1 : 1;
  const rings = hatchRings(hatch).map((ring) => ring.map(([x, y]): Vertex => [side * x, y]));
  const drawn = families.map((family) => linesWithin(rings, family));
  return drawn.includes(undefined)
    ? []
    : drawn.flatMap((lines = []) => lines.map((line) => line.map(([x, y]): Vertex => [side * x, y])));
}
