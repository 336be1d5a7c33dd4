/*
 * Compares two images and wipes buffers on request, posting each comparison's outcome under the id
 * it came with. It announces `ready` only once its message listener is in place.
 */
import { messageOf } from '#core/errors';
import { diffPixels } from '#engines/raster';
import { buffersOf, type DiffRequest, type WorkerReply, type WorkerRequest } from './protocol';

const reply = (message: WorkerReply, transfer: Transferable[] = []): void => self.postMessage(message, { transfer });

function compare({ id, A, B, options, memory }: DiffRequest): void {
  try {
    // Clears whatever the request's memory still held before the comparison works in it.
    const diff = diffPixels(A, B, options, new Uint8Array(memory).fill(0));
    // Transferring detaches these buffers here, so nothing may read them afterwards.
    reply({ type: 'done', id, diff }, [...buffersOf(A, B), diff.classes.buffer]);
  } catch (error) {
    // Also reached when posting the result throws.
    reply({ type: 'failed', id, message: messageOf(error) });
  }
}

function wipe(buffers: ArrayBuffer[]): void {
  for (const buffer of buffers) new Uint8Array(buffer).fill(0);
  // Moving them away frees them now; the collector would hold on to them for long.
  structuredClone(null, { transfer: buffers });
}

self.addEventListener('message', ({ data: request }: MessageEvent<WorkerRequest>) => {
  if (request.type === 'wipe') wipe(request.buffers);
  else compare(request);
});

reply({ type: 'ready' });
