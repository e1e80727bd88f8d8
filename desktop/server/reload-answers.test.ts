import { mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Router } from 'express';
import { afterAll, expect, test, vi } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { appendJsonLine } from '#base/files/json-lines.js';
import { rm } from '#base/files/rename-and-remove.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import type { ChangedAnswers } from '#shared/application/window-topics.js';
import { createChangeRegistry } from '../utils/agents/change-registry/change-registry.js';
import { createWindowTopics } from '../utils/system/window-topics/window-topics.js';
import { createAnswerReloader, reloadAfterChanges } from './reload-answers.js';
import { startTestServer } from './test-server.js';

const folder = await mkdtemp(join(tmpdir(), 'reload-'));
afterAll(() => rm(folder, { recursive: true }));

function startReloader(clock: ReturnType<typeof createTestClock>) {
  const profileRoot = join(folder, 'ann');
  const windowTopics = createWindowTopics();
  const changeRegistry = createChangeRegistry({ clock });
  const reloadAnswers = createAnswerReloader({
    profileRoot,
    applicationFolders: [folder],
    windowTopics,
    changeRegistry,
    clock,
  });
  const hear = vi.fn<(event: unknown) => void>();
  windowTopics.follow('changed-answers', hear);
  const listHeard = () => hear.mock.calls.splice(0).map(([event]) => event as ChangedAnswers);
  /** Which of these answers a window asks for again, after all that has changed. */
  const listReloaded = async (paths: string[]) => {
    await clock.advance(2000);
    const startsWithOne = (path: string, beginnings: string[]) =>
      beginnings.some((beginning) => path.startsWith(beginning));
    const heard = listHeard();
    return paths.filter((path) =>
      heard.some((event) => startsWithOne(path, event.beginnings) && !startsWithOne(path, event.unchanged)),
    );
  };
  return { profileRoot, changeRegistry, reloadAnswers, listHeard, listReloaded };
}

test('however much changes at once, each window asks once', async () => {
  // It is set back an hour in between, which nobody may have to wait for.
  let setBackMs = 0;
  const testClock = createTestClock();
  const clock = { ...testClock, now: () => testClock.now() - setBackMs };
  const { changeRegistry, reloadAnswers, listHeard } = startReloader(clock);
  const heard = () => listHeard().map(({ beginnings }) => beginnings);

  for (let count = 0; count < 300; count++) changeRegistry.recordChange('todos', `Added ${count}`);
  // Somebody types.
  changeRegistry.recordChange('notebook', 'Updated page');
  reloadAnswers('/api/bio/', '/api/fs/');
  reloadAnswers('/api/fs/');
  await clock.advance(100);
  expect(heard()).toEqual([[''], ['/api/bio/', '/api/fs/']]);

  setBackMs = 60 * 60 * 1000;
  // Only what is named is worth another question at once.
  changeRegistry.recordChange('todos');
  reloadAnswers('/api/bio/');
  await clock.advance(900);
  expect(heard()).toEqual([['/api/bio/']]);
  await clock.advance(100);
  expect(heard()).toEqual([['']]);
});

test('what takes long to list is asked for again only when something of it was written', async () => {
  const clock = createTestClock();
  const { profileRoot, reloadAnswers, ...windows } = startReloader(clock);
  const listReloaded = () => {
    reloadAnswers('');
    return windows.listReloaded(['/api/media/library', '/api/past-conversations', '/api/todos']);
  };
  await writeFileAtomic(join(profileRoot, 'todos.json'), '[]');
  expect(await listReloaded()).toEqual(['/api/todos']);
  await appendJsonLine(join(profileRoot, 'memories', 'ChatGPT', 'a.jsonl'), { content: 'Boats' });
  expect(await listReloaded()).toEqual(['/api/past-conversations']);
  await writeFileAtomic(join(profileRoot, 'projects', 'boats', 'images', 'a.png'), 'image');
  expect(await listReloaded()).toEqual(['/api/media/library']);
  await rm(join(profileRoot, 'projects'), { recursive: true });
  expect(await listReloaded()).toEqual(['/api/media/library']);
  await writeFileAtomic(join(folder, 'settings.json'), '{}');
  expect(await listReloaded()).toEqual([]);
  await writeFileAtomic(join(folder, 'linked', 'a.jsonl'), '');
  expect(await listReloaded()).toEqual(['/api/media/library', '/api/past-conversations', '/api/todos']);
});

test('a request reloads what it may have changed, whatever feature it belongs to', async () => {
  const clock = createTestClock();
  const { profileRoot, reloadAnswers, listReloaded } = startReloader(clock);
  const files: Record<string, string> = { '/api/todos': 'todos.json', '/api/timeline/events': 'memories/a' };
  const router = Router()
    .use(reloadAfterChanges(reloadAnswers))
    .all('/api/{*path}', async (req, res) => {
      const file = files[req.path];
      if (file && req.method !== 'GET') await writeFileAtomic(join(profileRoot, file), '[]');
      res.status(req.body?.isRefused ? 400 : 200).json({});
    });
  const { get, post, put } = await startTestServer(router, { mountAt: '/' });
  const shown = ['/api/boats', '/api/jobs', '/api/jobs/dream/stats', '/api/notifications', '/api/todos'];

  await get('/api/boats');
  await post('/api/boats', { isRefused: true });
  await post('/api/persist-graph');
  await post('/api/memory-search/further');
  await put('/api/notebook/pages/1');
  expect(await listReloaded(shown)).toEqual([]);
  await post('/api/boats');
  expect(await listReloaded(shown)).toEqual(['/api/boats', '/api/jobs', '/api/notifications']);
  await post('/api/notifications/clear');
  expect(await listReloaded(shown)).toEqual(['/api/notifications']);
  await post('/api/todos');
  expect(await listReloaded(shown)).toEqual(['/api/boats', '/api/todos']);
  // The work itself is shown beside what it has made of the memories.
  await post('/api/timeline/events');
  expect(await listReloaded(shown)).toEqual(['/api/boats', '/api/jobs', '/api/jobs/dream/stats']);
});
