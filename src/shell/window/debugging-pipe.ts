/*
 * Sends commands to the browser as numbered JSON messages and matches what comes back to whoever
 * waits for it. One emitter carries both kinds of incoming message, so a command's promise settles
 * through a one-time listener on its number. When either stream fails or closes, the commands
 * still waiting are rejected and later ones are refused at once.
 */
import { EventEmitter } from 'node:events';
import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping';

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;

const GONE = 'The window has closed.';

interface Answer<Result> {
  result: Result;
  error?: { message: string };
}

/** The browser's debugging protocol over two pipes: JSON messages, each ended by a zero byte. */
export class DebuggingPipe {
  /** Events under their method's name, answers under their command's number. */
  private readonly incoming = new EventEmitter().setMaxListeners(0);
  private readonly unanswered = new Set<string>();
  private lastId = 0;
  private partial = '';
  private isOpen = true;

  constructor(
    private readonly toBrowser: Writable,
    fromBrowser: Readable,
  ) {
    // Decoding in the stream keeps a character whole when its bytes fall into two chunks.
    fromBrowser.setEncoding('utf8').on('data', (chunk: string) => this.receive(chunk));
    for (const stream of [toBrowser, fromBrowser]) stream.on('error', () => this.end()).on('close', () => this.end());
  }

  /** Without a session, the command is for the browser as a whole. */
  send<Method extends keyof Commands>(
    method: Method,
    params?: Commands[Method]['paramsType'][0],
    sessionId?: string,
  ): Promise<Commands[Method]['returnType']> {
    if (!this.isOpen) return Promise.reject(new Error(GONE));
    const id = ++this.lastId;
    return new Promise((resolve, reject) => {
      this.unanswered.add(String(id));
      this.incoming.once(String(id), ({ result, error }: Answer<Commands[Method]['returnType']>) => {
        this.unanswered.delete(String(id));
        if (error) reject(new Error(error.message));
        else resolve(result);
      });
      this.toBrowser.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    });
  }

  on<Name extends keyof Events>(event: Name, listener: (params: Events[Name][0]) => void): void {
    this.incoming.on(event, listener);
  }

  private receive(chunk: string): void {
    // The piece after the last zero byte is unfinished: the chunks `{"id":1` and `}\0` leave first
    // `{"id":1` and then an empty text in `partial`, and emit one message.
    const texts = chunk.split('\0');
    texts[0] = this.partial + texts[0];
    this.partial = texts.pop() ?? '';
    for (const text of texts) {
      const message = JSON.parse(text);
      if (message.id === undefined) this.incoming.emit(message.method, message.params);
      else this.incoming.emit(String(message.id), message);
    }
  }

  private end(): void {
    this.isOpen = false;
    // Each rejection deletes its number from the set during the loop, which a Set allows; a second
    // call finds none left.
    for (const id of this.unanswered) this.incoming.emit(id, { error: { message: GONE } });
  }
}
