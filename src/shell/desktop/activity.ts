/** Tells the desktop that work is going on. Where it does not listen, nothing happens. */
import { type ChildProcess, spawn } from 'node:child_process';
import { createQueue } from '#core/queue';
import { runProgram } from './programs';

/** Each holds its lock for as long as `cat` runs, and `cat` ends when the shell does, however that happens. */
const POWER_LOCKS: Partial<Record<NodeJS.Platform, string[]>> = {
  linux: ['systemd-inhibit', '--what=idle:sleep', '--who=Orvane Pro', '--why=Working on a drawing', 'cat'],
  darwin: ['caffeinate', '-i', 'cat'],
};

export function createPowerLock(): (busy: boolean) => void {
  let holder: ChildProcess | null = null;
  return (busy) => {
    const command = POWER_LOCKS[process.platform];
    if (busy && !holder && command) {
      holder = spawn(command[0], command.slice(1), { stdio: ['pipe', 'ignore', 'ignore'] });
      holder.on('error', () => undefined);
    } else if (!busy) {
      holder?.stdin?.destroy();
      holder = null;
    }
  };
}

/** The launcher-entry signal that Linux docks and task bars listen for. */
async function announceProgress(percent: number | null): Promise<void> {
  const progress = ((percent ?? 0) / 100).toFixed(2);
  await runProgram('gdbus', [
    ...['emit', '--session', '--object-path', '/orvane/pro', '--signal', 'com.canonical.Unity.LauncherEntry.Update'],
    'application://orvane-pro.desktop',
    `{'progress': <${progress}>, 'progress-visible': <${percent !== null}>}`,
  ]).catch(() => undefined);
}

/** Takes 0 to 1, or a negative number to remove the bar. Values overtaken while waiting are never sent. */
export function createTaskbarProgress(): (fraction: number) => void {
  const inTurn = createQueue();
  let wanted: number | null = null;
  let shown: number | null = null;
  return (fraction) => {
    if (process.platform !== 'linux' || !process.env.DBUS_SESSION_BUS_ADDRESS) return;
    wanted = fraction < 0 ? null : Math.round(Math.min(fraction, 1) * 100);
    void inTurn(async () => {
      if (shown === wanted) return;
      shown = wanted;
      await announceProgress(shown);
    });
  };
}
