import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { linkSync, lstatSync, mkdirSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { renameSync, rmSync } from '#base/files/rename-and-remove.js';

const MAX_SOCKET_PATH = 100;

/** Succeeds when some process listens, even one that is too busy to answer. What it answers is shown to the user. */
const KNOCK = `let answer = '';
const tell = () => {
  console.error(['Kestrelbay is already running.', answer].filter(Boolean).join(' '));
  process.exit(0);
};
require('node:net').connect(process.argv[1])
  .on('connect', () => setTimeout(tell, 1000))
  .on('data', (text) => { answer += text; })
  .on('end', tell)
  .on('error', () => process.exit(1));`;

export type InstanceLock = { release(): void };

/**
 * Takes the lock of this user's application, which is a socket that the first instance listens on: it ends with the
 * process, however that ends. Null when another instance holds it; that one then hears of this launch, and what its
 * `onSecondLaunch` returns is shown where the second one was started. Throws where no such socket can be made.
 */
export function takeInstanceLock(userDataDir: string, onSecondLaunch: () => string): InstanceLock | null {
  const path = socketPath(userDataDir);
  const lock = listen(path, onSecondLaunch);
  if (lock) return lock;
  const foundSince = readChangeTime(path);
  if (knock(path)) return null;
  // After a crash the socket's file is still there, and nobody behind it.
  if (foundSince !== undefined) removeAbandoned(path, foundSince);
  const renewed = listen(path, onSecondLaunch);
  if (renewed || knock(path)) return renewed;
  throw new Error('The instance lock cannot be taken');
}

/** Has the instance that runs show itself, as a second launch does. False when there is none. */
export function showRunningInstance(userDataDir: string): boolean {
  return knock(socketPath(userDataDir));
}

/**
 * Two starts may find the same abandoned file, and the slower one must not remove the socket that the faster one has put
 * in its place. So the file is taken away first and looked at then.
 */
function removeAbandoned(path: string, foundSince: number): void {
  const aside = `${path}.${process.pid}`;
  try {
    renameSync(path, aside);
    if (readChangeTime(aside) !== foundSince) linkSync(aside, path);
  } catch {
    // Another start has just been here; the next look shows who holds the lock.
  }
  rmSync(aside, { force: true });
}

function readChangeTime(path: string): number | undefined {
  // A named pipe has no file, and looking at it would count as another launch.
  if (process.platform === 'win32') return undefined;
  return lstatSync(path, { throwIfNoEntry: false })?.mtimeMs;
}

function listen(path: string, onSecondLaunch: () => string): InstanceLock | null {
  const server = createServer((socket) => {
    socket.on('error', () => {});
    socket.end(onSecondLaunch());
  });
  server.on('error', () => {});
  // It also keeps the process alive while the application only waits, such as for the user's own browser.
  server.listen(path);
  // A local socket is bound at once, or not at all.
  return server.listening ? { release: () => server.close() } : null;
}

/** In a process of its own, since the caller cannot wait for events. */
function knock(path: string): boolean {
  return (
    spawnSync(process.execPath, ['-e', KNOCK, path], { stdio: ['ignore', 'ignore', 'inherit'] }).status === 0
  );
}

function socketPath(userDataDir: string): string {
  const name = createHash('sha256').update(userDataDir).digest('hex').slice(0, 16);
  if (process.platform === 'win32') return `\\\\.\\pipe\\kestrelbay-${name}`;
  mkdirSync(userDataDir, { recursive: true, mode: 0o700 });
  const path = join(userDataDir, 'instance.sock');
  // Systems cut longer paths off.
  return path.length <= MAX_SOCKET_PATH ? path : join(tmpdir(), `kestrelbay-${name}.sock`);
}
