import { expect, test } from 'vitest';
import { createTestStore } from '#store/test-store.js';
import { findTurnMemories, openTurnNodes } from './turns-of-canvas.js';

const { memory } = await createTestStore().open();

const at = (minute: number) => new Date(Date.UTC(2026, 4, 1, 10, minute)).toISOString();
const asked = (id: string, minute: number, userMessage: string, data = {}) => ({
  ...{ id, type: 'claudeInput', position: { x: 0, y: minute } },
  data: { userMessage, timestamp: at(minute), interactionState: 'sent', ...data },
});
const answered = (id: string, minute: number, content: string, data = {}) => ({
  ...{ id, type: 'claudeResponse', position: { x: 0, y: minute } },
  data: { content, timestamp: at(minute), ...data },
});
const remember = (minute: number, type: string, content: string, ...tags: string[]) =>
  memory.addMemory({
    ...{ type, content, timestamp: at(minute) },
    tags: ['source:kestrelbay', 'conversation:sea', ...tags],
  });

test('what early versions have remembered is found by the nodes that show it, and they by it', async () => {
  await memory.saveGraphDefinition('sea', {
    nodes: [
      asked('q1', 1, 'Yes'),
      answered('a1', 1, 'Then at noon.', { turnId: 't1' }),
      asked('q2', 30, 'Yes'),
      answered('a2', 30, 'Fine.'),
      asked('q3', 40, 'Yes', { turnIds: ['t3', 't4'] }),
      answered('a3', 40, 'Then not.', { turnId: 't3' }),
    ],
    edges: [
      { id: 'e1', source: 'q1', target: 'a1' },
      { id: 'e2', source: 'q2', target: 'a2' },
      { id: 'e3', source: 'q3', target: 'a3' },
    ],
  });
  const first = await remember(1, 'conversation', 'User: Yes\n\nAssistant: Then at noon.');
  const gone = await remember(29, 'conversation', 'User: Yes\n\nAssistant: It is 4711.');
  const messages = [
    await remember(30, 'chat', 'Yes', 'speaker:user'),
    await remember(30, 'chat', 'Fine.', 'speaker:assistant'),
  ];
  const late = await remember(40, 'conversation', 'User: Yes\n\nAssistant: Then not.', 'turn:t3');

  const find = async (...turnIds: string[]) =>
    (await findTurnMemories(memory, 'sea', turnIds)).map(({ id }) => id);
  expect(await find('t1')).toEqual([first.id]);
  expect(await find('a2')).toEqual(messages.map(({ id }) => id));
  expect(await find('t3', 't4')).toEqual([late.id]);
  // It is on the canvas no more.
  expect(await find(gone.id)).toContain(gone.id);

  const listNodes = await openTurnNodes(memory, 'sea');
  expect([listNodes('t1', true), listNodes('a2', false), listNodes('t4', true)]).toEqual([
    ['q1', 'a1'],
    ['a2', 'q2'],
    ['q3'],
  ]);
});
