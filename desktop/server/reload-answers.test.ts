import { Router } from 'express';
import { expect, test, vi } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { createChangeRegistry } from '../utils/agents/change-registry/change-registry.js';
import { createWindowTopics } from '../utils/system/window-topics/window-topics.js';
import { createAnswerReloader, reloadAfterChanges } from './reload-answers.js';
import { startTestServer } from './test-server.js';

test('however much changes at once, each window asks once', async () => {
  // It is set back an hour in between, which nobody may have to wait for.
  let setBackMs = 0;
  const testClock = createTestClock();
  const clock = { ...testClock, now: () => testClock.now() - setBackMs };
  const windowTopics = createWindowTopics();
  const changeRegistry = createChangeRegistry({ clock });
  const reloadAnswers = createAnswerReloader({ windowTopics, changeRegistry, clock });
  const hear = vi.fn();
  windowTopics.follow('changed-answers', hear);
  const heard = () => hear.mock.calls.splice(0).map(([beginnings]) => beginnings);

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

test('each request that has changed something reaches the windows, whatever feature it belongs to', async () => {
  const reloadAnswers = vi.fn();
  const router = Router()
    .use(reloadAfterChanges(reloadAnswers))
    .all('/api/{*path}', (req, res) => void res.status(req.body?.isRefused ? 400 : 200).json({}));
  const { get, post, put } = await startTestServer(router, { mountAt: '/' });
  await get('/api/boats');
  await post('/api/boats', { isRefused: true });
  await post('/api/persist-graph');
  await put('/api/notebook/pages/1');
  expect(reloadAnswers).not.toHaveBeenCalled();
  await post('/api/boats');
  expect(reloadAnswers.mock.calls).toEqual([['']]);
});
