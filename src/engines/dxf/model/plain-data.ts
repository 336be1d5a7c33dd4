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
  let points: unknown;
  for (const name in value) {
    if (leftOut.has(name)) continue;
    const field = value[name];
    // A path's `renderPoints` and `ctrlPoints` may be the very list `points`, and must stay so.
    const isPointList = hasFields(field) && field === value.points;
    if (isPointList) points ??= copyData(field);
    copy[name] = isPointList ? points : copyData(field);
  }
  return copy;
}

function isSameData(a: unknown, b: unknown): boolean {
  if (!hasFields(a) || !hasFields(b)) return Object.is(a, b);
  if (!Array.isArray(a)) return hasListedFields(a, listFields(b));
  if (!Array.isArray(b) || a.length !== b.length) return false;
  for (let i = 0; i < a.length; i++) if (a[i] !== b[i] && !isSameData(a[i], b[i])) return false;
  return true;
}

/** Names and values in turn. Checking a record against such a list is three times as fast as against another record. */
export type FieldList = readonly unknown[];

export function listFields(record: unknown, ignored = NO_FIELDS): FieldList {
  const list: unknown[] = [];
  if (hasFields(record)) for (const name in record) if (!ignored.has(name)) list.push(name, record[name]);
  return list;
}

/** The same fields in another order count as different. */
export function hasListedFields(record: unknown, list: FieldList, ignored = NO_FIELDS): boolean {
  if (!hasFields(record)) return false;
  let next = 0;
  for (const name in record) {
    if (name === list[next]) {
      if (record[name] !== list[next + 1] && !isSameData(record[name], list[next + 1])) return false;
      next += 2;
    } else if (!ignored.has(name)) return false;
  }
  return next === list.length;
}
