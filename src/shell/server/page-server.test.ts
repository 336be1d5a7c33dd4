/*
 * Runs a real page server on a free port and looks only at the status codes it answers.
 * `startServer` lays out a page folder with private files beside it and returns a `statusOf`
 * helper, which sends raw headers and paths as given. That lets the tests send what a browser
 * would refuse to send or would tidy up first.
 */
import { once } from 'node:events';
import { mkdirSync, writeFileSync } from 'node:fs';
import { type OutgoingHttpHeaders, request } from 'node:http';
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { packMessage } from '#core/packed-message';
import { scratchFolder } from '#tests/scratch-folder';
import { PAGE_HOST, PAGE_ORIGIN } from '../window/appearance';
import { PageServer } from './page-server';

async function startServer() {
  // `page.txt` shares its first letters with the folder `page`, so a prefix test without the
  // closing separator would let it through.
  const folder = scratchFolder({ 'private.txt': 'private', 'page.txt': 'private' });
  mkdirSync(join(folder, 'page'));
  writeFileSync(join(folder, 'page', 'index.html'), 'page');
  const server = new PageServer(join(folder, 'page'));
  const port = await server.listen();
  onTestFinished(() => server.close());

  async function statusOf(method: string, path: string, headers: OutgoingHttpHeaders): Promise<number> {
    // An empty argument list in packed form, so that an accepted POST can be unpacked.
    const body = method === 'POST' ? Buffer.concat(packMessage([])) : undefined;
    const [response] = await once(request({ host: '127.0.0.1', port, method, path, headers }).end(body), 'response');
    // The body is not read, but it must be drained for the connection to finish.
    return response.resume().statusCode;
  }
  return { server, statusOf };
}

it('carries out a request only with the secret, the host and the origin of our window', async () => {
  const { server, statusOf } = await startServer();
  const quit = vi.fn(async () => undefined);
  server.answerWith(new Map([['quit', quit]]));
  const stranger = { host: PAGE_HOST, origin: PAGE_ORIGIN };
  const ours = { ...stranger, 'x-orvane-secret': server.secret };
  // Each set after the first spoils a single header of a valid request. The wrong secret has the
  // right length, so it gets as far as the comparison of bytes.
  for (const headers of [
    stranger,
    { ...ours, 'x-orvane-secret': '0'.repeat(server.secret.length) },
    { ...ours, host: 'rebound.example' },
    { ...ours, origin: 'http://other.localhost' },
  ]) {
    expect(await statusOf('POST', '/bridge/quit', headers)).toBe(403);
  }
  expect(quit).not.toHaveBeenCalled();
  expect(await statusOf('POST', '/bridge/quit', ours)).toBe(200);
  expect(quit).toHaveBeenCalledOnce();
});

it('serves nothing from outside the page folder', async () => {
  const { statusOf } = await startServer();
  expect(await statusOf('GET', '/', { host: PAGE_HOST })).toBe(200);
  // Parsing the address already folds the first path to `/private.txt`. An encoded slash survives
  // that step and becomes `../` only when decoded, so the folder test must come after decoding.
  for (const path of ['/../private.txt', '/..%2fprivate.txt', '/%2e%2e%2fpage.txt', '/index.html%00']) {
    expect(await statusOf('GET', path, { host: PAGE_HOST })).toBe(404);
  }
});
