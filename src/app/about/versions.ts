const VERSION = /^v?(\d+(?:\.\d+)*)(-[^+]+)?(?:\+.+)?$/i;

/** Whether `offered` is a later release than `running`; nothing when either is no version number. */
export function isLaterVersion(offered: string, running: string): boolean | undefined {
  const [a, b] = [offered, running].map((version) => VERSION.exec(version.trim()));
  if (!a || !b) return undefined;
  const [numbersA, numbersB] = [a, b].map(([, dotted]) => dotted.split('.').map(Number));
  for (let place = 0; place < Math.max(numbersA.length, numbersB.length); place++) {
    const lead = (numbersA[place] ?? 0) - (numbersB[place] ?? 0);
    if (lead !== 0) return lead > 0;
  }
  // A release follows its own previews.
  return b[2] !== undefined && a[2] === undefined;
}
