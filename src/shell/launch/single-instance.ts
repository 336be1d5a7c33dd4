/** One running program for each data folder. Whoever listens on its socket holds the lock. */
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { lstat, mkdir, rm, rmdir, stat } from 'node:fs/promises';
import { connect, createServer, type Server, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { json } from 'node:stream/consumers';
import { setTimeout as delay } from 'node:timers/promises';
import * as v from 'valibot';

/** The shortest limit among the systems, in bytes. */
const LONGEST_SOCKET_PATH = 103;
const GROUP_AND_OTHERS = 0o077;
const ATTEMPTS = 3;
const START_RETRY_MS = 20;
/** Taking the lock needs milliseconds: a mark this old was left by a start that was killed meanwhile. */
const START_LIMIT_MS = 2000;

const launchSchema = v.object({ args: v.array(v.string()), folder: v.string() });
export type Launch = v.InferOutput<typeof launchSchema>;

export interface InstanceLock {
  /** Also delivers the launches that came before the listener. */
  onLaunch(listener: (launch: Launch) => void): void;
  release(): void;
}

async function ensurePrivateFolder(folder: string): Promise<void> {
  await mkdir(folder, { recursive: true, mode: 0o700 });
  const stats = await lstat(folder);
  if (!stats.isDirectory() || stats.uid !== process.getuid?.() || stats.mode & GROUP_AND_OTHERS) {
    throw new Error(`${folder} must be a folder that only you can open.`);
  }
}

async function socketPath(dataFolder: string): Promise<string> {
  const name = `orvane-pro-${createHash('sha256').update(dataFolder).digest('hex').slice(0, 16)}`;
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`;
  const fits = Buffer.byteLength(join(dataFolder, 'run', 'socket')) <= LONGEST_SOCKET_PATH;
  const folder = fits ? join(dataFolder, 'run') : join(tmpdir(), name);
  await ensurePrivateFolder(folder);
  return join(folder, 'socket');
}

const succeeds = (attempt: Promise<unknown>): Promise<boolean> =>
  attempt.then(
    () => true,
    () => false,
  );

async function handOver(path: string, launch: Launch): Promise<boolean> {
  const socket = connect(path);
  if (!(await succeeds(once(socket, 'connect')))) return false;
  await once(socket.end(JSON.stringify(launch)), 'finish');
  return true;
}

function hold(server: Server): InstanceLock {
  const early: Launch[] = [];
  let deliver = (launch: Launch): void => void early.push(launch);
  server.on('connection', async (socket: Socket) => {
    const launch = v.safeParse(launchSchema, await json(socket).catch(() => null));
    if (launch.success) deliver(launch.output);
  });
  return {
    onLaunch(listener) {
      deliver = listener;
      for (const launch of early.splice(0)) listener(launch);
    },
    release: () => server.close(),
  };
}

/** Several starts at once would delete each other's new sockets while they clear away a crashed one's. */
async function oneStartAtATime<T>(dataFolder: string, work: () => Promise<T>): Promise<T> {
  const mark = join(dataFolder, 'starting');
  for (;;) {
    try {
      await mkdir(mark);
      break;
    } catch (error) {
      const since = await stat(mark).catch(() => null);
      if (since && Date.now() - since.mtimeMs > START_LIMIT_MS) await rmdir(mark).catch(() => undefined);
      else if (error instanceof Error && 'code' in error && error.code === 'EEXIST') await delay(START_RETRY_MS);
      else throw error;
    }
  }
  try {
    return await work();
  } finally {
    await rmdir(mark).catch(() => undefined);
  }
}

async function takeLock(path: string, launch: Launch): Promise<InstanceLock | null> {
  for (let attempt = 0; attempt < ATTEMPTS; attempt++) {
    const server = createServer();
    const lock = hold(server);
    if (await succeeds(once(server.listen(path), 'listening'))) return lock;
    if (await handOver(path, launch)) return null;
    // Nobody listens: a crash left the socket behind.
    await rm(path, { force: true });
  }
  throw new Error(`Could not take the lock at ${path}.`);
}

/** Null when a running program has taken the launch over. */
export async function lockOrHandOver(dataFolder: string, launch: Launch): Promise<InstanceLock | null> {
  const path = await socketPath(dataFolder);
  return oneStartAtATime(dataFolder, () => takeLock(path, launch));
}
