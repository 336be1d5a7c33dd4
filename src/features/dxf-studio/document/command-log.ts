import { showToastWithCaveat } from '#ui/toast';
import { statusChanged } from './events';
import { StudioState } from './state';

const MAX_LINES = 40;

export function logCommand(line: string): void {
  const { cmdHistory } = StudioState;
  cmdHistory.push(line);
  if (cmdHistory.length > MAX_LINES) cmdHistory.shift();
  statusChanged.emit();
}

/** A line in the command log, and a notice with the same words unless others are given. */
export function announce(line: string, notice = line, caveat = ''): void {
  logCommand(line);
  if (caveat) logCommand(caveat);
  showToastWithCaveat(notice, caveat);
}
