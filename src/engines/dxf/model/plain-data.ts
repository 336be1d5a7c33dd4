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

/** Whether `copyData(value, leftOut)` would give `copy` again. */
export function matchesCopy(value: unknown, copy: unknown, leftOut = NO_FIELDS): boolean {
  if (!hasFields(value) || !hasFields(copy)) return Object.is(value, copy);
  if (Array.isArray(value)) {
    return Array.isArray(copy) && value.length === copy.length && value.every((item, i) => matchesCopy(item, copy[i]));
  }
  for (const name in value) {
    if (value[name] !== copy[name] && !leftOut.has(name) && !matchesCopy(value[name], copy[name])) return false;
  }
  for (const name in copy) if (!(name in value)) return false;
  return true;
}
