import { Router } from 'express';
import { expect, test } from 'vitest';
import type { PastConversation } from '#shared/memory/past-conversations.js';
import { createTestStore, toLines } from '#store/test-store.js';
import { nameAllTurns } from '../../../memory/turns-of-canvas.js';
import { startTestServer } from '../../../server/test-server.js';
import { createArchivedMemoryRoutes } from '../archived-memories.js';
import { createMemoRoutes } from './memos.js';
import { createPastConversationRoutes } from './past-conversations.js';

const stores = createTestStore();
const at = (day: number, minute: number) => new Date(2026, 4, day, 12, minute).toISOString();
const harbour = ['source:kestrelbay', 'conversation:g1', 'project:p1', 'title:Harbour'];
const whole = (id: string, timestamp: string, user: string, assistant: string) => ({
  id,
  type: 'conversation',
  content: `User: [2026-05-04 12:00] ${user}\n\nAssistant: ${assistant}`,
  timestamp,
  tags: harbour,
});
const message = (id: string, timestamp: string, speaker: string, content: string, tags: string[]) => ({
  id,
  type: 'chat',
  content,
  timestamp,
  tags: [...tags, `speaker:${speaker}`],
});
const imported = ['source:chatgpt', 'conversation:c1', 'title:boat_knot'];

const { memory: memoryManager } = await stores.open({
  'Kestrelbay/conversations/harbour.jsonl': toLines(
    whole('w1', at(4, 0), 'When does the tide turn?', 'At five.'),
    // The canvas keeps the messages of a turn once more by themselves.
    message('m1', at(4, 0), 'user', 'When does the tide turn?', harbour),
    message('m2', at(4, 0), 'assistant', 'At five.', harbour),
    whole('w2', at(4, 9), 'Sure?', 'Yes.'),
    whole('w3', at(5, 0), 'And today?', 'At six.'),
    { id: 'memo', type: 'memo', content: 'Tides', timestamp: at(5, 1), tags: harbour },
  ),
  'ChatGPT/imported/boat_knot.jsonl': toLines(
    message('i1', at(1, 0), 'user', 'Which knot\nholds? [Image 40x30]', imported),
    {
      ...message('i2', at(1, 1), 'assistant', 'A bowline.', imported),
      data: { imageRefs: [{ id: 'sediment://file_1', width: 40, height: 30 }] },
    },
    message('i3', at(1, 2), 'user', 'A bowline it is.', [...imported, 'actor:mcp-agent']),
  ),
});
const context = { memoryManager, debugLog() {} };
const api = await startTestServer(
  Router()
    .use(createPastConversationRoutes(context))
    .use(createMemoRoutes(context))
    .use(createArchivedMemoryRoutes(context)),
);

test('what was talked about is listed by conversation and day, the latest first', async () => {
  const { body } = await api.get('/past-conversations');
  expect(body).toMatchObject({
    total: 3,
    sources: { kestrelbay: 1, chatgpt: 1 },
    conversations: [
      { id: 'g1', opening: 'And today?', questionCount: 1, startedAt: at(5, 0), projectId: 'p1' },
      { id: 'g1', opening: 'When does the tide turn?', questionCount: 2, endedAt: at(4, 9) },
      { id: 'c1', title: 'boat knot', source: 'chatgpt', opening: 'Which knot holds?' },
    ],
    topics: [
      { id: 'g1', title: 'Harbour', questionCount: 3 },
      { id: 'c1', questionCount: 2 },
    ],
  });
  const found = await api.get('/past-conversations?source=chatgpt&max=1');
  expect(found.body).toMatchObject({ total: 1, conversations: [{ id: 'c1' }] });
});

test('a day is called by what the user said themselves, and else tells which AI has asked', async () => {
  const tags = ['source:kestrelbay', 'conversation:g2'];
  const byAi = [...tags, 'actor:unknown-ai'];
  const { memory } = await stores.open({
    'a.jsonl': toLines(
      message('a1', at(1, 0), 'assistant', 'Shall we?', tags),
      message('a2', at(1, 1), 'user', 'List the tides', byAi),
      message('a3', at(1, 3), 'user', 'Thanks', tags),
      message('a4', at(1, 2), 'user', 'And the moon?', tags),
      message('b1', at(2, 0), 'assistant', 'Good morning', tags),
      message('b2', at(2, 1), 'user', 'Compare them', byAi),
    ),
  });
  const { get } = await startTestServer(createPastConversationRoutes({ ...context, memoryManager: memory }));
  const { conversations } = (await get('/past-conversations')).body;
  expect(
    conversations.map(({ opening, openingAuthor }: PastConversation) => [opening, openingAuthor]),
  ).toEqual([
    ['Compare them', 'unknown-ai'],
    ['And the moon?', undefined],
  ]);
});

test('a conversation is read with each message once, and from an import a canvas can be made', async () => {
  const { body } = await api.get('/past-conversations/g1');
  expect(body.messages.map(({ text, ids }: { text: string; ids: string[] }) => [text, ids])).toEqual([
    ['When does the tide turn?', ['w1', 'm1']],
    ['At five.', ['w1', 'm2']],
    ['Sure?', ['w2']],
    ['Yes.', ['w2']],
    ['And today?', ['w3']],
    ['At six.', ['w3']],
  ]);
  expect(body).not.toHaveProperty('file');
  expect((await api.get('/past-conversations/c1')).body).toMatchObject({
    file: { source: 'ChatGPT', subfolder: 'imported', filename: 'boat_knot.jsonl' },
    messages: [
      { isUser: true },
      { isUser: false, pictures: [{ name: 'file_1', width: 40, height: 30 }] },
      { isUser: true, author: 'mcp-agent' },
    ],
  });
  expect((await api.get('/past-conversations/none')).status).toBe(404);
});

test('what the user deletes is gone everywhere, and can come back', async () => {
  await api.post('/archived-memories/archive', { ids: ['w3', 'memo'] });
  expect((await api.get('/past-conversations')).body.total).toBe(2);
  // Whoever deletes it on the canvas as well, and takes that back, has it no more in memory than before.
  const listTold = async () =>
    (await api.get('/past-conversations/g1')).body.messages.map(({ text }: { text: string }) => text);
  const turnIds = ['w2', 'w3'];
  await api.post('/past-conversations/g1/turns/forget', { turnIds });
  expect(await listTold()).toEqual(['When does the tide turn?', 'At five.']);
  await api.post('/past-conversations/g1/turns/remember', { turnIds });
  expect(await listTold()).toEqual(['When does the tide turn?', 'At five.', 'Sure?', 'Yes.']);
  expect((await api.get('/list-memos')).body.total).toBe(0);
  await api.post('/archived-memories/restore', { ids: ['w3', 'memo'] });
  expect((await api.get('/past-conversations')).body.total).toBe(3);
  expect((await api.get('/list-memos')).body.memos).toMatchObject([{ content: 'Tides' }]);
});

test('the text of a memo is changed where it is read', async () => {
  const change = (id: string, content: string) => api.put(`/memo/${id}`, { content });
  expect((await change('memo', ' Tides and winds ')).status).toBe(200);
  expect((await api.get('/list-memos')).body.memos).toMatchObject([
    { content: 'Tides and winds', timestamp: at(5, 1) },
  ]);
  expect((await change('memo', ' ')).status).toBe(400);
  // It is no memo.
  expect((await change('w1', 'Nothing was said')).status).toBe(404);
});

test('each chat on a canvas is a conversation of its own', async () => {
  const chats = { sea: ['Which boat?', 'The red one.'], hill: ['Which boots?', 'Go on', 'The high ones.'] };
  const nodes = Object.entries(chats).flatMap(([chat, texts]) =>
    texts.map((text, place) => ({
      id: `${chat}${place}`,
      type: place === texts.length - 1 ? 'gptResponse' : 'gptInput',
      data: { userMessage: text, content: text, ...(place > 0 && { turnId: `turn_${chat}0_gpt_s_1` }) },
      position: { x: 0, y: place },
    })),
  );
  const drawing = { id: 'map', type: 'svgDisplay', data: { turnId: 'turn_hill0_gpt_s_1' } };
  const edges = [
    { source: 'profile', target: 'sea0' },
    { source: 'profile', target: 'hill0' },
    { source: 'sea0', target: 'sea1' },
    { source: 'hill1', target: 'hill2' },
    { source: 'hill0', target: 'map' },
    { source: 'map', target: 'hill1' },
    // It also goes along with a question elsewhere.
    { source: 'map', target: 'sea0' },
  ];
  const tags = ['source:kestrelbay', 'conversation:g2', 'title:Trip'];
  const { memory } = await stores.open({
    'Kestrelbay/source/g2.json': JSON.stringify({ nodes: [...nodes, drawing], edges }),
    'Kestrelbay/conversations/trip.jsonl': toLines(
      { ...whole('a', at(4, 0), 'Which boat?', 'The red one.'), tags },
      { ...whole('b', at(4, 1), 'Which boots?', 'Strong ones.'), tags },
      message('b1', at(4, 1), 'user', 'Which boots?', tags),
      { ...whole('c', at(4, 2), 'Go on', 'The high ones.'), tags },
      { ...whole('d', at(4, 3), 'Which hat?', 'It was deleted there.'), tags },
    ),
  });
  await nameAllTurns(memory);
  const { get } = await startTestServer(createPastConversationRoutes({ memoryManager: memory }));
  const { conversations } = (await get('/past-conversations')).body;
  expect(conversations).toMatchObject([
    { id: 'g2', chat: '', opening: 'Which hat?', questionCount: 1 },
    { id: 'g2', opening: 'Which boots?', questionCount: 2 },
    { id: 'g2', opening: 'Which boat?', questionCount: 1 },
  ]);
  const { messages } = (await get('/past-conversations/g2')).body;
  const said = messages.filter(({ chat }: { chat: string }) => chat === conversations[1].chat);
  expect(said.map(({ text }: { text: string }) => text)).toEqual([
    ...['Which boots?', 'Strong ones.', 'Go on', 'The high ones.'],
  ]);

  const [beginning, ...others] = nodes.filter(({ id }) => id.startsWith('hill'));
  const named = { ...beginning, data: { ...beginning!.data, chatName: 'Into the hills' } };
  const sea = nodes.filter(({ id }) => id.startsWith('sea'));
  await memory.saveGraphDefinition('g2', { nodes: [...sea, named, drawing, ...others], edges });
  const listed = (await get('/past-conversations')).body.conversations;
  expect(listed.map(({ chatName }: { chatName?: string }) => chatName)).toEqual([
    undefined,
    'Into the hills',
    undefined,
  ]);
});

test('an answer that early versions have sent on is one message, without the question before it', async () => {
  const tags = ['source:kestrelbay', 'conversation:g3', 'title:Trip'];
  const asked =
    'Where do kites nest?\n\n[2026-03-04 10:01] They nest in tall beeches, near open fields and water.';
  const answer = 'They nest in tall beeches, near open fields and water.';
  const { memory } = await stores.open({
    'Kestrelbay/conversations/trip.jsonl': toLines(
      { ...whole('a', at(4, 0), asked, 'Bring a telescope.'), tags: [...tags, 'actor:unknown-ai'] },
      message('a1', at(4, 0), 'user', answer, tags),
      message('a2', at(4, 0), 'assistant', 'Bring a telescope.', tags),
    ),
  });
  const { get } = await startTestServer(createPastConversationRoutes({ memoryManager: memory }));
  const { messages } = (await get('/past-conversations/g3')).body;
  expect(messages).toMatchObject([
    { author: 'unknown-ai', text: answer },
    { isUser: false, text: 'Bring a telescope.' },
  ]);
});
