import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { deriveTitle } from '#shared/lumora/derive-title.js';
import type { NewMemory } from '#store/records/memory-writer.js';
import { fillDisk } from '../../../testing/fill-disk.js';
import { createConversationStore } from './conversation-store.js';
import { findText } from './find-text.js';
import { createTurnMemory } from './remember-turn.js';

const words = (length: number) => 'x'.repeat(length);

test.each([
  [' \n', 'Lumora chat'],
  ['What  is\ntea? ', 'What is tea?'],
  [words(60), words(60)],
  [`${words(45)} ${words(54)}`, `${words(45)}…`],
  [`${words(30)} ${words(69)}`, `${words(30)} ${words(29)}…`],
  [`${words(59)}🌍`, `${words(59)}…`],
])('%j is named %j', (message, title) => {
  expect(deriveTitle(message)).toBe(title);
});

test('without a profile nothing is found and nothing is kept', async () => {
  const store = createConversationStore({ memoryPath: '', debugLog: () => {} });
  const conversation = store.startConversation('home');
  await store.saveNewConversation(conversation);
  expect(await store.readConversation(conversation.id)).toBeNull();
  expect(await store.listConversations()).toEqual([]);
  expect(await store.getGlobalChatsDir()).toBeNull();
});

const [ASKED, ANSWERED] = ['2026-05-02T08:00:00.000Z', '2026-05-02T08:00:09.000Z'];

test.each([
  ['PUMP ferry', {}],
  ['test hole', { excerpt: 'When did I dig the test hole?', foundAt: ASKED }],
  [
    'second may',
    { excerpt: expect.stringMatching(/^….*You dug it on the second of May/), foundAt: ANSWERED },
  ],
  ['ferry hole', { excerpt: 'When did I dig the test hole?', foundAt: ASKED }],
  ['harbour hole', null],
])('a conversation is found by what was said in it: %s', (text, found) => {
  const messages = [
    'When did I dig the test hole?',
    `${'It rained. '.repeat(20)}You **dug** it on the \`second\` of May.`,
  ];
  const conversation = {
    title: 'The ferry and the pump',
    messages: messages.map((content, index) => ({
      role: index ? 'assistant' : 'user',
      content,
      timestamp: index ? ANSWERED : ASKED,
    })),
  };
  expect(findText(conversation as Parameters<typeof findText>[0], text)).toEqual(found);
});

test('what is said while the disk is full goes on, and is kept once there is room', async () => {
  const root = await mkdtemp(join(tmpdir(), 'lumora-'));
  onTestFinished(() => rm(root, { recursive: true }));
  const clock = createTestClock();
  const open = () => createConversationStore({ memoryPath: join(root, 'x'), debugLog: () => {}, clock });
  const store = open();
  const makeRoom = await fillDisk();
  const [kept, deleted] = [store.startConversation(), store.startConversation()];
  for (const conversation of [kept, deleted]) {
    await expect(store.saveNewConversation(conversation)).rejects.toThrow('ENOSPC');
  }
  await expect(
    store.changeConversation(kept.id, (stored) => ({ ...stored, title: 'Boats' })),
  ).rejects.toThrow('ENOSPC');
  expect(await store.changeConversation(kept.id, () => null)).toBeNull();
  expect(await store.readConversation(kept.id)).toMatchObject({ title: 'Boats' });
  expect(await store.deleteConversation(deleted.id)).toBe(true);
  expect(await store.listConversations()).toMatchObject([{ title: 'Boats' }]);

  await clock.advance(60_000);
  makeRoom();
  await clock.advance(60_000);
  await vi.waitFor(async () => expect(await open().listConversations()).toMatchObject([{ title: 'Boats' }]));
});

test.each<[{ question?: string; thinking?: string; isOn?: boolean }, number]>([
  [{}, 2],
  [{ thinking: ' Hm. ' }, 2],
  [{ thinking: ' Hm. ', isOn: true }, 3],
  [{ thinking: ' \n', isOn: true }, 2],
  [{ question: ' ' }, 1],
])(
  'of a turn with %j, %i memories are kept',
  async ({ thinking, question = 'Tea?', isOn = false }, count) => {
    const memories: NewMemory[] = [];
    const remember = createTurnMemory({
      debugLog: () => {},
      settingsManager: { getSettings: () => ({ anthropicThinkingInMemorySearch: isOn }) as never },
      memoryManager: {
        async addMemory(memory) {
          memories.push(memory);
          return { ...memory, id: '1' };
        },
        findRepetition: async () => ({ madeFrom: [], repeats: [] }),
      },
    });
    const [timestamp, viewAtTime, provider] = ['2026-07-04T12:00:00.000Z', null, 'anthropic'] as const;
    await remember(
      { id: 'gc_1', title: null },
      { role: 'user', turnId: 't', content: question, timestamp, viewAtTime },
      {
        role: 'assistant',
        content: 'Yes.',
        timestamp,
        viewAtTime,
        model: 'm',
        provider,
        toolCalls: [],
        thinking,
      },
    );
    expect(memories).toHaveLength(count);
    const lastTags = memories.at(-1)?.tags;
    expect(lastTags).toEqual(
      expect.arrayContaining(['conversation:gc_1', 'title:Lumora chat', 'turn:t', 'model:m']),
    );
    if (count === 3) {
      expect(memories.at(-1)?.content).toMatch(/^\[Model thinking .*\]\nHm\.$/);
      expect(lastTags).toContain('kind:model-thinking');
    }
  },
);
