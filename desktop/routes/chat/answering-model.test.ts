/*
 * Checks that when a provider's reply comes from another model than the one asked, the answer, the
 * usage record and the saved turn all name the one that answered. Each row pairs a route with the
 * helper that knows where its answer carries the model. All rows share one chat server.
 */
import { beforeEach, expect, test } from 'vitest';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { startChatServer } from './chat-test-server.js';

const chat = await startChatServer();
const { provider, settings, savedTurns, usageRecords } = chat;

// The arrays are emptied in place, because the chat server holds these same ones; new arrays would
// not see what it records.
beforeEach(() => {
  provider.reset();
  savedTurns.length = 0;
  usageRecords.length = 0;
});

const messages = [{ role: 'user', content: 'Where is the boat?' }];
const whole = (path: string) => async (body: JsonRecord) => (await chat.post(path, body)).body.context.model;
const streamed = (path: string) => async (body: JsonRecord) => {
  const events = await chat.stream(path, body);
  return events.findLast(({ type }) => type === 'done').result.model;
};
/**
 * Here the model is read from the usage event and not from the final result.
 */
const assisted = async (body: JsonRecord) => {
  const events = await chat.stream('/chat/stream', body);
  return events.find(({ type }) => type === 'usage').model;
};

test.each([
  ['openai', '/gpt-chat', 'gpt-5.4', 'gpt-5.6-luna', whole('/gpt-chat')],
  ['anthropic', '/claude-chat/stream', 'claude-fable-5', 'claude-opus-4-8', streamed('/claude-chat/stream')],
  ['google', '/gemini-chat/stream', 'gemini-3.6-flash', 'gemini-3.8-flash', streamed('/gemini-chat/stream')],
  ['xai', '/grok-chat/stream', 'grok-4.5', 'grok-4.6', streamed('/grok-chat/stream')],
  ['openai', '/chat', 'gpt-6-astra', 'gpt-5.6-sol', whole('/chat')],
  ['openai', '/chat/stream', 'gpt-6-astra', 'gpt-5.6-sol', assisted],
])(
  'where %s lets another model answer, %s names it, also to the costs and to memory',
  async (id, _path, asked, answerer, ask) => {
    // Sets both the general choice and the provider's own, such as openaiModel, so a row holds
    // whichever its route reads.
    Object.assign(settings, { preferredModel: asked, [`${id}Model`]: asked });
    // The reply carries a dated model name, while the checks expect it without the date.
    provider.reply('In the harbour.', { by: `${answerer}-2026-12-24` });
    expect(await ask({ messages, toolMode: 'none' })).toBe(answerer);
    expect(provider.requests).toMatchObject([{ model: asked }]);
    expect(usageRecords).toMatchObject([{ model: answerer }]);
    expect(savedTurns).toMatchObject([{ assistantMessage: 'In the harbour.', model: answerer }]);
  },
);
