import { lerp, type Point, squareAround, TAU } from '#core/geometry';
import { pointOnCircle } from '../geometry/arc';
import { gapToShape } from '../geometry/distance';
import { ORIGIN, type Shape } from '../geometry/shape';
import { type Copper, endsOf, gapToPad, isEndOn, type Pad, type Pour, type Trace } from './copper';
import { Groups } from './groups';
import { isFillStroke, OFF_EDGE_MILS, probesAlong } from './strokes';

type Piece = Trace | Pad | Pour;

const RIM_POINTS = 32;

const touches = ({ path, width }: Trace, pad: Pad): boolean =>
  path.some((to, index) => index > 0 && gapToPad(pad, path[index - 1], to).length <= width / 2);

/**
 * Which pieces of a layer are joined, as far as the artwork tells: a trace with what it ends on, a pour with the pads that it
 * touches, and the strokes of a fill with all that they touch. A track that runs over a pad is not joined to it, for that is
 * what a short looks like.
 */
export class Conductors {
  private readonly groups = new Groups<Piece>();
  private readonly rims = new Map<Shape, Point[]>();
  private readonly withPads: ReadonlySet<Piece>;
  private readonly withTracks: ReadonlySet<Piece>;

  constructor(private readonly copper: Copper) {
    for (const pad of copper.pads) this.joinPad(pad);
    for (const trace of copper.traces) this.joinTrace(trace);
    this.withTracks = this.rootsOf([...copper.traces, ...copper.pours]);
    this.joinPassedPads();
    this.withPads = this.rootsOf(copper.pads);
  }

  areJoined(a: Piece, b: Piece): boolean {
    return this.groups.rootOf(a) === this.groups.rootOf(b);
  }

  /** Lettering and frames do not. */
  hasPads(trace: Trace): boolean {
    return this.withPads.has(this.groups.rootOf(trace));
  }

  hasTracks(pad: Pad): boolean {
    return this.withTracks.has(this.groups.rootOf(pad));
  }

  private rootsOf(pieces: readonly Piece[]): Set<Piece> {
    return new Set(pieces.map((piece) => this.groups.rootOf(piece)));
  }

  private joinPad(pad: Pad): void {
    const { copper, groups } = this;
    groups.join(pad, copper.padsAt(pad));
    if (copper.poursIn(pad.box).length === 0) return;
    for (const point of [pad, ...this.rimOf(pad)]) groups.join(pad, copper.poursAt(point));
  }

  private joinTrace(trace: Trace): void {
    const { copper, groups } = this;
    for (const end of endsOf(trace)) {
      const pads = copper.padsIn(squareAround(end.x, end.y, trace.width / 2)).filter((pad) => isEndOn(end, trace, pad));
      groups.join(trace, [...pads, ...copper.poursAt(end)]);
      // What else runs over that pad may be the short.
      if (pads.length === 0) groups.join(trace, copper.tracesAt(end));
    }
    if (!isFillStroke(trace, copper)) return;
    groups.join(
      trace,
      copper.padsIn(trace.box).filter((pad) => touches(trace, pad)),
    );
    for (const { beside } of probesAlong(trace)) {
      for (const side of [-1, 1]) groups.join(trace, copper.tracesAt(beside((side * trace.width) / 2)));
    }
  }

  /** A via or a test point in the middle of a track, which does not end there. Two tracks that meet on it are a short. */
  private joinPassedPads(): void {
    for (const pad of this.copper.pads) {
      if (this.hasTracks(pad)) continue;
      const passing = this.copper.tracesAt(pad);
      if (this.rootsOf(passing).size === 1) this.groups.join(pad, passing);
    }
  }

  /** Places all round a pad, just off its edge. */
  private rimOf({ shape, x, y }: Pad): Point[] {
    let rim = this.rims.get(shape);
    if (!rim) {
      const { minX, minY, maxX, maxY } = shape.box;
      const reach = 1 + Math.hypot(Math.max(-minX, maxX), Math.max(-minY, maxY));
      rim = Array.from({ length: RIM_POINTS }, (_, index) => {
        const outside = pointOnCircle(ORIGIN, reach, (index * TAU) / RIM_POINTS);
        const { onOther, length } = gapToShape(shape, outside, outside);
        return lerp(onOther, outside, OFF_EDGE_MILS / length);
      });
      this.rims.set(shape, rim);
    }
    return rim.map((point) => ({ x: point.x + x, y: point.y + y }));
  }
}
