import { type ChildProcess, execFile, spawnSync } from 'node:child_process';
import { readFile } from 'node:fs/promises';
import { promisify } from 'node:util';

const runFile = promisify(execFile);

/**
 * Ends a program and all that it has started itself, at once or by asking it to end. On Windows there is only the first.
 * Elsewhere the program must have been started `detached`, which makes them all one group.
 */
export function endProcessTree(child: ChildProcess, signal: 'SIGTERM' | 'SIGKILL'): void {
  const { pid, exitCode, signalCode } = child;
  if (!pid) return;
  const hasEnded = exitCode !== null || signalCode !== null;
  // What it has started may go on without it. While it does, the system gives the number to nobody else.
  if (hasEnded && isAlive(pid)) return;
  if (!endTree(pid, signal) && !hasEnded) child.kill(signal);
}

/**
 * Ends what an earlier run of the application has left behind, unless the number belongs to another program by now.
 * Answers whether there was something to end.
 */
export async function endLeftTree(pid: number, startTime: string): Promise<boolean> {
  return (await readStartTime(pid)) === startTime && endTree(pid, 'SIGKILL');
}

/** Tells a program from a later one with the same number; null when there is none. The form is the system's own. */
export async function readStartTime(pid: number): Promise<string | null> {
  return (await readProgram(pid))?.startTime ?? null;
}

/**
 * Whether this very program still works. One that was killed keeps its number until whoever has started it takes notice,
 * which may be never.
 */
export async function isAtWork(pid: number, startTime: string): Promise<boolean> {
  const program = await readProgram(pid);
  return program?.startTime === startTime && !program.hasEnded;
}

/** The file that a program was started from, such as "node.exe"; null where only its start time can tell programs apart. */
export async function readProgramName(pid: number): Promise<string | null> {
  if (process.platform !== 'win32') return null;
  try {
    const args = ['/fi', `PID eq ${pid}`, '/fo', 'csv', '/nh'];
    const { stdout } = await runFile('tasklist.exe', args, { windowsHide: true });
    return /^"([^"]+)","\d+"/m.exec(stdout)?.[1] ?? null;
  } catch {
    return null;
  }
}

type Program = { startTime: string; hasEnded: boolean };

async function readProgram(pid: number): Promise<Program | null> {
  try {
    return await PROGRAM_READERS[
      process.platform === 'linux' || process.platform === 'win32' ? process.platform : 'other'
    ](pid);
  } catch {
    return null;
  }
}

/** The states of programs that only wait to be taken notice of. */
const ENDED = /^[ZX]/;

const PROGRAM_READERS = {
  async linux(pid: number): Promise<Program> {
    const [stat, boot] = await Promise.all(
      [`/proc/${pid}/stat`, '/proc/sys/kernel/random/boot_id'].map((path) => readFile(path, 'utf8')),
    );
    // The second field is the program's name, in parentheses, and can hold anything.
    const fields = stat!.slice(stat!.lastIndexOf(')') + 2).split(' ');
    return { startTime: `${boot!.trim()}/${fields[19]}`, hasEnded: ENDED.test(fields[0]!) };
  },
  async win32(pid: number): Promise<Program | null> {
    const script = `(Get-Process -Id ${pid} -ErrorAction Stop).StartTime.ToFileTimeUtc()`;
    const { stdout } = await runFile('powershell.exe', ['-NoProfile', '-Command', script], {
      windowsHide: true,
    });
    return stdout.trim() ? { startTime: stdout.trim(), hasEnded: false } : null;
  },
  async other(pid: number): Promise<Program | null> {
    const env = { ...process.env, LC_ALL: 'C', TZ: 'UTC' };
    const { stdout } = await runFile('ps', ['-o', 'stat=,lstart=', '-p', String(pid)], { env });
    const [, state, startTime] = /^\s*(\S+)\s+(\S.*?)\s*$/.exec(stdout) ?? [];
    return state && startTime ? { startTime, hasEnded: ENDED.test(state) } : null;
  },
};

function endTree(pid: number, signal: NodeJS.Signals): boolean {
  if (process.platform === 'win32') {
    const options = { windowsHide: true, stdio: 'ignore' } as const;
    return spawnSync('taskkill.exe', ['/pid', String(pid), '/T', '/F'], options).status === 0;
  }
  try {
    return process.kill(-pid, signal);
  } catch {
    return false;
  }
}

function isAlive(pid: number): boolean {
  try {
    return process.kill(pid, 0);
  } catch (error) {
    // It lives, and belongs to somebody else.
    return (error as NodeJS.ErrnoException).code === 'EPERM';
  }
}
