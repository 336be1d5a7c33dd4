/**
 * A picture's page has the size that its resolution gives it. A session remembers the resolution that its places were
 * measured with, since that depends on the program's version and on the other revision.
 */
import { type Size, scaleRect } from '#core/geometry';
import { POINTS_PER_INCH } from '#core/numbers';
import { SLOTS, type Slot } from '#core/slots';
import { fitRaster, turnedSize } from '#engines/raster';
import { CMP, compareParams, nudgeAt, rasterCeiling } from '#features/compare';
import { resizedAnnotation } from '#features/markup';
import type { Session } from './format';

type SavedDefect = NonNullable<Session['defects']>[number];

/** Nothing where the slot holds no picture. */
export function pictureDpi(slot: Slot): number | undefined {
  const picture = CMP[slot]?.picture;
  return picture && (picture.dpi ?? POINTS_PER_INCH);
}

/** How large a slot's page is now, next to what it was for the session. */
function growthOf(slot: Slot, files: Session['files']): number {
  const present = pictureDpi(slot);
  // Before resolutions were read, every picture lay at one point to the pixel.
  return present ? (files?.[`pictureDpi${slot}`] ?? POINTS_PER_INCH) / present : 1;
}

/** The pictures have another size now than the session's measurements were read on. */
export const hasResizedPictures = ({ files }: Session): boolean => SLOTS.some((slot) => growthOf(slot, files) !== 1);

/** What was measured on a page that has shrunk since counts as drawn just as much finer, and has to be seen anew. */
const defectOn = (defect: SavedDefect, growth: Record<Slot, number>): SavedDefect => ({
  ...defect,
  dpi: defect.dpi / growth[defect.type === 'added' ? 'B' : 'A'],
  _sight: undefined,
  _reviewed: undefined,
});

/** The nudge in pixels of the raster that the pages get now. */
async function nudgeOn({ settings }: Session, growth: Record<Slot, number>): Promise<Partial<Session['settings']>> {
  const { dx = 0, dy = 0, dpi = compareParams.dpi, degA = 0, degB = 0 } = settings ?? {};
  if ((dx === 0 && dy === 0) || (settings?.nudgeDpi && growth.B === 1)) return {};
  const turns = { A: degA, B: degB };
  const pages: Record<'before' | 'now', Size[]> = { before: [], now: [] };
  for (const slot of SLOTS) {
    const viewport = (await CMP[slot]?.getPage(1))?.getViewport({ scale: 1 });
    if (!viewport) continue;
    const { width, height } = turnedSize(viewport, turns[slot]);
    pages.now.push({ width, height });
    pages.before.push({ width: width / growth[slot], height: height / growth[slot] });
  }
  const reached = (sizes: Size[]): number => fitRaster(sizes, dpi, rasterCeiling()).dpi;
  // Older sessions do not say which raster it was measured on: that of the pages as they were then.
  const measuredOn = (settings?.nudgeDpi ?? reached(pages.before)) / growth.B;
  const nudgeDpi = reached(pages.now);
  return { ...nudgeAt(nudgeDpi, { dx, dy, nudgeDpi: measuredOn }), nudgeDpi };
}

/** The session with everything where it belongs on the pages that are open now. */
export async function onPresentPages(session: Session): Promise<Session> {
  const growth = { A: growthOf('A', session.files), B: growthOf('B', session.files) };
  const settings = session.settings && { ...session.settings, ...(await nudgeOn(session, growth)) };
  if (!hasResizedPictures(session)) return { ...session, settings };
  const { ignore, defects, defectsByPage, unmatchedDefects, annotations, tallyItems, calibration } = session;
  const savedDpi = settings?.dpi ?? compareParams.dpi;
  const scale = CMP.A ? growth.A : growth.B;
  const onPages = (byPage: Session['defectsByPage']) =>
    byPage && Object.fromEntries(Object.entries(byPage).map(([page, list]) => [page, onPage(list)]));
  const onPage = (list: SavedDefect[]) => list.map((defect) => defectOn(defect, growth));
  return {
    ...session,
    settings,
    ignore: ignore?.map((zone) => ({ ...zone, ...scaleRect(zone, scale) })),
    defects: defects && onPage(defects),
    defectsByPage: onPages(defectsByPage),
    unmatchedDefects: onPages(unmatchedDefects),
    annotations: annotations?.map((markup) => resizedAnnotation({ ...markup, dpi: markup.dpi ?? savedDpi }, scale)),
    tallyItems: tallyItems?.map((badge) => ({ ...badge, dpi: (badge.dpi ?? savedDpi) / scale })),
    calibration: calibration && { ...calibration, dpi: (Number(calibration.dpi) || savedDpi) / scale },
  };
}
