import { beforeEach, expect, test } from 'vitest';
import { startChatServer } from './chat-test-server.js';

let runs = 0;
const chat = await startChatServer({
  'memory-search': (args) => {
    runs += 1;
    return { found: args };
  },
  'notes.find': () => ({}),
});
const { provider, settings, savedTurns, usageRecords } = chat;

beforeEach(() => {
  Object.assign(settings, { preferredModel: 'claude-sonnet-5', anthropicApiKey: 'anthropic-secret' });
  provider.reset();
  runs = 0;
  for (const list of [savedTurns, usageRecords]) list.length = 0;
});

const STARTED = { type: 'assistantText', content: 'Continuing conversation...' };
const messages = [
  { role: 'system', content: 'Memories' },
  { role: 'user', content: 'Write to ada@example.org' },
];

test('Claude goes on, and may repeat itself', async () => {
  const search = { tool: 'memory-search', arguments: { query: 'trip' } };
  provider.reply([search]);
  provider.reply([search]);
  provider.reply('📝 **SUMMARY**: Done.');
  const { status, body } = await chat.post('/chat/continue', { messages, currentProjectId: 'p1' });

  const call = { name: 'memory-search', arguments: { query: 'trip' }, status: 'success' };
  expect(status).toBe(200);
  expect(body).toEqual({
    processedTurns: [
      STARTED,
      { type: 'toolCall', ...call, result: { found: { query: 'trip' } } },
      { type: 'toolCall', ...call, result: { found: { query: 'trip' } } },
      { type: 'assistantText', content: 'Done.' },
    ],
    selectedMemoryIds: [],
    fullText: '📝 **SUMMARY**: Done.',
    context: { totalContextBlocks: 4, usedAdvancedFeatures: true, usedDeepContext: false },
  });
  expect(runs).toBe(2);
  expect(savedTurns).toEqual([]);
  expect(usageRecords.at(-1)).toMatchObject({
    route: '/api/chat/continue',
    feature: 'lumora-chat-continue',
    projectId: 'p1',
  });

  const { system, messages: sent, tools } = provider.requests[2]!.body;
  expect(system).toMatch(/^You are Lumora, .*Your primary goal is .*\*\*MULTI-TURN RESPONSE SYSTEM/s);
  expect(system).not.toContain('Memories');
  expect(sent).toHaveLength(3);
  expect(sent).toContainEqual(messages[1]);
  expect(tools).toMatchObject([{ name: 'memory-search' }]);
});

test('a call of which the end is missing does not run', async () => {
  provider.reply([{ tool: 'memory-search' }], { outOfTokens: true });
  const { body } = await chat.post('/chat/continue', { messages });
  expect(body.processedTurns[1]).toMatchObject({ status: 'error', result: { error: expect.any(String) } });
  expect(runs).toBe(0);
});

test('after another hundred rounds the user is asked once more', async () => {
  for (let round = 1; round <= 101; round++) provider.reply([{ tool: 'memory-search' }]);
  const { body } = await chat.post('/chat/continue', { messages });
  expect(runs).toBe(100);
  expect(body.processedTurns).toHaveLength(102);
  expect(body.processedTurns.at(-1)).toMatchObject({
    type: 'continuePrompt',
    content: expect.stringMatching(/^Lumora has reached the maximum of 100 tool calls again\. /),
    details: { reason: 'max_turns_reached_again' },
  });
});

test('a failure is told as one', async () => {
  provider.fail(500);
  const { status, body } = await chat.post('/chat/continue', { messages });
  expect(status).toBe(200);
  expect(body).toMatchObject({ failed: true, processedTurns: [STARTED, { type: 'assistantText' }] });
});

test.each([
  ['another model', { preferredModel: 'gpt-5.5' }, { messages }, 400],
  ['no key', { anthropicApiKey: '' }, { messages }, 400],
  ['no messages', {}, {}, 500],
])('%s: no continuation', async (_case, change, request, expected) => {
  Object.assign(settings, change);
  const { status, body } = await chat.post('/chat/continue', request);
  expect(status).toBe(expected);
  expect(body).toEqual({
    error: expected === 400 ? 'Only Anthropic API supported for continue' : 'messages array required',
  });
  expect(provider.requests).toEqual([]);
});
