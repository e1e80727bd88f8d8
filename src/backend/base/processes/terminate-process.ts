import { spawnSync } from 'node:child_process';
import { isRecord } from '#shared/values/unknown-values.js';

type ProcessClass = 'missing' | 'in-process' | 'stale' | 'external';

type RunProgram = (
  command: string,
  args: string[],
  options: { windowsHide: true; stdio: 'ignore' },
) => unknown;

type TerminateOptions = { currentPid?: number; platform?: NodeJS.Platform; runProgram?: RunProgram };

/** What a kept handle stands for. Only an `external` one is a live child that may be ended. */
export function classifyManagedProcess(handle: unknown, currentPid = process.pid): ProcessClass {
  if (!isRecord(handle)) return 'missing';
  const { kind, pid, exitCode, signalCode, kill } = handle;
  if (kind === 'in-process') return 'in-process';
  if (!Number.isInteger(pid) || Number(pid) <= 0) return 'stale';
  if (pid === currentPid) return 'in-process';
  const hasEnded = (exitCode ?? null) !== null || (signalCode ?? null) !== null;
  // The system may have given the identifier of an ended child to a stranger's process.
  return hasEnded || typeof kill !== 'function' ? 'stale' : 'external';
}

/** Ends the process at once when it is a live child; throws when that fails. */
export function terminateManagedProcess(
  handle: unknown,
  { currentPid, platform = process.platform, runProgram = spawnSync }: TerminateOptions = {},
): ProcessClass {
  const processClass = classifyManagedProcess(handle, currentPid);
  if (processClass !== 'external') return processClass;

  const child = handle as { pid: number; kill(signal: NodeJS.Signals): unknown };
  if (platform === 'win32') {
    // A signal there would leave the child's own children running.
    runProgram('taskkill.exe', ['/pid', String(child.pid), '/T', '/F'], {
      windowsHide: true,
      stdio: 'ignore',
    });
  } else {
    child.kill('SIGKILL');
  }
  return processClass;
}
