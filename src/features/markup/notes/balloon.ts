/** First-article balloons: what the sheet says where one is placed, and the dialog that asks for it. */
import type { Point } from '#core/geometry';
import { multiply } from '#core/matrix';
import type { Slot } from '#core/slots';
import { calloutAt, zoneAt } from '#engines/measure';
import { type ContentItem, readItems } from '#engines/pdf/text-runs';
import { type SheetLayout, shownPage, userToPage } from '#features/compare';
import { dialog } from '#ui/dialog/dialog';
import { slotsAtCursor } from '../pointer/cursor';
import type { AnnotationOf } from '../records/annotation';
import { updateAnnotation } from '../records/edits';

type Balloon = AnnotationOf<'fai'>;

interface Characteristic {
  readonly requirement: string;
  readonly zone: string;
}

type PlacedPage = NonNullable<SheetLayout[Slot]>;

/** In pixels of the raster. */
async function readTexts(placed: PlacedPage): Promise<ContentItem[]> {
  // A page whose text can't be read counts as one with no text, so the lookup still resolves, with
  // nothing found on that page.
  const { items } = await placed.page.getTextContent().catch(() => ({ items: [] }));
  const content = { items: items.map((item) => ({ ...item, fontName: '' })), styles: {} };
  // User space goes to the page first and then through `toSheet`, so the texts end up in the
  // raster pixels that the cursor point is compared in.
  return readItems(content, multiply(placed.toSheet, userToPage(placed.page)));
}

/** A sheet gets many balloons, one after the other. */
const known = new WeakMap<PlacedPage, Promise<ContentItem[]>>();

/**
 * The promise is kept, not its result, so a second balloon asked for during the first read shares
 * that read. The key is the placed page object: a new object is read afresh.
 */
function textsOf(placed: PlacedPage): Promise<ContentItem[]> {
  const texts = known.get(placed) ?? readTexts(placed);
  known.set(placed, texts);
  return texts;
}

/** Where both revisions are in sight, what Rev B asks for comes first. */
export async function characteristicAt(at: Point): Promise<Characteristic> {
  const page = shownPage();
  if (!page) return { requirement: '', zone: '' };
  // The order of this list is the order of preference in `firstOf`. A slot without a page adds
  // nothing.
  const pages = [...slotsAtCursor()].reverse().flatMap((slot) => page.layout[slot] ?? []);
  const texts = await Promise.all(pages.map(textsOf));
  const size = { width: page.W, height: page.H };
  // An empty string sends the search on to the next page. Requirement and zone are searched for
  // separately, so one may come from each revision.
  const firstOf = (read: (own: ContentItem[]) => string): string => texts.map(read).find(Boolean) ?? '';
  return { requirement: firstOf((own) => calloutAt(own, at)), zone: firstOf((own) => zoneAt(own, size, at)) };
}

export async function askForBalloon(
  charNo: number,
  { requirement, zone }: Characteristic,
  ok: string,
): Promise<Characteristic | undefined> {
  const answer = await dialog(
    `AS9102 FAI Balloon #${charNo}`,
    [
      { id: 'req', label: 'Drawing Requirement & Tolerance', value: requirement },
      { id: 'zone', label: 'Sheet Zone', value: zone },
    ],
    ok,
  );
  return answer && { requirement: answer.req.trim(), zone: answer.zone.trim() };
}

export const balloonTitle = ({ charNo = 1 }: Pick<Balloon, 'charNo'>): string => `FAI #${charNo}`;

/**
 * Number 7 with "25 H7" gives "FAI #7: 25 H7", and an empty requirement gives "FAI #7" without the
 * colon. `editBalloon` takes this prefix off again, so its pattern has to change along with this
 * format.
 */
export const balloonText = (
  charNo: number,
  { requirement, zone }: Characteristic,
): Pick<Balloon, 'label' | 'zone'> => ({
  label: [balloonTitle({ charNo }), requirement].filter(Boolean).join(': '),
  zone,
});

export async function editBalloon(balloon: Balloon): Promise<void> {
  const { charNo = 1, label = '', zone = '' } = balloon;
  // "FAI #7: 25 H7" becomes "25 H7" and "FAI #7" becomes empty. A label without the prefix stays
  // whole and gains one on saving.
  const requirement = label.replace(/^FAI #\d+(?:: )?/, '');
  const answer = await askForBalloon(charNo, { requirement, zone }, 'Update Balloon');
  if (answer) updateAnnotation('Edit FAI balloon', balloon, (live) => ({ ...live, ...balloonText(charNo, answer) }));
}
