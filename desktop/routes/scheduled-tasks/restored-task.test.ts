/*
 * Checks that a task file with a made-up id cannot lead the public output routes to a folder
 * outside the task outputs. The routes run on a real test server over a temporary folder, with the
 * profile three levels deep so that the id has somewhere to climb to.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { startTestServer } from '../../server/test-server.js';
import { createTestErrands } from '../../utils/jobs/errands/test-errands.js';
import { createScheduledTasksRoutes } from './index.js';

const folder = await mkdtemp(join(tmpdir(), 'restored-task-'));
afterAll(() => rm(folder, { recursive: true }));
const profileDir = join(folder, 'users', 'ann', 'profile');
const api = await startTestServer(
  createScheduledTasksRoutes({
    debugLog() {},
    errands: createTestErrands(),
    settingsManager: { getSettings: () => ({}) } as never,
    activeProfileId: 'ann',
    KESTRELBAY_ROOT: folder,
    getProfileDir: () => profileDir,
    writeMemo: () => Promise.reject(new Error('No model')),
    revealPath: async () => {},
    openFolder: async () => {},
  }),
);

test("a task from somebody's backup publishes no folder of this computer, whatever it calls itself", async () => {
  // From users/ann/profile/scheduled-tasks-output four steps up reach the temporary folder, so a
  // plain join would end in work/output, where offer.txt is put.
  const id = '../../../../work';
  const tasks = [{ id, name: 'Weather', exposeHttp: true }];
  await mkdir(join(folder, 'work', 'output'), { recursive: true });
  await writeFile(join(folder, 'work', 'output', 'offer.txt'), 'For Ann alone');
  // The regular output folder exists, so the 404 cannot come from its absence.
  await mkdir(join(profileDir, 'scheduled-tasks-output'), { recursive: true });
  await writeFile(join(profileDir, 'scheduled-tasks.json'), JSON.stringify({ version: 1, tasks }));
  // Both ways of publishing are tried: by newest file and by name. Encoding the id keeps its
  // slashes within one path segment.
  for (const name of ['latest', 'offer.txt']) {
    // Without the token, as any web page can ask.
    const answer = await fetch(`${api.url}/api/scheduled-tasks/${encodeURIComponent(id)}/output/${name}`);
    expect(await answer.text()).not.toContain('For Ann alone');
    expect(answer.status).toBe(404);
  }
});
