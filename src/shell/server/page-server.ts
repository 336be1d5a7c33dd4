/** Serves the built page, and answers its requests, on the loopback interface. */
import { randomBytes, timingSafeEqual } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { SecretHeader } from '#bridge/page';
import { messageOf } from '#core/errors';
import { packMessage, unpackMessage } from '#core/packed-message';
import { encodeUtf8 } from '#core/text';
import { PAGE_HOST, PAGE_ORIGIN } from '../window/appearance';
import type { Channel } from './channels';
import { CONTENT_SECURITY_POLICY, findPageFile } from './page-files';

/**
 * The type is shared with the page, so both sides must agree on the name at compile time.
 */
const SECRET_HEADER: SecretHeader = 'x-orvane-secret';
const BRIDGE_PATH = '/bridge/';

interface Reply {
  status: number;
  type: string;
  body: Uint8Array[];
}

const textReply = (status: number, text: string): Reply => ({
  status,
  type: 'text/plain; charset=utf-8',
  body: [encodeUtf8(text)],
});
const FORBIDDEN = textReply(403, 'Forbidden');
const NOT_FOUND = textReply(404, 'Not found');

function send(response: ServerResponse, { status, type, body }: Reply): void {
  // The length is the sum of all pieces in bytes. It must match what is written below, or the
  // browser would cut the reply short or wait for more.
  response.writeHead(status, {
    'content-type': type,
    'content-length': body.reduce((length, piece) => length + piece.length, 0),
    'content-security-policy': CONTENT_SECURITY_POLICY,
    'cross-origin-resource-policy': 'same-origin',
    'x-content-type-options': 'nosniff',
    // Drawings cross the bridge, and must not be left behind in the browser's cache.
    'cache-control': 'no-store',
  });
  for (const piece of body) response.write(piece);
  response.end();
}

async function readBody(request: IncomingMessage): Promise<Uint8Array> {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk);
  // Chunks are joined once at the end, so the whole body is in memory before it is unpacked.
  return Buffer.concat(chunks);
}

export class PageServer {
  /** New for every run. It reaches the window over the debugging pipe and goes nowhere else. */
  readonly secret = randomBytes(32).toString('hex');
  /**
   * Empty until `answerWith` is called; before that, a valid bridge request gets 404.
   */
  private channels: ReadonlyMap<string, Channel> = new Map();
  /**
   * Zero switches both time limits off, so a long upload is not cut and idle connections stay
   * open.
   */
  private readonly server = createServer({ requestTimeout: 0, keepAliveTimeout: 0 }, async (request, response) => {
    // A failure anywhere in `replyTo` becomes a 500 whose text is the error's message, so the
    // request still gets an answer.
    send(response, await this.replyTo(request).catch((error) => textReply(500, messageOf(error))));
  });

  constructor(private readonly pageFolder: string) {}

  /** Answers the port. */
  async listen(): Promise<number> {
    // Port 0 lets the system choose a free one, so several runs can serve side by side. The
    // address must be read after `listening`.
    await once(this.server.listen(0, '127.0.0.1'), 'listening');
    const address = this.server.address();
    if (typeof address !== 'object' || !address) throw new Error('The page server has no port.');
    return address.port;
  }

  answerWith(channels: ReadonlyMap<string, Channel>): void {
    this.channels = channels;
  }

  close(): void {
    this.server.close();
    // `close` alone only stops new connections; those still open would keep the process alive.
    this.server.closeAllConnections();
  }

  private async replyTo(request: IncomingMessage): Promise<Reply> {
    // A foreign host name may be made to point at the loopback address, but the browser still
    // sends that name here. This stands first, so it covers page files as well as the bridge.
    if (request.headers.host !== PAGE_HOST) return FORBIDDEN;
    // Parsing drops the query and resolves plain `..` segments; encoded slashes remain for
    // `findPageFile` to judge.
    const { pathname } = new URL(request.url ?? '/', PAGE_ORIGIN);
    // `/bridge/rec-write` looks up the channel `rec-write`.
    if (pathname.startsWith(BRIDGE_PATH)) return this.answerBridge(request, pathname.slice(BRIDGE_PATH.length));
    const file = request.method === 'GET' ? await findPageFile(this.pageFolder, pathname) : null;
    return file ? { status: 200, type: file.type, body: [file.bytes] } : NOT_FOUND;
  }

  private async answerBridge(request: IncomingMessage, channelName: string): Promise<Reply> {
    // Must come before the body is read and the channel is looked up: a stranger can then neither
    // fill the memory nor learn which channels exist.
    if (!this.isFromOurWindow(request)) return FORBIDDEN;
    const channel = this.channels.get(channelName);
    if (!channel) return NOT_FOUND;
    const answer = await channel(unpackMessage(await readBody(request)));
    return { status: 200, type: 'application/octet-stream', body: packMessage(answer) };
  }

  private isFromOurWindow({ method, headers }: IncomingMessage): boolean {
    const given = Buffer.from(String(headers[SECRET_HEADER] ?? ''));
    const expected = Buffer.from(this.secret);
    // `timingSafeEqual` throws when the lengths differ, so they are compared first. The length is
    // no secret: 32 random bytes always give 64 hex digits.
    const knowsSecret = given.length === expected.length && timingSafeEqual(given, expected);
    return method === 'POST' && headers.origin === PAGE_ORIGIN && knowsSecret;
  }
}
