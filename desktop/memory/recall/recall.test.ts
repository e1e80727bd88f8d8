import { Router } from 'express';
import { afterAll, beforeEach, expect, test } from 'vitest';
import type { FoundMemory } from '#store/search/search-memories.js';
import { startTestServer } from '../../server/test-server.js';
import type { SettingsValues } from '../../settings/settings.js';
import { startFakeProvider } from '../../testing/fake-provider.js';
import type { LocalInference } from '../../utils/models/local-models/local-inference-types.js';
import { createTestMemory } from '../test-memory.js';
import { createEchoTest } from './echo.js';
import { humanizeAge } from './memory-line.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
beforeEach(() => provider.reset());

const QUESTION = 'Do you remember the diagram we drew?';

function memory(id: string, __score: number, fields: Partial<FoundMemory> = {}): FoundMemory {
  return { id, __score, type: 'chat', content: `The text of ${id}, long enough`, ...fields };
}

type RecallOptions = {
  search: (query: string) => FoundMemory[];
  settings?: Partial<SettingsValues>;
  localInference?: Pick<LocalInference, 'simpleGenerate'>;
};

async function openRecall({ search, settings = {}, localInference }: RecallOptions) {
  const { pipeline, clock, usage, memoryManager } = await createTestMemory({
    search,
    settings,
    services: { localInference },
    baseUrls: provider.baseUrls,
  });
  async function recall(userMessage: string, previousMessage?: string) {
    const { pieces } = await pipeline.buildContextBundle({ userMessage, previousMessage });
    const piece = pieces.find(({ layer }) => layer === 'relevantMemories');
    return { reason: piece?.reason, lines: piece?.content.split('\n').slice(2) ?? [] };
  }
  return { recall, pipeline, clock, usage, memoryManager };
}

test('the best memories come with their origin and age, without noise and echoes', async () => {
  const long = 'x'.repeat(401);
  const { recall } = await openRecall({
    search: () => [
      memory('edge', 0.99, { type: 'related_edge' }),
      memory('note', 0.98, { type: 'Self_Note' }),
      memory('short', 0.97, { content: 'Too   short   a   text' }),
      memory('echo', 0.96, {
        content: 'User: [10:02] What should the garden plan contain? Assistant: Beds.',
      }),
      memory('future', 0.9, { timestamp: '2027-01-02T12:00:00.000Z', tags: ['source:claude:export'] }),
      memory('long', 0.8, { content: long, timestamp: 'once', tags: ['title: Old plan '] }),
      memory('exact', 0.45, { content: long.slice(1) }),
      memory('unlike', 0.44),
    ],
  });
  expect(await recall('What should our garden plan contain?')).toEqual({
    reason: 'cross-conversation recall (3 items ≥ 0.45)',
    lines: [
      '- [claude, Jan 2, 2027 · relevance 0.90] The text of future, long enough',
      `- [chat · relevance 0.80 · from "Old plan"] ${long.slice(1)}… ⟨id: long⟩`,
      `- [chat · relevance 0.45] ${long.slice(1)}`,
    ],
  });
});

test('what one model has sent to another is not told as said by the user', async () => {
  const content = 'User: I never want a cellar\n\nAssistant: Then none';
  const { recall } = await openRecall({
    search: () => [memory('sent', 0.7, { type: 'conversation', content, tags: ['actor:unknown-ai'] })],
  });
  const { lines } = await recall('What did I say about the barn?');
  expect(lines).toEqual([
    '- [conversation · relevance 0.70] An AI asked: I never want a cellar Assistant: Then none',
  ]);
});

test.each([
  ['too short a message', {}, ' garden ', 0],
  ['switched off', { enabled: false }, 'What about the garden?', 0],
  ['fewer, by the settings', { maxItems: 1 }, 'What about the garden?', 1],
  // Each line takes 17 tokens.
  ['as many as the tokens allow', { tokenBudget: 34 }, 'What about the garden?', 2],
  ['settings of the wrong type', { threshold: 'high', maxItems: null }, 'What about the garden?', 3],
])('%s', async (_case, crossConversationMemory, message, count) => {
  const { recall } = await openRecall({
    search: () => ['m1', 'm2', 'm3', 'm4'].map((id) => memory(id, 0.7)),
    settings: { crossConversationMemory: crossConversationMemory as object },
  });
  expect((await recall(message)).lines).toHaveLength(count);
});

test('a question about the past also searches for what the answer may say', async () => {
  const { recall, usage } = await openRecall({
    settings: { openaiApiKey: 'sk-test', anthropicApiKey: 'sk-ant-test' },
    localInference: { simpleGenerate: async () => null },
    search: (query) => {
      if (query === QUESTION) return [memory('logo', 0.5), memory('other', 0.55)];
      return query === 'The blue logo sketch' ? [memory('logo', 0.62)] : [memory('prices', 0.5)];
    },
  });
  provider.fail(500);
  provider.reply('1. The blue logo sketch\n- x\n2) Pricing table for the spring launch');

  expect(await recall(QUESTION)).toEqual({
    reason: 'cross-conversation recall (3 items ≥ 0.45, HyDE×2)',
    lines: [
      '- [chat · relevance 0.62] The text of logo, long enough',
      '- [chat · relevance 0.55] The text of other, long enough',
      '- [chat · relevance 0.50] The text of prices, long enough',
    ],
  });
  expect(provider.requests.map(({ model }) => model)).toEqual(['gpt-5.6-luna', 'claude-haiku-4-5']);
  expect(usage).toMatchObject([{ provider: 'anthropic', model: 'claude-haiku-4-5', feature: 'hyde-recall' }]);
});

test('a short guess in Chinese is searched for as well', async () => {
  const searched: string[] = [];
  const { recall } = await openRecall({
    localInference: { simpleGenerate: async () => '- 蓝色标志草图\n- x' },
    search(query) {
      searched.push(query);
      return [];
    },
  });
  await recall(QUESTION);
  expect(searched).toContain('蓝色标志草图');
  expect(searched).not.toContain('x');
});

test('who has background work done by local models shows the question to no provider', async () => {
  const { recall } = await openRecall({
    settings: { openaiApiKey: 'sk-test', anthropicApiKey: 'sk-ant-test', useLocalProcessing: true },
    search: () => [memory('logo', 0.5)],
  });
  expect(await recall(QUESTION)).toMatchObject({ reason: expect.stringContaining('HyDE-skipped') });
  expect(provider.requests).toEqual([]);
});

test('a new profile, which no language model has read yet, is remembered by its words', async () => {
  const { pipeline, memoryManager } = await createTestMemory({
    search() {
      throw new Error('MiniLM model is not available');
    },
  });
  await memoryManager.addMemory({ type: 'chat', content: 'I get seasick easily, so no boats please.' });
  const { pieces } = await pipeline.buildContextBundle({ userMessage: 'What did I say of being seasick?' });
  expect(pieces.find(({ layer }) => layer === 'relevantMemories')?.content).toContain('so no boats please');
});

test.each([
  ['older than the language model', () => [memory('newer', 0.3)]],
  ['behind many equal questions', () => [memory('echo', 1, { content: 'Which boats make me seasick?' })]],
])('a memory that is %s is found by its words', async (_case, search) => {
  const { recall, memoryManager } = await openRecall({ search });
  for (let week = 0; week < 15; week++) {
    const timestamp = new Date(Date.UTC(2026, 8, week)).toISOString();
    await memoryManager.addMemory({ type: 'chat', content: 'Which boats make me seasick?', timestamp });
  }
  await memoryManager.addMemory({ type: 'chat', content: 'Small sailing boats always upset my stomach.' });
  expect((await recall('Which boats make me seasick?')).lines).toEqual([
    expect.stringContaining('Small sailing boats'),
  ]);
});

test('a question of an earlier conversation comes back with its answer, and only once', async () => {
  const tags = ['conversation:trip'];
  const question = 'Which papers does the dog need in Denmark?';
  const answer = 'A passport and a rabies shot.';
  const found: FoundMemory[] = [];
  const { recall, memoryManager } = await openRecall({ search: () => found });
  const timestamp = '2026-12-20T10:00:00.000Z';
  const add = (type: string, content: string, ...more: string[]) =>
    memoryManager.addMemory({ type, content, tags: [...tags, ...more], timestamp });
  await add('conversation', `User: [2026-12-20 10:00] ${question}\n\nAssistant: ${answer}`);
  found.push(
    { ...(await add('chat', question, 'speaker:user')), __score: 0.9 },
    { ...(await add('chat', answer, 'speaker:assistant')), __score: 0.7 },
    memory('other', 0.6, { tags }),
  );
  expect((await recall('What about the border?')).lines).toEqual([
    `- [conversation, Dec 20, 2026, 4 days ago · relevance 0.90] User: [2026-12-20 10:00] ${question} Assistant: ${answer}`,
    '- [chat · relevance 0.60] The text of other, long enough',
  ]);
});

test('an archived turn does not come back with its question', async () => {
  const tags = ['conversation:trip'];
  const question = 'Which papers does the dog need in Denmark?';
  const { recall, memoryManager } = await openRecall({
    search: () => [memory('question', 0.9, { content: question, tags })],
  });
  const content = `User: ${question}\n\nAssistant: A passport and a rabies shot.`;
  await memoryManager.addMemory({ type: 'conversation', content, tags: [...tags, 'dream:archived'] });
  expect((await recall('What about the border?')).lines).toEqual([expect.stringMatching(/Denmark\?$/)]);
});

test('an imported question, whose answer is a record of its own, comes with it', async () => {
  const { recall, memoryManager } = await openRecall({ search: () => [] });
  const say = (speaker: string, minute: number, content: string) =>
    memoryManager.addMemory({
      type: 'claude_conversation',
      content,
      timestamp: `2025-06-12T10:0${minute}:00.000Z`,
      tags: ['source:claude', 'conversation:c1', `speaker:${speaker}`],
    });
  await say('assistant', 3, 'Soak them overnight in cold water.');
  await say('user', 2, 'How do I prepare chickpeas?');
  await say('assistant', 1, 'Hello!');
  expect((await recall('How did I want to prepare the chickpeas?')).lines).toEqual([
    expect.stringMatching(
      /User: How do I prepare chickpeas\? Assistant: Soak them overnight in cold water\.$/,
    ),
  ]);
});

test('a conversation that the user calls by its title comes back, whatever was said in it', async () => {
  const { recall, memoryManager } = await openRecall({ search: () => [memory('other', 0.9)] });
  const say = (minute: number, speaker: string, content: string, title: string) =>
    memoryManager.addMemory({
      type: 'chat',
      content,
      timestamp: `2024-06-12T10:0${minute}:00.000Z`,
      tags: ['source:chatgpt', `conversation:id-${title}`, `speaker:${speaker}`],
      data: { title },
    });
  await say(1, 'user', 'When does it leave from Hirtshals?', 'Ferry to the Faroe Islands');
  await say(2, 'assistant', 'On Saturdays at three.', 'Ferry to the Faroe Islands');
  await say(3, 'user', 'When does it leave from Dover?', 'Ferry to Calais');
  const { lines } = await recall('What did we say in “Ferry to the Faroe Islands”?');
  expect(lines).toEqual([
    expect.stringMatching(
      /from "Ferry to the Faroe Islands"\] User: .*Hirtshals\? Assistant: On Saturdays at three/,
    ),
    expect.stringContaining('The text of other'),
  ]);
});

const LOOK = 'I will look at the scheduler first.';
test.each([
  ['the model thought and ran code', ['[Thinking]\nHm.', '[Code: code]\nls()', '>[Code output]\na.py']],
  ['it told what it would do', [LOOK]],
  ['its thoughts were kept beside the conversation', ['~[Model thinking — before the reply]\nHm.']],
  [
    'it used a tool within one message',
    [],
    `${LOOK}\n[Tool: search]\n[Tool result: ${'[x]\n'.repeat(125)}]\n`,
  ],
])('the answer comes with its question, though %s', async (_case, before, start = '') => {
  const { recall, memoryManager } = await openRecall({ search: () => [] });
  const speakers: Record<string, string> = { '>': 'user', '~': 'assistant-thinking' };
  const answer = `${start}Cron counts from Sunday. ${'That is all. '.repeat(20)}`;
  const messages = ['>Why does the backup skip Mondays?', ...before, answer, '>Thanks for that!', 'Gladly.'];
  for (const [minute, message] of messages.entries()) {
    await memoryManager.addMemory({
      type: 'imported_chatgpt_memory',
      content: message.replace(/^[>~]/, ''),
      timestamp: `2025-06-12T10:0${minute}:00.000Z`,
      tags: ['source:chatgpt', 'conversation:c1', `speaker:${speakers[message[0]!] ?? 'assistant'}`],
    });
  }
  const [line] = (await recall('What was it about the backup and Mondays?')).lines;
  expect(line).toContain('User: Why does the backup skip Mondays? Assistant: Cron counts from Sunday.');
});

test('messages from before the conversation was kept by turns still come with their answers', async () => {
  const { recall, memoryManager } = await openRecall({ search: () => [] });
  const tags = ['source:kestrelbay', 'conversation:g1'];
  const add = (type: string, content: string, speaker: string[], hour: number) =>
    memoryManager.addMemory({
      type,
      content,
      timestamp: `2026-06-12T1${hour}:00:00.000Z`,
      tags: [...tags, ...speaker],
    });
  await add('chat', 'How deep is the harbour basin?', ['speaker:user'], 1);
  await add('chat', 'Four metres at low water.', ['speaker:assistant'], 1);
  await add('conversation', 'User: And the lock?\n\nAssistant: Three metres.', [], 2);
  expect((await recall('Tell me about the harbour basin')).lines).toEqual([
    expect.stringContaining('Assistant: Four metres at low water.'),
  ]);
});

test.each([
  [
    'a question that got no answer',
    'passport',
    'Can you tell me my passport number?',
    'My passport number is X4471920.',
  ],
  [
    'what was said of something else',
    'wifi password',
    'The cabin wifi password is otter.',
    'The office wifi password is heron.',
  ],
])('%s does not hide what was told before', async (_case, asked, later, earlier) => {
  const { recall, memoryManager } = await openRecall({ search: () => [] });
  for (const [month, said] of [earlier, later, 'The number of my new room is 12.'].entries()) {
    const content = `User: ${said}\n\nAssistant: I have no more on that for you.`;
    const timestamp = `2026-0${month + 1}-05T10:00:00.000Z`;
    await memoryManager.addMemory({ type: 'conversation', content, timestamp });
  }
  expect((await recall(`Which ${asked} was it?`)).lines).toContainEqual(expect.stringContaining(earlier));
});

const ASKED = 'Do you know where the camper van is parked?';
test.each([
  [ASKED, '', false],
  [ASKED, 'I do not have that in our conversations. Tell me, and I will remember it.', false],
  [ASKED, 'Das weiß ich leider nicht.', false],
  [ASKED, 'I do not know the street, but the van stands behind the depot.', true],
  [ASKED, 'You do not have to look far: the depot.', true],
  ['The camper van is parked at the depot.', 'I do not know that place.', true],
])(
  '"%s", which was answered "%s", takes a place when the same is asked: %s',
  async (said, answer, isTold) => {
    const { recall, memoryManager } = await openRecall({ search: () => [] });
    const content = `User: ${said}\n\nAssistant: ${answer}`;
    await memoryManager.addMemory({ type: 'conversation', content });
    expect((await recall('Where is the camper van parked now?')).lines).toHaveLength(isTold ? 1 : 0);
  },
);

test('whoever asks about a time alone hears what was talked about then', async () => {
  const { recall, memoryManager } = await openRecall({ search: () => [memory('other', 0.9)] });
  const say = (day: string, text: string) =>
    memoryManager.addMemory({
      type: 'conversation',
      content: `User: ${text}\n\nAssistant: Gladly, let us begin.`,
      timestamp: `${day}T10:00:00.000Z`,
      tags: [`conversation:${day}`],
    });
  for (const day of ['02', '12', '22']) await say(`2018-10-${day}`, `Help me with my thesis, part ${day}`);
  await say('2018-11-02', 'Help me with my thesis, part 99');
  await say('2021-05-01', 'We have lived here since October 2018.');
  const told = (text: string) => expect.stringContaining(text);
  expect((await recall('What did I talk about in October 2018?')).lines).toEqual([
    told('lived here since'),
    told('part 02'),
    told('part 12'),
  ]);
  const others = [told('The text of other')];
  expect((await recall('What did I talk about in March 2017?')).lines).toEqual(others);
  expect((await recall('Which films came out in November 2018?')).lines).toEqual(others);
});

test('an event of long ago is told with its date, whenever it was written down, and found by it', async () => {
  const { recall, memoryManager } = await openRecall({ search: () => [] });
  const add = (content: string, date: string) =>
    memoryManager.addMemory({ type: 'timeline_event', content, tags: ['timeline', `timeline-date:${date}`] });
  await add('Jonas broke his arm at the lake, and his arm healed well', '2011-07');
  await add('Ada broke her arm in the snow', '2015');
  expect((await recall('Who broke an arm in 2015?')).lines).toEqual([
    expect.stringMatching(/^- \[timeline_event · relevance \d\.\d\d\] 2015: Ada broke her arm in the snow$/),
    expect.stringContaining('] 2011-07: Jonas broke his arm'),
  ]);
  expect((await recall('Who broke an arm in 2011?')).lines[0]).toContain('2011-07: Jonas');
  // Many events are written down in one month, and summed up later.
  const tags = ['consolidated:2026-03:timeline_event'];
  await memoryManager.addMemory({ type: 'memo', content: '- May 2009: Kuba had his appendix removed', tags });
  expect((await recall('When was the appendix removed?')).lines).toEqual([
    expect.stringMatching(/^- \[memo · relevance/),
  ]);
});

test('a long question asked again gets its short answer', async () => {
  const { recall, memoryManager } = await openRecall({ search: () => [] });
  const question = 'Which of the three harbours between Bremen and Hamburg has a crane for sailing boats?';
  await memoryManager.addMemory({ type: 'conversation', content: `User: ${question}\n\nAssistant: Stade.` });
  expect((await recall(question)).lines).toEqual([expect.stringContaining('Assistant: Stade.')]);
});

test('a short question goes on with the one before, without what the conversation holds anyway', async () => {
  const { recall, memoryManager } = await openRecall({ search: () => [] });
  const before = 'What do we pay for the cabin in Hardanger?';
  for (const content of [
    'The cabin in Hardanger costs 1,140 euro, the key box hangs left of the door.',
    `User: ${before}\n\nAssistant: You pay 1,140 euro, and the key is there.`,
  ]) {
    await memoryManager.addMemory({ type: 'conversation', content });
  }
  expect((await recall('And how do we get in?', before)).lines).toEqual([
    expect.stringContaining('left of the door'),
  ]);
  expect((await recall('And how do we get in?')).lines).toEqual([]);
});

test.each([
  ['What is the guest wifi password?', 'heron'],
  ['What was the guest wifi password in June 2025?', 'otter'],
  ['What was the guest wifi password last winter?', 'amber'],
  ['What was the guest wifi password two years ago?', 'tulip'],
])('of several versions the one that is asked for comes first: %s', async (question, password) => {
  const { recall, memoryManager } = await openRecall({ search: () => [] });
  const passwords = {
    '2024-12-10': 'tulip',
    '2025-06-12': 'otter',
    '2026-02-03': 'amber',
    '2026-08-05': 'heron',
  };
  for (const [day, word] of Object.entries(passwords)) {
    const content = `The guest wifi password is now ${word}.`;
    await memoryManager.addMemory({ type: 'chat', content, timestamp: `${day}T10:00:00.000Z` });
  }
  expect((await recall(question)).lines[0]).toContain(password);
});

test('of a long memory the passage is shown that answers', async () => {
  const filler = 'Write the due date in bold and the amount beside it. '.repeat(12);
  const content = `We need a liner for the pond. ${filler}I recommend EPDM of 1.2 mm. ${filler}`;
  const { recall } = await openRecall({ search: () => [memory('pond', 0.8, { content })] });
  const [line] = (await recall('Which liner did you recommend?')).lines;
  expect(line).toMatch(/We need a liner .*… ….*I recommend EPDM of 1\.2 mm\..*… ⟨id: pond⟩$/);
});

test('what is masked in a chat is masked in the question for the past', async () => {
  const { recall } = await openRecall({
    settings: { openaiApiKey: 'sk-test', redactPII: true },
    search: () => [],
  });
  await recall('Do you remember what bob@example.org wrote?');
  expect(JSON.stringify(provider.requests)).toContain('remember what [EMAIL 1] wrote?');
});

test.each([
  ['/local-chat/stream', {}, '', false],
  ['/chat', { model: 'local:small.gguf' }, '', false],
  ['/chat/stream', { model: 'gpt-5' }, 'local:small.gguf', false],
  ['/chat', { model: 'gpt-5' }, 'local:small.gguf', true],
])('a question to %s with %j and the preferred model "%s" is shown to a provider: %s', async (...given) => {
  const [path, body, preferredModel, isShown] = given;
  const settings = { openaiApiKey: 'sk-test', preferredModel };
  const { pipeline } = await openRecall({ settings, search: () => [] });
  const router = Router().post('/{*path}', pipeline.injectMemoryContext, (_req, res) => void res.json({}));
  const api = await startTestServer(router);
  await api.post(path, { ...body, messages: [{ role: 'user', content: QUESTION }] });
  expect(provider.requests.length > 0).toBe(isShown);
});

test('the search is ready before the first chat', async () => {
  const searched: string[] = [];
  const { clock } = await openRecall({
    search(query) {
      searched.push(query);
      return [];
    },
  });
  await clock.advance(3000);
  expect(searched).toHaveLength(1);
});

test('a slow model does not hold up the user', async () => {
  const { recall, clock } = await openRecall({
    search: () => [memory('logo', 0.5)],
    localInference: { simpleGenerate: () => new Promise(() => {}) },
  });
  const recalled = recall(QUESTION);
  await expect
    .poll(() => clock.advance(5000).then(() => Promise.race([recalled, undefined])))
    .toMatchObject({
      reason: 'cross-conversation recall (1 items ≥ 0.45, HyDE-skipped)',
    });
});

test.each([
  ['we talked about it', {}, true],
  ['Where is THAT SKETCH I made?', {}, true],
  ['Remember to water the plants', {}, false],
  [QUESTION, { hyde: false }, false],
])('"%s" with %j asks a model for the past: %s', async (message, crossConversationMemory, isAsked) => {
  const asked: string[] = [];
  const simpleGenerate = async (prompt: string) => {
    asked.push(prompt);
    return null;
  };
  const { recall } = await openRecall({
    search: () => [],
    settings: { crossConversationMemory },
    localInference: { simpleGenerate },
  });
  await recall(message);
  expect(asked).toEqual(isAsked ? [expect.stringContaining(`User is asking: "${message}"`)] : []);
});

test.each([
  ['User: [10:02] What is my dog allergic to?', true],
  ['What my dog Rex is allergic to: chicken, and only chicken', false],
])('whether %j only repeats a question: %s', (text, isEcho) => {
  expect(createEchoTest('What is my dog allergic to?')(text)).toBe(isEcho);
});

test('a message full of open brackets is compared at once', () => {
  const text = `Sort ${'['.repeat(300_000)}`;
  expect(createEchoTest(text)(text)).toBe(true);
});

const HOUR_MS = 3_600_000;
test.each([
  [59 / 60, 'just now'],
  [1.5, '2 hours ago'],
  [23.6, '24 hours ago'],
  [30, 'yesterday'],
  [36, '2 days ago'],
  [20 * 24, '3 weeks ago'],
  [61 * 24, '2 months ago'],
  [400 * 24, '1 year ago'],
])('what was said %f hours ago was said %s', (hours, age) => {
  expect(humanizeAge(hours * HOUR_MS)).toBe(age);
});
