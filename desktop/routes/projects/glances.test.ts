/*
 * Checks the glances over a real profile server: graphs are saved through the API, and the answer
 * must follow them, also after a later save.
 */
import { expect, test } from 'vitest';
import { CONTINUATION_SENTENCE } from '#shared/chat/continuation.js';
import { startProfileServer } from './test-profile-server.js';

const { get, post } = await startProfileServer();
const create = async (projectName: string) => (await post('/projects/create', { projectName })).body;
const ask = (userMessage: string, y: number, timestamp?: string) => ({
  type: 'claudeInput',
  position: { x: 0, y },
  data: { userMessage, timestamp },
});
const answer = { type: 'claudeResponse', data: { content: 'In March.' } };
const save = (graphId: string, nodes: object[]) =>
  post('/persist-graph', { graphId, graph: { nodes, edges: [] } });

// Time goes before place: the maple question stands above the one on roses but is a day younger,
// so it wins. The continuation sentence is younger still, yet is not shown as the user's words.
// Without times, the lower question wins, 400 over 0. A project without messages is absent.
test('tells what the user has said last in each project, also after a change', async () => {
  const garden = await create('Garden');
  const imported = await create('Imported');
  await create('Nothing said');
  await save(garden.primaryGraphId, [
    ask('When do I\n prune the maple?', 0, '2026-02-01T08:00:00Z'),
    ask('And the roses?', 400, '2026-01-31T08:00:00Z'),
    ask(CONTINUATION_SENTENCE, 900, '2026-02-02T08:00:00Z'),
    ask('', 1200),
    answer,
  ]);
  await save(imported.primaryGraphId, [ask('Second', 400), ask('First', 0)]);
  const glances = {
    [garden.id]: { messageCount: 3, lastWords: 'When do I prune the maple?' },
    [imported.id]: { messageCount: 2, lastWords: 'Second' },
  };
  expect((await get('/projects/glances')).body).toEqual(glances);

  // The new graph replaces the old one, so the count falls from 2 to 1 and does not rise to 3.
  await save(imported.primaryGraphId, [ask('A third time', 800)]);
  const changed = { ...glances, [imported.id]: { messageCount: 1, lastWords: 'A third time' } };
  expect((await get('/projects/glances')).body).toEqual(changed);
});
