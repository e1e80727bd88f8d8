import { afterAll, expect, test, vi } from 'vitest';
import script from '../../../src/frontend/src/scheduled-tasks/default-task-script.js?raw';
import { startTestServer } from '../../server/test-server.js';
import { startFakeProvider } from '../fake-provider.js';

const provider = await startFakeProvider();
afterAll(provider.stop);
for (const [name, address] of Object.entries(provider.env)) vi.stubEnv(name, address);
const { get, post, patch, request } = await startTestServer({
  settings: { anthropicApiKey: 'a', preferredModel: 'claude-sonnet-5', scheduledTasksExecutionEnabled: true },
});

const api = (path: string) =>
  `await (await fetch(\`http://127.0.0.1:\${process.env.PORT}/api/${path}\`)).json()`;

/** What the screen proposes, with the script that a model writes who has read what a task can do. */
test.each([
  {
    wish: 'Every Friday at six, write down what I have finished this week.',
    schedule: '0 18 * * 5',
    code: `const { todos } = ${api('todos?status=done')};
const weekAgo = new Date(Date.now() - 7 * 864e5).toISOString();
return kestrelbay.llm('Sum up: ' + todos.filter((todo) => todo.completedAt > weekAgo).map((todo) => todo.text));`,
    needs: 'Varnished the mast',
  },
  {
    wish: 'Each morning, pick one old idea of mine and tell me how to begin.',
    schedule: '0 8 * * *',
    code: `const { ideas } = ${api('ideas')};
return kestrelbay.llm('How do I begin with this? ' + ideas.at(-1).summary);`,
    needs: 'A boat that steers itself',
  },
  {
    wish: 'On the first of the month, list the projects that have gone quiet.',
    schedule: '0 9 1 * *',
    code: `const projects = ${api('projects/list')};
const oldestFirst = projects.toSorted((a, b) => (a.lastOpenedAt ?? a.createdAt) > (b.lastOpenedAt ?? b.createdAt) ? 1 : -1);
return kestrelbay.llm('Which have gone quiet? ' + oldestFirst.map(({ name }) => name));`,
    needs: 'Boathouse',
  },
])('“$wish” is about what the user has', async ({ wish, schedule, code, needs }) => {
  const { id } = (await post('/todos', { text: 'Varnished the mast' })).body.todo;
  await post(`/todos/${id}/complete`, {});
  await post('/ideas', { summary: 'A boat that steers itself' });
  await post('/projects/create', { projectName: 'Boathouse' });

  provider.reset();
  provider.reply([{ tool: 'create_scheduled_task', arguments: { name: wish, schedule, code } }]);
  provider.reply('It is written. Switch it on when you like it.');
  const turn = await request('/lumora-global/stream', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({
      conversationId: 'tasks',
      currentView: 'scheduledTasks',
      message: `Write a scheduled task for me: ${wish}`,
    }),
  });
  await turn.text();
  const task = (await get('/scheduled-tasks')).body.tasks.find(({ name }: { name: string }) => name === wish);
  await patch(`/scheduled-tasks/${task.id}`, { enabled: true });

  provider.reset();
  provider.reply('You did well.');
  const { run } = (await post(`/scheduled-tasks/${task.id}/run`)).body;
  expect(run).toMatchObject({ status: 'success', outputPreview: 'You did well.' });
  expect(JSON.stringify(provider.requests.at(-1)?.body)).toContain(needs);
});

test('the script that a new task begins with runs as it stands', async () => {
  provider.reset();
  provider.reply('A fine day for soup.');
  const { task } = (await post('/scheduled-tasks', { name: 'Fridge', schedule: '0 6 * * *', code: script }))
    .body;
  const { run } = (await post(`/scheduled-tasks/${task.id}/run`)).body;
  expect(run).toMatchObject({ status: 'success', outputFiles: [{ name: 'today.json' }] });
  expect(run.outputPreview).toContain('A fine day for soup.');
});
