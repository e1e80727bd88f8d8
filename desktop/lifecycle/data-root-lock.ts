import { randomUUID } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { open, readFile, utimes, writeFile } from 'node:fs/promises';
import { hostname, uptime } from 'node:os';
import { basename, join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { isMissing } from '#base/files/json-file.js';
import { makeFolder } from '#base/files/make-folder.js';
import { rmSync } from '#base/files/rename-and-remove.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { isAtWork, readProgramName, readStartTime } from '#base/processes/process-tree.js';
import { textOf } from '#shared/values/unknown-values.js';
import { parseRecord } from '#store/records/parse-record.js';

type LockOptions = {
  dataRoot: string;
  /** Another application took over while this one stood still, as on a machine that sleeps. */
  onLost: () => void;
  /** How often the holder shows that it lives. */
  beatMs?: number;
};

const BEAT_MS = 10_000;
/** An application that was killed gives gigabytes of memory back before it is gone. */
const ENDING_MS = 2000;
const LOOK_MS = 100;

/**
 * Keeps a second application away from the same data, since each would lose lines of the other. It may have settings of
 * its own, or run on another machine that shares the folder. Rejects with what the user has to know when there is one.
 */
export async function lockDataRoot({ dataRoot, onLost, beatMs = BEAT_MS }: LockOptions): Promise<void> {
  const path = join(dataRoot, 'in-use.lock');
  // Windows takes a second to tell it, which every start would wait for.
  const startTime = process.platform === 'win32' ? null : await readStartTime(process.pid);
  const program = basename(process.execPath);
  const own = JSON.stringify({ host: hostname(), pid: process.pid, startTime, program, id: randomUUID() });
  await makeFolder(dataRoot);
  try {
    await writeFile(path, own, { flag: 'wx' });
  } catch (error) {
    const { code = '' } = error as NodeJS.ErrnoException;
    if (code === 'EPERM' || code === 'EACCES') {
      throw new Error(
        `Kestrelbay may not write to ${dataRoot}. If that folder belongs to another account of this computer, name one of your own in the variable KESTRELBAY_DATA_ROOT.`,
        { cause: error },
      );
    }
    if (code !== 'EEXIST') throw error;
    const host = await findHolder(path, beatMs);
    if (host !== null) {
      const place = host === hostname() ? '' : `, on the computer "${host}",`;
      throw new Error(
        `Another Kestrelbay${place} is working with the data in ${dataRoot}. Close it first: two at once would lose what you write.`,
      );
    }
    // Of two that do this at the same moment, the slower one has the lock, and the other soon finds it lost.
    await writeFileAtomic(path, own);
  }

  const release = () => {
    // Another application may have taken over since the last beat.
    if (existsSync(path) && readFileSync(path, 'utf8') === own) rmSync(path);
  };
  process.once('exit', release);
  const timer = setInterval(async () => {
    // A shared folder may be away for a while.
    const present = await readFile(path, 'utf8').catch(() => own);
    if (present === own) {
      await utimes(path, new Date(), new Date()).catch(() => {});
      return;
    }
    clearInterval(timer);
    process.off('exit', release);
    onLost();
  }, beatMs);
  timer.unref();
}

/** The machine on which somebody uses the data; null when a crash has left the lock behind. */
async function findHolder(path: string, beatMs: number): Promise<string | null> {
  const found = await readLock(path);
  if (!found || hasEnded(found)) return null;
  if (found.host === hostname() && found.startTime) {
    for (let waitedMs = 0; waitedMs < ENDING_MS; waitedMs += LOOK_MS) {
      if (!(await isAtWork(found.pid, found.startTime))) return null;
      await delay(LOOK_MS);
    }
    return found.host;
  }
  if (found.host === hostname() && (await isOtherProgram(found))) return null;
  // Its clock may show another time than ours, so only a change tells that it lives.
  for (let waitedMs = 0; waitedMs < 2.5 * beatMs; waitedMs += beatMs / 10) {
    await delay(beatMs / 10);
    const present = await readLock(path);
    if (!present) return null;
    if (present.beatAt !== found.beatAt) return present.host;
  }
  return null;
}

type FoundLock = { host: string; pid: number; startTime: string; program: string; beatAt: number };

async function readLock(path: string): Promise<FoundLock | null> {
  try {
    // Over a network, only opening a file brings its newest state.
    const file = await open(path);
    try {
      const { host, pid, startTime, program } = parseRecord(await file.readFile('utf8')) ?? {};
      const { mtimeMs } = await file.stat();
      return {
        host: String(host),
        pid: Number(pid),
        startTime: textOf(startTime),
        program: textOf(program),
        beatAt: mtimeMs,
      };
    } finally {
      await file.close();
    }
  } catch (error) {
    if (isMissing(error)) return null;
    throw error;
  }
}

/** Windows ends the application with the session, and soon gives its number to somebody else. */
async function isOtherProgram({ pid, program }: FoundLock): Promise<boolean> {
  const present = program && (await readProgramName(pid));
  return Boolean(present) && present !== program;
}

/** Tells of this machine's own processes only, and not all: others may have got the number since. */
function hasEnded({ host, pid, beatAt }: FoundLock): boolean {
  if (host !== hostname()) return false;
  if (beatAt < Date.now() - uptime() * 1000) return true;
  try {
    process.kill(pid, 0);
    return false;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'ESRCH';
  }
}
