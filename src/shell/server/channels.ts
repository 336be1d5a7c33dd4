/** Checks the arguments of each request of the page before it is carried out. */
import * as v from 'valibot';
import type { BridgeRequests } from '#bridge/page';

/**
 * Takes the unpacked message as it came, of unknown shape; a schema has to prove it before use.
 */
export type Channel = (args: unknown) => Promise<unknown>;

const bytes = v.instance(Uint8Array);
/**
 * For requests that act on a path: an empty one is refused before it can be resolved to some
 * folder.
 */
const path = v.pipe(v.string(), v.nonEmpty());
const filters = v.optional(v.array(v.object({ name: v.string(), extensions: v.array(v.string()) })));
const title = v.optional(v.string());
const namedBytes = { name: v.string(), bytes };

// JSON has no undefined: an argument that was left out may arrive as null.
const openRequest = v.nullish(v.object({ title, multi: v.optional(v.boolean()), filters }), {});
/**
 * A missing or null request becomes `{}`, so the handler can read its fields without a test for
 * null.
 */
const folderRequest = v.nullish(v.object({ title, mode: v.optional(v.picklist(['pdf', 'cam', 'all'])) }), {});
const manyFiles = v.object({ files: v.array(v.object(namedBytes)), following: v.optional(v.array(v.string())) });
/**
 * `ann` and `meas` pass through unchecked, whatever their shape. Left out, they become null, as
 * does `path`, so a handler meets one form of absence there.
 */
const recoveryDocument = v.object({
  ...namedBytes,
  path: v.nullish(v.string(), null),
  ann: v.optional(v.unknown(), null),
  meas: v.optional(v.unknown(), null),
  calPtsPerInch: v.optional(v.number()),
  at: v.optional(v.number()),
});

/**
 * Ties a list of schemas to a handler. `const` keeps the list a tuple, so the compiler matches
 * each argument's type to its place in the handler's parameters.
 */
function taking<const Schemas extends v.TupleItems>(
  schemas: Schemas,
  answer: (args: v.InferOutput<v.TupleSchema<Schemas, undefined>>) => Promise<unknown>,
): Channel {
  // `parse` throws on a mismatch, so `answer` never runs with arguments that failed. The page
  // server turns the throw into a reply with status 500.
  return (args) => answer(v.parse(v.tuple(schemas), args));
}

/** By channel name: that of the request, in lower case with hyphens. */
export function createChannels(requests: BridgeRequests): Map<string, Channel> {
  // The `Record` type makes the compiler demand an entry for every request of the bridge. Requests
  // without arguments stand here unwrapped, as there is nothing to check. With `fallback`, a bad
  // value is replaced instead of refused: a progress of null arrives as -1.
  const channels: Record<keyof BridgeRequests, Channel> = {
    openFiles: taking([openRequest], (args) => requests.openFiles(...args)),
    readFile: taking([v.fallback(v.string(), '')], (args) => requests.readFile(...args)),
    writeFile: taking([path, bytes], (args) => requests.writeFile(...args)),
    saveFile: taking([v.object({ ...namedBytes, filters, mark: v.optional(v.string()) })], (args) =>
      requests.saveFile(...args),
    ),
    saveMany: taking([manyFiles], (args) => requests.saveMany(...args)),
    pickFolder: taking([folderRequest], (args) => requests.pickFolder(...args)),
    mtime: taking([v.string()], (args) => requests.mtime(...args)),
    reveal: taking([path], (args) => requests.reveal(...args)),
    recWrite: taking([v.array(recoveryDocument)], (args) => requests.recWrite(...args)),
    recList: requests.recList,
    recClear: requests.recClear,
    setProgress: taking([v.fallback(v.number(), -1)], (args) => requests.setProgress(...args)),
    setBusyLock: taking([v.boolean()], (args) => requests.setBusyLock(...args)),
    openUrl: taking([v.string()], (args) => requests.openUrl(...args)),
    checkUpdate: requests.checkUpdate,
    copyText: taking([v.string()], (args) => requests.copyText(...args)),
    quit: requests.quit,
    pathOfHeldFile: taking([v.string()], (args) => requests.pathOfHeldFile(...args)),
  };
  // `recWrite` becomes `rec-write` and `pathOfHeldFile` becomes `path-of-held-file`. The page must
  // ask under exactly these names, so renaming a request also changes its address.
  const channelName = (request: string) => request.replace(/[A-Z]/g, (capital) => `-${capital.toLowerCase()}`);
  return new Map(Object.entries(channels).map(([request, channel]) => [channelName(request), channel]));
}
