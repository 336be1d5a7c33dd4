import { createQueue } from '#core/queue';

/**
 * Opening, switching, changing, undoing and saving run one after another, so that none works from bytes
 * that another is about to replace. A task must not wait for a task that it queued itself.
 */
export const enqueue = createQueue();
