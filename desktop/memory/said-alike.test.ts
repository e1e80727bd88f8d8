import { expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { listMarks } from '#store/privacy/marked-record.js';
import { createTestStore } from '#store/test-store.js';
import { createTranscripts } from '../utils/imports/transcripts/transcripts.js';
import { archiveTags } from '../utils/jobs/dream-cycle/quality/archive-memories.js';
import { createTurnCapture } from './capture/turn-capture.js';
import { forgetMemory } from './forget.js';
import { shareAnswer } from './share-answer.js';

const stores = createTestStore();
const LETTER = `Put this letter into simple words, so that everybody at home understands it: ${'-'.repeat(30)}`;
const NOON = 'At noon, as always.';

type Turn = {
  question: string;
  answer: string;
  /** Seconds since the turn before. */
  after?: number;
  /** Of a stopped answer, the window writes nothing down. */
  isStopped?: true;
  /** Early versions gave none. */
  turnId?: string;
};

/** A chat as the server and the window remember it, with the ids of what tells of each turn. */
async function openChat(...turns: Turn[]) {
  const { memory, basePath } = await stores.open();
  const clock = createTestClock(Date.UTC(2026, 4, 15, 12));
  const projectIndexUtils = { getProjectById: async () => null };
  const saveTurn = createTurnCapture({ debugLog() {}, clock, memoryManager: memory, projectIndexUtils });
  const transcripts = createTranscripts({ memoryPath: basePath, memoryManager: memory, projectIndexUtils });
  const listIds = async () =>
    (await memory.getMemories()).flatMap(({ id, type }) => (type === 'related_edge' ? [] : id));
  const ids: string[][] = [];
  for (const { question, answer, after = 0, isStopped, turnId } of turns) {
    await clock.advance(after * 1000);
    const said = { userMessage: question, assistantMessage: answer, isStopped, turnId };
    const extraTags = turnId ? [`turn:${turnId}`] : [];
    await saveTurn({ ...said, provider: 'openai', currentGraphId: 'sea' });
    const timestamp = new Date(clock.now() + 500).toISOString();
    const lines = [
      { timestamp, speaker: 'user' as const, text: question, extraTags },
      { timestamp, speaker: 'assistant' as const, text: answer, model: 'gpt', extraTags },
    ];
    if (!isStopped) await transcripts.append(lines, { graphId: 'sea' });
    const known = new Set(ids.flat());
    ids.push((await listIds()).filter((id) => !known.has(id)));
  }
  return { memory, ids, listIds, transcripts };
}

const DELETIONS = {
  'to the archive': (memory, id) => memory.addTagsBatch(archiveTags(id, 'deleted')),
  'for good': (memory, id) => memory.deleteEntriesBatch([id]),
  'with every copy': forgetMemory,
} satisfies Record<string, (memory: MemoryManager, id: string) => Promise<number>>;

// Each once took others along, or left a part of itself.
test.each<[string, Turn, Turn]>([
  ['the same word', { question: 'Yes', answer: 'Fine.' }, { question: 'Yes', answer: NOON, after: 300 }],
  ['the same answer', { question: 'Cold?', answer: 'No.' }, { question: 'Wet?', answer: 'No.', after: 1 }],
  [
    'a question that goes on',
    { question: `${LETTER} Dear Ana`, answer: NOON },
    { question: `${LETTER} Dear Ana, and Ben`, answer: 'Yes', after: 20 },
  ],
  [
    'a question that was asked again and answered in a word',
    { question: 'Who is there?', answer: NOON, isStopped: true },
    { question: 'Who is there?', answer: 'Ana.', after: 3 },
  ],
])('whoever deletes one exchange keeps another with %s', async (_, ...turns) => {
  for (const remove of Object.values(DELETIONS)) {
    for (const place of [0, 1]) {
      const { memory, ids, listIds } = await openChat(...turns);
      // The question of the first, and the answer of the second.
      const chosen = ids[place]!.at(place - 2) ?? ids[place]![0]!;
      expect(await remove(memory, chosen)).toBe(1);
      expect(await listIds()).toEqual(ids[1 - place]);
    }
  }
});

test.each([true, false])(
  'each answer stays with its own question, however often both were said',
  async (isEarly) => {
    const questions = [
      'Yes',
      'yes',
      'Go on',
      'Cold?',
      `${LETTER} Ana`,
      `${LETTER} Ana, and Ben`,
      'o'.repeat(2500),
    ];
    const answers = ['Yes', 'No.', NOON, `${NOON} Or not`, `${LETTER} Ana`, 'oh'.repeat(4000)];
    const seconds = [1, 20, 70, 300, 5000];
    const turns = questions.flatMap((question, place) =>
      answers.map((answer, number) => ({
        ...{ question, answer, after: seconds[place % seconds.length]! },
        ...(!isEarly && { turnId: `${place}-${number}` }),
      })),
    );
    const { memory, ids } = await openChat(...turns);
    const exchanges = await memory.getExchanges();
    for (const own of ids) {
      const { records } = exchanges.find((await memory.getMemory(own[0]!))!);
      expect(records.map(({ id }) => id).sort()).toEqual(own.sort());
    }
  },
);

test('of answers that begin alike, the one is kept from other programs that the user has chosen', async () => {
  const [first, second, long] = [`${LETTER} Ana is ill.`, `${LETTER} Ben sails.`, 'oh'.repeat(4000)];
  const { memory, ids } = await openChat(
    { question: 'And Ana?', answer: first, turnId: 'ana' },
    { question: 'And Ben?', answer: second, after: 60, turnId: 'ben' },
    { question: 'And Cy?', answer: long, after: 60, isStopped: true, turnId: 'cy' },
  );
  expect(await shareAnswer(memory, { graphId: 'sea', turnId: 'ana', isShared: false })).toBe(true);
  const kept = (await memory.getMemories()).filter(({ tags }) => tags?.includes('for-user'));
  expect(kept.map(({ id }) => id)).toEqual(ids[0]);
  expect(await shareAnswer(memory, { graphId: 'sea', turnId: 'cy', isShared: false })).toBe(true);
});

test('a memo stays as private as what it sums up when that is gone for good', async () => {
  const { memory, ids, transcripts } = await openChat({ question: 'What may I eat?', answer: NOON });
  await memory.addTag(ids[0]![0]!, 'private');
  const tags = ['conversation:sea', 'project:p'];
  await memory.addMemory({ type: 'memo', content: 'Of an earlier version', tags });
  await memory.addTagsBatch(archiveTags(ids[0]![0]!, 'deleted'));
  // The canvas still shows what was said.
  const line = { speaker: 'assistant' as const, text: 'She may eat rice', entryType: 'memo' };
  await transcripts.append([line], { graphId: 'sea' });
  await memory.deleteEntriesBatch(ids[0]!);
  const memos = (await memory.getMemories()).filter(({ type }) => type === 'memo');
  expect(memos.map((memo) => listMarks([memo]).includes('private'))).toEqual([true, true]);
});
