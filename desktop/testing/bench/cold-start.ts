import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import type { Measure } from './measures.js';
import { selectProfile } from './select-profile.js';

const STARTS = 5;
const PATIENCE_MS = 30_000;

/** From the start of the built application's process to its first answer, on a profile with all the memories. */
export async function measureColdStart(memoryPath: string): Promise<Measure[]> {
  const profileDir = dirname(memoryPath);
  const dataRoot = resolve(profileDir, '..', '..');
  selectProfile(profileDir);

  const times: number[] = [];
  for (let start = 0; start < STARTS; start++) times.push(await startOnce(join(dataRoot, 'logs')));
  const median = times.sort((a, b) => a - b)[Math.floor(STARTS / 2)]!;
  return [{ name: 'cold start to the first answer', value: median, unit: 'ms', target: 1000 }];
}

async function startOnce(logsDir: string): Promise<number> {
  const startedAt = performance.now();
  const application = spawn(
    process.execPath,
    [join(process.env.BUILT_APPLICATION!, 'dist', 'desktop', 'main.js')],
    {
      stdio: 'ignore',
      // No window opens on the screen of whoever measures.
      env: { ...process.env, KESTRELBAY_BROWSER: '' },
    },
  );
  const ended = once(application, 'exit');
  while (!(await answersHealth(logsDir))) {
    if (performance.now() - startedAt > PATIENCE_MS) {
      application.kill();
      throw new Error('The application did not start');
    }
    await delay(5);
  }
  const time = performance.now() - startedAt;
  application.kill();
  await ended;
  return time;
}

async function answersHealth(logsDir: string): Promise<boolean> {
  try {
    const port = readFileSync(join(logsDir, 'server-port'), 'utf8');
    return (await fetch(`http://127.0.0.1:${port}/api/health`)).ok;
  } catch {
    return false;
  }
}
