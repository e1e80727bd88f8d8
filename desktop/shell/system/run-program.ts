import { execFile, spawn } from 'node:child_process';

export type ProgramCall = {
  command: string;
  args: string[];
  env?: Record<string, string>;
  /** For programs of Windows that read quotation marks in their own way: the arguments hold all that they need. */
  isQuoted?: boolean;
  /** Ends the program, as if it had failed. */
  signal?: AbortSignal;
};
type ProgramResult = { exitCode: number; output: string };

/** Openers report a missing program within this time; later they only wait for the program to end. */
const PATIENCE_MS = 5000;

/** Rejects only when the program cannot be started. */
export function runProgram({ command, args, env, isQuoted, signal }: ProgramCall): Promise<ProgramResult> {
  return new Promise((resolve, reject) => {
    const options = {
      encoding: 'utf8',
      env: { ...process.env, ...env },
      windowsVerbatimArguments: isQuoted,
      signal,
    } as const;
    execFile(command, args, options, (error, output) => {
      if (signal?.aborted) resolve({ exitCode: 1, output: '' });
      else if (error && typeof error.code === 'string') reject(error);
      else resolve({ exitCode: Number(error?.code ?? 0), output });
    });
  });
}

/**
 * Starts a program that may stay open, such as a browser. Rejects when it fails soon; one that still runs
 * then has done its work.
 */
export function startProgram({ command, args }: ProgramCall): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(command, args, { stdio: 'ignore', detached: true });
    const timer = setTimeout(() => {
      child.unref();
      resolve();
    }, PATIENCE_MS);
    child.once('error', (error) => {
      clearTimeout(timer);
      reject(error);
    });
    child.once('exit', (exitCode) => {
      clearTimeout(timer);
      if (exitCode === 0) resolve();
      else reject(new Error(`${command} failed with exit code ${exitCode}`));
    });
  });
}
