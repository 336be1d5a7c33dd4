import { type ComparedPixels, type DiffOptions, diffPixels, type PixelDiff, type RasterImage } from '#engines/raster';
import { secureZeroSlice } from '../memory';
import { buffersOf, type DiffRequest, type WorkerReply, type WorkerRequest } from './protocol';

const jobs = new Map<number, { resolve(diff: PixelDiff): void; reject(error: Error): void }>();
let lastJobId = 0;
/** Settles to nothing where no worker can be had. */
let runningWorker: Promise<Worker | undefined> | undefined;

function settleJob(reply: Exclude<WorkerReply, { type: 'ready' }>): void {
  const job = jobs.get(reply.id);
  jobs.delete(reply.id);
  if (reply.type === 'done') job?.resolve(reply.diff);
  else job?.reject(new Error(reply.message));
}

/** The pixels of the jobs under way are lost with the worker; later jobs run on the page thread. */
function abandon(worker: Worker): void {
  worker.terminate();
  runningWorker = Promise.resolve(undefined);
  for (const id of [...jobs.keys()]) settleJob({ type: 'failed', id, message: 'The comparison worker stopped' });
}

/** Waits until the worker says it is running, so that no image is given away to one that never starts. */
function launch(): Promise<Worker | undefined> {
  return new Promise<Worker | undefined>((resolve) => {
    const worker = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' });
    worker.addEventListener('message', ({ data }: MessageEvent<WorkerReply>) => {
      if (data.type === 'ready') resolve(worker);
      else settleJob(data);
    });
    for (const failure of ['error', 'messageerror']) {
      worker.addEventListener(failure, () => {
        abandon(worker);
        resolve(undefined);
      });
    }
  }).catch(() => undefined);
}

/** Starts the worker ahead of the first comparison. */
export function startPixelWorker(): Promise<Worker | undefined> {
  runningWorker ??= launch();
  return runningWorker;
}

/** An `ImageData` would be copied into a message; a plain record lets its buffer be moved. */
const plain = ({ width, height, data }: RasterImage): RasterImage => ({ width, height, data });

/**
 * The pixel pass, off the page thread when possible. The images are given away: use those of the result,
 * which are the same pixels come back.
 */
export async function runPixelDiff(A: RasterImage, B: RasterImage, options: DiffOptions): Promise<PixelDiff> {
  const worker = await startPixelWorker();
  if (!worker) return diffPixels(A, B, options);
  const request: DiffRequest = { type: 'compare', id: ++lastJobId, A: plain(A), B: plain(B), options };
  worker.postMessage(request, buffersOf(A, B));
  return new Promise((resolve, reject) => jobs.set(request.id, { resolve, reject }));
}

/** Wipes the pixels of a comparison that nobody needs any more, and frees their memory. */
export async function discardPixels({ A, B, classes }: ComparedPixels): Promise<void> {
  const worker = await startPixelWorker();
  const buffers = [...buffersOf(A, B), classes.buffer];
  if (worker) worker.postMessage({ type: 'wipe', buffers } satisfies WorkerRequest, buffers);
  else for (const buffer of buffers) secureZeroSlice(new Uint8Array(buffer));
}
