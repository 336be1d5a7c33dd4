import { type ComparedPixels, type DiffOptions, diffPixels, type PixelDiff, type RasterImage } from '#engines/raster';
import { secureZeroSlice } from '../memory';
import { debounce } from '../scheduling';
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
  const memory = takeMemory(A.width * A.height);
  const request: DiffRequest = { type: 'compare', id: ++lastJobId, A: plain(A), B: plain(B), options, memory };
  worker.postMessage(request, [...buffersOf(A, B), memory]);
  return new Promise((resolve, reject) => jobs.set(request.id, { resolve, reject }));
}

async function wipe(buffers: ArrayBuffer[]): Promise<void> {
  const worker = await startPixelWorker();
  if (worker) worker.postMessage({ type: 'wipe', buffers } satisfies WorkerRequest, buffers);
  else for (const buffer of buffers) secureZeroSlice(new Uint8Array(buffer));
}

const SPARE_FOR_MS = 5000;

/** Getting fresh memory for a sheet can take longer than drawing it, so that of earlier pages is used again. */
let spare: ArrayBuffer[] = [];

function releaseSpare(): void {
  if (spare.length > 0) void wipe(spare);
  spare = [];
}

const releaseWhenIdle = debounce(releaseSpare, SPARE_FOR_MS);

/** Memory that may hold the pixels of an earlier page: wipe it first. */
export function takeMemory(bytes: number): ArrayBuffer {
  const memory = spare.find(({ byteLength }) => byteLength === bytes);
  if (!memory) {
    releaseSpare();
    return new ArrayBuffer(bytes);
  }
  spare.splice(spare.indexOf(memory), 1);
  // Whoever still holds the earlier page must not see the next one in it.
  return structuredClone(memory, { transfer: [memory] });
}

/** Takes the pixels of a comparison that nobody needs any more. They are wiped when the next page takes their memory, or none does for a while. */
export function discardPixels({ A, B, classes }: ComparedPixels): void {
  spare.push(...buffersOf(A, B), classes.buffer);
  releaseWhenIdle();
}
