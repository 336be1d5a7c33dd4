import { messageOf } from '#core/errors';
import { diffPixels } from '#engines/raster';
import { buffersOf, type DiffRequest, type WorkerReply } from './protocol';

const reply = (message: WorkerReply, transfer: Transferable[] = []): void => self.postMessage(message, { transfer });

self.addEventListener('message', ({ data: { id, A, B, options } }: MessageEvent<DiffRequest>) => {
  try {
    const diff = diffPixels(A, B, options);
    reply({ type: 'done', id, diff }, [...buffersOf(A, B), diff.classes.buffer]);
  } catch (error) {
    reply({ type: 'failed', id, message: messageOf(error) });
  }
});

reply({ type: 'ready' });
