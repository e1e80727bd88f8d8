import { spawnSync } from 'node:child_process';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { hasSmallModel, linkSmallModel } from '../small-model.js';
import { type BuiltApplication, moveInto, startBuiltApplication } from './built-application.js';

const folder = await mkdtemp(join(tmpdir(), 'left-'));
const home = await moveInto(folder);
const modelsDir = join(home.dataRoot, 'local-models');
await mkdir(join(home.dataRoot, 'users', 'alice'), { recursive: true });
await mkdir(modelsDir);
await writeFile(join(home.userDataDir, 'settings.json'), JSON.stringify({ activeProfileId: 'alice' }));

let application: BuiltApplication | undefined;
afterAll(async () => {
  await application?.quit();
  await rm(folder, { recursive: true, maxRetries: 3 });
});

/** Those that have ended count no more, though nobody may have taken notice. */
function listProcesses(): { pid: string; parent: string }[] {
  const { stdout } = spawnSync('ps', ['-A', '-o', 'pid=,ppid=,stat='], { encoding: 'utf8' });
  const rows = stdout
    .trim()
    .split('\n')
    .map((line) => line.trim().split(/\s+/));
  return rows.flatMap(([pid = '', parent = '', state = '']) =>
    state.startsWith('Z') ? [] : { pid, parent },
  );
}

test.skipIf(process.platform === 'win32')(
  'what an application was doing ends with it, however busy, and holds up no other start',
  async () => {
    application = startBuiltApplication(home);
    const api = await application.connect();
    await api('/scheduled-tasks-execution', { enabled: true });
    const code = "kestrelbay.write('begun', ''); for (;;);";
    const { task } = await (
      await api('/scheduled-tasks', { name: 'Endless', code, schedule: '0 6 * * *' })
    ).json();
    api(`/scheduled-tasks/${task.id}/run`, {}).catch(() => {});
    await vi.waitFor(async () =>
      expect((await api(`/scheduled-tasks/${task.id}/output-content/begun`)).ok).toBe(true),
    );
    if (hasSmallModel) {
      await linkSmallModel(modelsDir);
      expect((await api('/local-models/load', { filename: 'small.gguf' })).ok).toBe(true);
    }
    const own = String(application.pid);
    const children = listProcesses().filter(({ parent }) => parent === own);
    expect(children.length).toBeGreaterThanOrEqual(hasSmallModel ? 2 : 1);

    await application.pullThePlug();
    application = startBuiltApplication(home);
    await application.connect();
    await vi.waitFor(() => {
      const running = listProcesses().map(({ pid }) => pid);
      expect(children.filter(({ pid }) => running.includes(pid))).toEqual([]);
    });
  },
);
