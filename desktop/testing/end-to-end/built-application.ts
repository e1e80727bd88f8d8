import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { AUTH_HEADER } from '../../security/api-auth.js';
import { findUserDataDir } from '../../shell/system/user-data-dir.js';
import { getPatienceMs } from '../patience.js';

export type Home = { dataRoot: string; userDataDir: string };

export type BuiltApplication = ReturnType<typeof startBuiltApplication>;

/** Gives this process, and all that it starts, a home of its own, so that nobody's real data is touched. */
export async function moveInto(folder: string): Promise<Home> {
  const dataRoot = join(folder, 'data');
  Object.assign(process.env, {
    KESTRELBAY_DATA_ROOT: dataRoot,
    HOME: folder,
    USERPROFILE: folder,
    APPDATA: folder,
    XDG_CONFIG_HOME: folder,
  });
  const userDataDir = findUserDataDir('Kestrelbay');
  await mkdir(userDataDir, { recursive: true });
  return { dataRoot, userDataDir };
}

/** Starts the application as built for the tests, from a terminal without a screen: its windows wait for a browser. */
export function startBuiltApplication({ dataRoot }: Home, env: NodeJS.ProcessEnv = {}) {
  const { BUILT_APPLICATION } = process.env;
  // Another build that lies about may be of yesterday.
  if (!BUILT_APPLICATION) throw new Error('Only browser tests and those in end-to-end/ have a fresh build');
  const application = spawn(process.execPath, [join(BUILT_APPLICATION, 'dist', 'desktop', 'main.js')], {
    stdio: ['ignore', 'pipe', 'pipe'],
    env: { ...process.env, ...env, KESTRELBAY_BROWSER: '' },
  });
  const ended = once(application, 'exit');
  let output = '';
  for (const stream of [application.stdout, application.stderr]) {
    stream.on('data', (text) => {
      output += text;
    });
  }

  async function waitFor<T>(look: () => T | Promise<T>): Promise<NonNullable<T>> {
    const deadline = performance.now() + getPatienceMs();
    for (;;) {
      const found = await look();
      if (found) return found;
      const isOver = application.exitCode !== null || output.includes('could not start its server');
      if (isOver || performance.now() > deadline)
        throw new Error(`The application did not start:\n${output}`);
      await delay(20);
    }
  }

  /** Finds the API as other programs of the user do. What an earlier start left there leads nowhere. */
  async function findApi() {
    try {
      const [port, token] = await Promise.all(
        ['server-port', 'server-auth'].map((name) => readFile(join(dataRoot, 'logs', name), 'utf8')),
      );
      const call = (path: string, body?: object) =>
        fetch(`http://127.0.0.1:${port}/api${path}`, {
          headers: { [AUTH_HEADER]: token!, 'Content-Type': 'application/json' },
          ...(body && { method: 'POST', body: JSON.stringify(body) }),
        });
      return (await call('/settings')).ok ? call : null;
    } catch {
      return null;
    }
  }

  return {
    pid: application.pid!,
    /** Where a browser opens the window that waits now. It serves once. */
    findWindow: () => waitFor(() => /.*waits for you at (\S+)/s.exec(output)?.[1]),
    /** Answers how to call the API: with a path, and a body for what is to be posted. There is none without a profile. */
    connect: () => waitFor(findApi),
    async quit(): Promise<void> {
      application.kill();
      await ended;
    },
    /** Ends it as a power cut does: it can finish nothing. */
    async pullThePlug(): Promise<void> {
      application.kill('SIGKILL');
      await ended;
    },
  };
}
