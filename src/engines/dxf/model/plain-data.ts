/** Copying and comparing records of plain data. They run over whole drawings, where `structuredClone` is too slow. */
type Fields = Record<string, unknown>;

const NO_FIELDS: ReadonlySet<string> = new Set();

const hasFields = (value: unknown): value is Fields => typeof value === 'object' && value !== null;

/** `leftOut` names fields of the outermost record. */
export function copyData<Value>(value: Value, leftOut?: ReadonlySet<string>): Value;
export function copyData(value: unknown, leftOut = NO_FIELDS): unknown {
  if (!hasFields(value)) return value;
  if (Array.isArray(value)) return value.map((item) => copyData(item));
  const copy: Fields = {};
  for (const name in value) {
    const field = value[name];
    if (leftOut.has(name)) continue;
    // A path's `renderPoints` and `ctrlPoints` may be the very list `points`, and must stay so.
    const isPointList = hasFields(field) && field === value.points;
    if (!isPointList) copy[name] = copyData(field);
    else {
      copy.points ??= copyData(field);
      copy[name] = copy.points;
    }
  }
  return copy;
}

function hasSameItems(list: readonly unknown[], copy: unknown): boolean {
  if (!Array.isArray(copy) || list.length !== copy.length) return false;
  for (let i = 0; i < list.length; i++) if (list[i] !== copy[i] && !matchesCopy(list[i], copy[i])) return false;
  return true;
}

/** Whether a value still is what its copy says. The `ignored` fields of the outermost record may differ. */
export function matchesCopy(value: unknown, copy: unknown, ignored = NO_FIELDS): boolean {
  if (!hasFields(value) || !hasFields(copy)) return Object.is(value, copy);
  if (Array.isArray(value)) return hasSameItems(value, copy);
  // Counting tells of a deleted field without looking each name up a second time.
  let unmatched = 0;
  for (const name in copy) if (copy[name] !== undefined) unmatched++;
  for (const name in value) {
    const field = value[name];
    const kept = copy[name];
    if (field !== kept && !ignored.has(name) && !matchesCopy(field, kept)) return false;
    if (kept !== undefined) unmatched--;
  }
  return unmatched === 0;
}
