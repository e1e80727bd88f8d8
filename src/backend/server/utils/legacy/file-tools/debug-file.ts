import { appendFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';

/** Notes a step in the user's home folder. Never hand it what a file holds: the log is as readable as any other file. */
export function log(...values: unknown[]): void {
  const text = values.map((value) => (typeof value === 'string' ? value : JSON.stringify(value))).join(' ');
  try {
    appendFileSync(join(homedir(), 'file-system-utils-debug.log'), `[${new Date().toISOString()}] ${text}\n`);
  } catch (error) {
    console.error('Logging to file-system-utils-debug.log failed:', error);
  }
}
