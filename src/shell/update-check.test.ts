/*
 * Checks how `checkUpdate` sorts answers into a manifest or a failure, with `fetch` replaced so
 * that no request leaves the machine.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { checkUpdate } from './update-check';

it.each([
  [
    'a manifest, less a link that is no web address',
    Response.json({ version: '2.0.0', downloadUrl: 'file:///bin/sh', websiteUrl: 'https://site.test/' }),
    { status: 'ok', manifest: { version: '2.0.0', websiteUrl: 'https://site.test/' } },
  ],
  ['a sign-in page', new Response('<html>'), { status: 'failed', reason: expect.stringContaining('manifest') }],
  ['an error', new Response('', { status: 503 }), { status: 'failed', reason: expect.stringContaining('503') }],
])('reports %s', async (_, response, expected) => {
  vi.stubGlobal('fetch', async () => response);
  // Registered before the check, so the real `fetch` comes back even when the expectation fails.
  onTestFinished(() => void vi.unstubAllGlobals());
  expect(await checkUpdate('https://site.test/manifest.json')).toEqual(expected);
});
