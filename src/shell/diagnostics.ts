import { messageOf } from '#core/errors';
import type { Dialogs } from './desktop/dialogs';
import { complain } from './output';
import { TITLE } from './window/appearance';
import type { Host } from './window/host';

const KEPT_ERRORS = 100;

/** The shell's error boundary: an error that nobody caught must not take the user's unsaved work with it. */
export class Diagnostics {
  private readonly log: string[] = [];
  private offer: ((error: unknown) => Promise<void>) | null = null;
  private isOffering = false;

  /** From now on an error also brings up a box that offers to copy the log. */
  offerThrough(dialogs: Pick<Dialogs, 'confirm'>, host: Pick<Host, 'copyText'>): void {
    this.offer = async (error) => {
      const wanted = await dialogs.confirm({
        title: TITLE,
        message: `${TITLE} met an unexpected error.`,
        detail: messageOf(error),
        accept: 'Copy diagnostics',
        decline: 'Continue',
      });
      if (wanted) await host.copyText(this.log.join('\n\n'));
    };
  }

  async record(error: unknown): Promise<void> {
    const description = (error instanceof Error && error.stack) || messageOf(error);
    complain(description);
    this.log.push(`${new Date().toISOString()} ${description}`);
    if (this.log.length > KEPT_ERRORS) this.log.shift();
    if (!this.offer || this.isOffering) return;
    this.isOffering = true;
    await this.offer(error).catch((failure) => complain(messageOf(failure)));
    this.isOffering = false;
  }
}
