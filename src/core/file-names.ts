/** The last step of a path with either kind of slash. */
export const baseName = (path: string): string =>
  path.slice(Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\')) + 1);

/** In lower case, without the dot; empty when the name has none. */
export const extensionOf = (name: string): string => /\.([^./\\]+)$/.exec(name)?.[1].toLowerCase() ?? '';

export const withoutExtension = (name: string): string => name.replace(/\.[^./\\]+$/, '');

/** Puts an ending such as "_Edited.dxf" behind a name without its extension, and does not repeat one that is there. */
export function withEnding(stem: string, ending: string): string {
  const suffix = withoutExtension(ending);
  return (stem.endsWith(suffix) ? stem.slice(0, stem.length - suffix.length) : stem) + ending;
}
