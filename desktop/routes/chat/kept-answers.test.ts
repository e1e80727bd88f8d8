import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { expect, test } from 'vitest';
import { startChatServer } from './chat-test-server.js';
import type { ChatContext } from './chat-toolkit.js';

const memories = [
  { content: 'User: Tell me a story\n\nAssistant: An old one.', tags: ['turn:t0'] },
  { content: 'User: [2026-05-01 10:00] Tell me a story\n\nAssistant: A new one.', tags: ['turn:t1'] },
  { content: `User: Tell me a saga\n\nAssistant: ${'x'.repeat(6000)}`, tags: ['turn:t3'] },
  { content: 'User: And you all?\n\nAssistant: One of three.', tags: ['turn:table', 'run:r'] },
].map((memory, id) => ({ ...memory, id: String(id), type: 'conversation' }));

const { stream, request, provider, savedTurns } = await startChatServer(
  {},
  { memoryManager: { getConversation: async () => memories } as unknown as ChatContext['memoryManager'] },
);

const lost = { turnId: 't1', graphId: 'trip' };
const ask = (body: object) =>
  request('/chat/answers', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });

test('a window that comes back is told of its answer from the first event on', async () => {
  provider.reply('Once upon a time.');
  const messages = [{ role: 'user', content: 'Tell me a story' }];
  const events = await stream('/claude-chat/stream', { messages, turnId: 't2' });
  expect(events.at(-1)).toMatchObject({ type: 'done' });
  expect(await stream('/chat/answers', { ...lost, turnId: 't2' })).toEqual(events);
});

test('answers that are kept for their windows hold on to none of the pictures that were sent', async () => {
  setFlagsFromString('--expose-gc');
  const measureMb = async () => {
    provider.reset();
    savedTurns.length = 0;
    // What a connection leaves behind goes a moment later.
    await new Promise((resolve) => setTimeout(resolve, 50));
    runInNewContext('gc')();
    return process.memoryUsage().heapUsed / 2 ** 20;
  };
  const data = 'iVBO'.repeat(2 ** 20);
  const picture = { type: 'image', source: { type: 'base64', media_type: 'image/png', data } };
  const send = async (turnId: string) => {
    provider.reply('A bay.');
    await stream('/claude-chat/stream', { messages: [{ role: 'user', content: [picture] }], turnId });
  };
  await send('first');
  const before = await measureMb();
  for (let turn = 0; turn < 10; turn++) await send(`picture-${turn}`);
  expect((await measureMb()) - before).toBeLessThan(10);
});

test('after the application has ended, the answer comes out of memory, if it ever came', async () => {
  expect(await stream('/chat/answers', lost)).toEqual([
    { type: 'assistantText', text: 'A new one.' },
    { type: 'done', result: { text: 'A new one.' } },
  ]);
  expect((await ask({ ...lost, turnId: 'never-answered' })).status).toBe(404);
  expect((await ask({ ...lost, turnId: 'table' })).status).toBe(404);

  // Of a long one, memory has the beginning: it says so, and never takes the place of more.
  const saga = { ...lost, turnId: 't3', shownLength: 100 };
  expect(await stream('/chat/answers', saga)).toMatchObject([{}, { notice: true }, { type: 'done' }]);
  expect((await ask({ ...saga, shownLength: 7000 })).status).toBe(404);
});
