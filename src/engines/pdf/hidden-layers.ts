/**
 * The renderer draws nothing of a layer that is off, but hands on its text like any other, and does not say which layer a text
 * is on. Its drawing operations do, and both follow the order of the page's content.
 */

interface Operators {
  readonly fnArray: readonly number[];
  readonly argsArray: readonly (readonly unknown[] | null)[];
}

type Codes = Readonly<
  Record<'beginMarkedContentProps' | 'dependency' | 'beginGroup' | 'paintFormXObjectBegin', number>
>;

/** What marks content as being on a layer. */
const LAYER = 'OC';

/** For each of the texts' `count` layer marks whether what it holds is drawn. Nothing when the operations have other ones. */
function marksDrawn(
  { fnArray, argsArray }: Operators,
  codes: Codes,
  count: number,
  isOn: (layer: unknown) => boolean,
): boolean[] {
  const marks = fnArray.flatMap((code, i) => {
    const [tag, layer] = argsArray[i] ?? [];
    if (code !== codes.beginMarkedContentProps || tag !== LAYER) return [];
    let next = i + 1;
    while (fnArray[next] === codes.dependency) next++;
    const isForm = fnArray[next] === codes.beginGroup || fnArray[next] === codes.paintFormXObjectBegin;
    return { isDrawn: isOn(layer), isForm };
  });
  // A form may be on a layer by itself. The operations have a mark for that, and the texts have none.
  const own = marks.length === count ? marks : marks.filter(({ isForm }) => !isForm);
  return own.length === count ? own.map(({ isDrawn }) => isDrawn) : [];
}

/** `items` are the renderer's texts, marks included. */
export function withoutHiddenLayers<T extends object>(
  items: readonly T[],
  operators: Operators,
  codes: Codes,
  isOn: (layer: unknown) => boolean,
): T[] {
  const isLayerMark = (item: object): boolean => 'tag' in item && item.tag === LAYER;
  const drawn = marksDrawn(operators, codes, items.filter(isLayerMark).length, isOn);
  /** For each mark that is open whether it hides what it holds. */
  const open: boolean[] = [];
  let count = 0;
  return items.filter((item) => {
    if ('str' in item) return !open.includes(true);
    if ('type' in item && item.type === 'endMarkedContent') open.pop();
    else open.push(isLayerMark(item) && drawn[count++] === false);
    return true;
  });
}
