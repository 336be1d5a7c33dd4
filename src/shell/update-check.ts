/*
 * Asks the configured address for a manifest and turns every result into an answer with a status,
 * so callers need not catch network errors. The address is checked first, then the HTTP status,
 * then the shape of the body.
 */
import * as v from 'valibot';
import type { UpdateAnswer } from '#bridge/native';
import { messageOf } from '#core/errors';
import { isWebAddress } from './desktop/hand-off';

const TIME_LIMIT_MS = 5000;

const optionalText = v.fallback(v.optional(v.string()), undefined);
/**
 * An unsuitable link becomes undefined instead of failing the whole manifest; only `version` is
 * required.
 */
const optionalLink = v.fallback(v.optional(v.pipe(v.string(), v.check(isWebAddress))), undefined);
const manifestSchema = v.object({
  version: v.pipe(v.string(), v.nonEmpty()),
  releaseDate: optionalText,
  notes: optionalText,
  downloadUrl: optionalLink,
  linuxDownloadUrl: optionalLink,
  websiteUrl: optionalLink,
});

const failed = (reason: string): UpdateAnswer => ({ status: 'failed', reason });

/** The program's only use of the network. */
export async function checkUpdate(address: string | null): Promise<UpdateAnswer> {
  if (!address) return { status: 'unconfigured' };
  if (!isWebAddress(address)) return failed('ORVANE_UPDATE_URL is not an http or https address.');
  try {
    const response = await fetch(address, { signal: AbortSignal.timeout(TIME_LIMIT_MS) });
    if (!response.ok) return failed(`The update server answered ${response.status}.`);
    // A body that is not JSON becomes null, which the schema refuses, so a sign-in page counts as
    // a missing manifest.
    const manifest = v.safeParse(manifestSchema, await response.json().catch(() => null));
    if (!manifest.success) return failed('The update server did not send a manifest.');
    return { status: 'ok', manifest: manifest.output };
  } catch (error) {
    return failed(`The update server could not be reached (${messageOf(error)}).`);
  }
}
