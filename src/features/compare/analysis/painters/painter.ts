import { createLatestFirstQueue } from '#core/queue';
import { passwordOf } from '#platform/pdf-renderer';
import { takeMemory } from '#platform/pixel-diff';
import type { CompareSlotDocument } from '../../slots/document';
import type { PaintedPage, PainterReply, PainterRequest, PaintJob } from './protocol';

/** A PDF with the whole of a document, or one page. */
interface HeldFile {
  source: CompareSlotDocument;
  bytes: Uint8Array;
}

type PageJob = Omit<PaintJob, 'memory'>;

/** A worker that draws pages from its own copy of one PDF, one page at a time. */
export class Painter {
  private worker: Worker | undefined;
  /** What the worker has open. */
  private held: HeldFile | undefined;
  /** The page that the user turns to comes before those of a scan. */
  private readonly inTurn = createLatestFirstQueue();
  /** Ends the job under way, when there is one. */
  private settle: ((reply: PainterReply) => void) | undefined;
  /** Its last page was not finished: a file can keep the worker busy for ever. */
  private mayBeStuck = false;

  start(): Worker {
    if (this.worker) return this.worker;
    const worker = new Worker(new URL('./painter-worker.ts', import.meta.url), { type: 'module' });
    worker.addEventListener('message', ({ data }: MessageEvent<PainterReply>) => this.settle?.(data));
    for (const failure of ['error', 'messageerror']) worker.addEventListener(failure, () => this.stop());
    this.worker = worker;
    this.send({ type: 'start', baseURI: document.baseURI });
    return worker;
  }

  /** Lets go of its PDF unless that is among these. */
  keepOnly(wanted: readonly (CompareSlotDocument | null)[]): void {
    if (!this.held || wanted.includes(this.held.source)) return;
    this.held = undefined;
    if (this.mayBeStuck) this.stop();
    else this.send({ type: 'hold', file: null });
  }

  stop(): void {
    this.worker?.terminate();
    this.worker = undefined;
    this.held = undefined;
    this.settle?.({ type: 'failed', message: 'The drawing worker stopped.' });
  }

  paint(file: HeldFile, job: PageJob, signal: AbortSignal): Promise<PaintedPage> {
    return this.inTurn(() => this.run(file, job, signal));
  }

  private async run(file: HeldFile, job: PageJob, signal: AbortSignal): Promise<PaintedPage> {
    signal.throwIfAborted();
    const { bytes } = file;
    const cancel = () => this.send({ type: 'cancel' });
    if (this.held?.bytes !== bytes) this.send({ type: 'hold', file: { bytes, password: passwordOf(bytes) } });
    this.held = file;
    this.mayBeStuck = true;
    signal.addEventListener('abort', cancel);
    const memory = takeMemory(4 * job.raster.W * job.raster.H);
    const reply = await new Promise<PainterReply>((settle) => {
      this.settle = settle;
      this.send({ type: 'paint', job: { ...job, memory } }, [memory]);
    });
    this.settle = undefined;
    signal.removeEventListener('abort', cancel);
    if (reply.type === 'failed') throw new Error(reply.message);
    this.mayBeStuck = false;
    return reply.page;
  }

  private send(request: PainterRequest, transfer: Transferable[] = []): void {
    this.start().postMessage(request, transfer);
  }
}
