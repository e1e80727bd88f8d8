import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { systemClock } from '#base/clock/clock.js';
import { HOUR_MS } from '#shared/values/durations.js';
import { localMinute } from '#shared/values/local-day.js';
import { readNdjson } from '#shared/values/ndjson.js';
import { type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import { startTestServer } from '../../server/test-server.js';
import { startFakeProvider } from '../../testing/fake-provider.js';
import { measureKnownShares } from '../../testing/known-share.js';

const provider = await startFakeProvider();
afterAll(provider.stop);
for (const [name, address] of Object.entries(provider.env)) vi.stubEnv(name, address);
const keys = { anthropicApiKey: 'a', openaiApiKey: 'o', googleApiKey: 'g', xaiApiKey: 'x' };
const { post, request, host } = await startTestServer({ settings: keys });
let currentProjectId: string;

const FACTS = [
  'The old boat from Genoa carries tan sails, which the sailmaker Ottavio has patched twice.',
  'The varnish for the deck was called Golden Gull, and it dries for three days.',
  'The harbour of Trieste takes forty euros a night, and twenty in winter.',
  'For the crossing to Corsica the north-west wind is best, but never above five Beaufort.',
];
const QUESTIONS = [
  'Which sails does the old boat from Genoa carry?',
  'What was the varnish for the deck called?',
  'What does the harbour of Trieste take in winter?',
  'Which wind is best for the crossing to Corsica?',
  'How long does the varnish for the deck dry?',
  'Who has patched the sails of the old boat?',
  'Is the harbour of Trieste dearer than the varnish for the deck?',
  'What is still missing on board for the crossing to Corsica?',
];
const ANSWER = 'It is as you told me some time ago, and I see no reason why it should have changed. '.repeat(
  5,
);

beforeAll(async () => {
  currentProjectId = (await post('/projects/create', { projectName: 'Boats' })).body.id;
  for (let island = 0; island < 30; island++) {
    const content = `Has sailed to island number ${island}, and would like to see it again one day`;
    const { added } = (await post('/keystone2/propose', { content, category: 'preference' })).body;
    await post('/keystone2/approve', { id: added.id });
  }
  for (const fact of FACTS) {
    provider.reply(`Thank you, I will keep it in mind. ${fact}`);
    await ask('/gpt-chat/stream', { messages: [{ role: 'user', content: fact }] });
  }
  vi.useFakeTimers({ toFake: ['Date'] });
  vi.spyOn(systemClock, 'now').mockImplementation(() => Date.now());
});
afterAll(() => void vi.useRealTimers());

async function ask(path: string, body: object): Promise<string> {
  const headers = { 'content-type': 'application/json' };
  const response = await request(path, { method: 'POST', headers, body: JSON.stringify(body) });
  const events: JsonRecord[] = [];
  for await (const event of readNdjson(response.body!)) events.push(recordOf(event));
  expect(events.filter(({ type }) => type === 'error')).toEqual([]);
  return String(events.find(({ type }) => type === 'start')?.conversationId);
}

/**
 * Asks all questions, one every half an hour, the third with a tool. Gives what the provider knew of the first request for
 * each question but the first, and of the one with the tool's result.
 */
async function talk(send: (question: string, index: number) => Promise<unknown>) {
  provider.reset();
  const firstOnes: number[] = [];
  const listAsked = () => provider.requests.filter(({ body }) => body.tools);
  for (const [index, question] of QUESTIONS.entries()) {
    firstOnes.push(listAsked().length);
    if (index === 2) provider.reply([{ tool: 'memory-search', arguments: { query: 'boat' } }]);
    provider.reply(ANSWER);
    await send(question, index);
    vi.setSystemTime(Date.now() + HOUR_MS / 2);
  }
  const shares = measureKnownShares(listAsked());
  return {
    questions: firstOnes.slice(1).map((place) => shares[place]!),
    toolRound: shares[firstOnes[3]! - 1]!,
  };
}

const MODELS = ['claude-sonnet-5', 'gpt-6-astra', 'grok-3', 'gemini-3.8-flash'];

test.each([
  ...['/claude-chat/stream', '/gpt-chat/stream', '/grok-chat/stream', '/gemini-chat/stream'].map((path) => [
    path,
    '',
  ]),
  ...MODELS.map((model) => ['/chat/stream', model]),
])('on the canvas, %s %s knows nine tenths of each request after the first', async (path, preferredModel) => {
  await host.settings.saveSettings({ preferredModel });
  const messages: object[] = [];
  const { questions, toolRound } = await talk(async (question, index) => {
    const time = `[${localMinute(new Date())}] `;
    messages.push({ role: 'user', content: time + question });
    await ask(path!, { messages, threadId: path! + preferredModel, currentProjectId, toolMode: 'prefer' });
    // One was stopped.
    messages.push({ role: 'assistant', content: time + (index === 4 ? ANSWER.slice(0, 100) : ANSWER) });
  });
  expect(Math.min(...questions)).toBeGreaterThan(0.9);
  // What the tool has found is new.
  expect(toolRound).toBeGreaterThan(0.7);
  // What is new is told all the same.
  expect(JSON.stringify(provider.requests.at(-1)?.body)).toMatch(/It is now .*never above five Beaufort/);
});

test.each(MODELS)(
  "in Lumora's panel, %s knows as much, once it has been on the screen",
  async (preferredModel) => {
    await host.settings.saveSettings({ preferredModel });
    let conversationId: string | undefined;
    const { questions } = await talk(async (message, index) => {
      const currentView = ['home', 'notebook', 'flows'][index % 3];
      conversationId = await ask('/lumora-global/stream', {
        message,
        conversationId,
        currentView,
        currentProjectId,
      });
    });
    // A screen brings its tools and what there is to tell of it.
    const [, , ...afterAllScreens] = questions;
    expect(Math.min(...afterAllScreens)).toBeGreaterThan(0.9);
    const lastRequest = JSON.stringify(provider.requests.at(-1)?.body);
    expect(lastRequest.split('### Notebook editing surface')).toHaveLength(2);
  },
);
