import { expect, test } from 'vitest';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { createTestStore } from '../test-store.js';
import { runAs } from './audience.js';
import { notePassage, notingPassages } from './told-passages.js';

const stores = createTestStore();

const START =
  'Gladly! From all that you have told me about the trip, I would pack this for the mountains, from the top: ';

async function openCanvas() {
  const { memory, write } = await stores.open();
  const share = (isShared: boolean) =>
    write('../projects_index.json', JSON.stringify({ projects: [{ id: 'health', isPrivate: !isShared }] }));
  await share(false);
  const answer = async (question: string, content: string) => {
    const data = await notingPassages(() => {
      notePassage('Doctor Weber says it is diabetes', { projectId: 'health' });
      return memory.findRepetition({ question, answer: content, conversationId: 'trip' });
    });
    const tags = ['source:kestrelbay', 'conversation:trip'];
    const turn = `User: ${question}\n\nAssistant: ${content}`;
    await memory.addMemory({ type: 'conversation', content: turn, tags, data });
  };
  await answer('What should I pack?', 'Pack a map, and the insulin for your diabetes.');
  await answer('Which map?', 'The blue one, it shows the springs.');
  await answer('And for the night?', `${START}the insulin for your diabetes.`);
  await answer('And for the day?', `${START}a hat.`);
  const read = async (type: string, data: JsonRecord) => {
    await memory.saveGraphDefinition('trip', { nodes: [{ id: 'n', type, data }], edges: [] });
    const graph = await runAs('outside', () => memory.loadGraphDefinition('trip'));
    return (graph as { nodes: { data: JsonRecord }[] }).nodes[0]!.data;
  };
  return { memory, share, read };
}

test.each<[string, string, JsonRecord, boolean]>([
  ['an answer', 'gptResponse', { content: 'Pack a map, and the insulin for your diabetes.' }, true],
  [
    'one that begins like another',
    'gptResponse',
    { content: `${START}the insulin for your diabetes.` },
    true,
  ],
  ['its question', 'gptInput', { userMessage: 'What should I pack?' }, true],
  ['what was made of it', 'memo', { content: 'We spoke of the diabetes.' }, true],
  ['an ordinary answer', 'gptResponse', { content: 'The blue one, it shows the springs.' }, false],
  ['an ordinary memo', 'memo', { content: 'Leave at nine, before the rain.' }, false],
  [
    'a text that was filled with it',
    'textContextBlock',
    { text: 'Rest', madeFrom: ['project:health'] },
    true,
  ],
])('%s is as private as what it repeats, for as long as that is', async (_case, type, data, isKept) => {
  const { read, share } = await openCanvas();
  const told = await read(type, data);
  if (isKept) expect(told).toEqual({ label: 'Private', isPrivate: true, content: expect.any(String) });
  else expect(told).toEqual(data);
  await share(true);
  expect(await read(type, data)).toEqual(data);
});

test('a node that was filled for the user is filled anew, and found things stay with them', async () => {
  const { memory, read } = await openCanvas();
  const surface = { keystoneBullets: ['[rule] No cake'] };
  expect(await read('contextProfile', { label: 'Me', surface })).toEqual({ label: 'Me' });
  memory.setNodeWriters({ contextProfile: async () => ({ surface: { keystoneBullets: [] } }) });
  expect(await read('contextProfile', { label: 'Me', surface })).toEqual({
    label: 'Me',
    surface: { keystoneBullets: [] },
  });
  const call = { toolName: 'memory-search', toolResult: ['Doctor Weber'], status: 'success' };
  expect(await read('toolCall', call)).toEqual({ toolName: 'memory-search', status: 'success' });
  const growing = { content: 'With your dia', streamStatus: 'streaming' };
  expect(await read('gptResponse', growing)).not.toHaveProperty('content');
});
