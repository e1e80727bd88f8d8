import { expect, test, vi } from 'vitest';
import { createTestClock } from '../../src/backend/base/clock/clock.js';
import { createChangeRegistry } from '../utils/agents/change-registry/change-registry.js';
import { createWindowTopics } from '../utils/system/window-topics/window-topics.js';
import { createAnswerReloader } from './reload-answers.js';

test('hundreds of changes at once have each window ask once', async () => {
  const clock = createTestClock();
  const windowTopics = createWindowTopics();
  const changeRegistry = createChangeRegistry({ clock });
  const reloadAnswers = createAnswerReloader({ windowTopics, changeRegistry, clock });
  const hear = vi.fn();
  windowTopics.follow('changed-answers', hear);

  for (let count = 0; count < 300; count++) changeRegistry.recordChange('todos', `Added ${count}`);
  changeRegistry.recordChange('constructor');
  reloadAnswers('/api/notifications');
  await clock.advance(1000);
  changeRegistry.recordChange('projects');
  await clock.advance(1000);
  expect(hear.mock.calls).toEqual([[['/api/todos', '/api/notifications']], [['/api/projects/list']]]);
});
