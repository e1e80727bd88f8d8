/*
 * Follows notes through the places where they are kept: the self-notes or asides file and the
 * memories that searches read. The first tests change one side, by a route or through the memory
 * manager, and check that the other follows. The later ones end a conversation and check that what
 * came from it is gone, including keystones and the brief. Each test seeds its own files, so the
 * shared FILES serve as a fixed starting point.
 */
import { expect, test } from 'vitest';
import { toLines } from '#store/test-store.js';
import { KEYSTONES, openIdentity, SELF_NOTES } from './identity-test-server.js';

const ASIDES = 'side-quest-asides.json';
/**
 * Takes a single digit: at(3) is 2026-05-03T08:00:00.000Z.
 */
const at = (day: number) => `2026-05-0${day}T08:00:00.000Z`;
const memory = (id: string, type: string, content: string) => ({ id, type, content, tags: [] });
/**
 * The same sentence stands in two notes and two memories on purpose. The notes differ in their
 * timestamps and the memories in their types, so matching by content alone would hit the wrong
 * one.
 */
const FILES = {
  [SELF_NOTES]: {
    openai: [
      { timestamp: at(3), content: 'She rows.' },
      { timestamp: at(2), content: 'She sings.', authorModel: 'gpt-5.4' },
      { timestamp: at(1), content: 'She sings.' },
    ],
  },
  [ASIDES]: [{ aside: 'They meant the tide.', nodeId: 'n1', timestamp: at(4) }],
  'memories/global/2026-05.jsonl': toLines(
    memory('copy', 'self_note', 'She sings.'),
    memory('said', 'conversation', 'She sings.'),
    memory('margin', 'reflection', 'They meant the tide.'),
  ),
};

test.each([
  [{ type: 'self-note', genus: 'openai', content: 'She sings.', timestamp: at(2) }, SELF_NOTES, 'copy'],
  [{ type: 'aside', genus: null, content: 'They meant the tide.', timestamp: at(4) }, ASIDES, 'margin'],
])(
  'a note is corrected or forgotten where it stands and where searches find it, and comes back whole',
  async (note, file, copy) => {
    const { post, get, read, memoryManager } = await openIdentity(FILES);
    // A forgotten copy is not erased but tagged as archived, so it has to be asked for with
    // withDeleted.
    const listArchived = async () =>
      (await memoryManager.getMemories({ withDeleted: true })).flatMap(({ id, tags }) =>
        tags?.includes('dream:archived') ? id : [],
      );
    const before = await read(file);
    const { total } = (await get('/lumora/identity/timeline')).body;

    const newContent = 'She does not.';
    await post('/lumora/identity/notes/correct', { ...note, newContent });
    expect((await memoryManager.getMemory(copy))?.content).toBe(newContent);
    const corrected = { ...note, content: newContent };
    // The note is now found by its corrected content, so that must be sent to change it back.
    // Equality with the file as it was also proves that authorModel survives both corrections.
    await post('/lumora/identity/notes/correct', { ...corrected, newContent: note.content });
    expect(await read(file)).toEqual(before);

    const { body: forgotten } = await post('/lumora/identity/notes/forget', note);
    expect((await get('/lumora/identity/timeline')).body.total).toBe(total - 1);
    expect(await listArchived()).toEqual([copy]);
    expect((await post('/lumora/identity/notes/forget', note)).status).toBe(404);

    // The answer to forgetting is sent back unchanged, so it must hold all that is needed to
    // restore the note in its old place.
    await post('/lumora/identity/notes/bring-back', forgotten);
    expect(await read(file)).toEqual(before);
    expect(await listArchived()).toEqual([]);
  },
);

test('a note that is deleted among the memories is told to no model again', async () => {
  const { read, memoryManager } = await openIdentity(FILES);
  await memoryManager.forgetEntries(['copy', 'margin']);
  // Both notes saying "She sings." go, whatever their timestamps, because the deleted memory
  // matches them by content. The forget route above removes just one.
  expect(await read(SELF_NOTES)).toEqual({ openai: [{ timestamp: at(3), content: 'She rows.' }] });
  expect(await read(ASIDES)).toEqual([]);
});

test('what Lumora noted about herself in a conversation goes with it, and so does what was made of that', async () => {
  // This mark ties a note, keystone or brief to the conversation it came from.
  const noted = { madeFrom: ['noted-in:gc_1'] };
  const keystone = (id: string, more = {}) => ({ id, content: id, ...more });
  const note = (content: string) => ({ name: 'write-self-note', args: { content } });
  const brief = 'lumora-identity-brief.json';
  // The note about the cat has no mark and is recognised by the write-self-note call in the
  // conversation. "He sings." was written there too, but its mark names gc_2, so it stays. The
  // keystone 'mine' has no mark and stays as well.
  const { read, exists, memoryManager } = await openIdentity({
    [SELF_NOTES]: {
      lumora: [
        { content: 'He told me of Xerxes.', ...noted },
        { content: 'He sings.', madeFrom: ['noted-in:gc_2'] },
        // By an earlier version, which did not keep where.
        { content: 'Xerxes is his cat.' },
      ],
    },
    'memories/Lumora/global-chats/gc_1.json': {
      messages: [{ toolCalls: ['Xerxes is his cat.', 'He sings.'].map(note) }],
    },
    [KEYSTONES]: {
      approved: [keystone('mine'), keystone('calm', noted)],
      pending: [keystone('calmer', noted)],
      denied: [keystone('calmest', noted)],
    },
    [brief]: { brief: 'I keep secrets.', ...noted },
    'memories/global/2026-05.jsonl': toLines({
      ...memory('old', 'self_note', '[Self-note for lumora, May]: Xerxes again.'),
      tags: ['noted-in:gc_1'],
    }),
  });
  await memoryManager.endTags('conversation:gc_1');
  expect(await read(SELF_NOTES)).toEqual({ lumora: [{ content: 'He sings.', madeFrom: ['noted-in:gc_2'] }] });
  expect(await read(KEYSTONES)).toEqual({ approved: [keystone('mine')], pending: [], denied: [] });
  expect(exists(brief)).toBe(false);
  // Including deleted memories shows that the old one is really gone and not just archived.
  expect(await memoryManager.getMemories({ withDeleted: true })).toEqual([]);
});

test('a damaged brief neither hinders a deletion nor outlasts it', async () => {
  const brief = 'lumora-identity-brief.json';
  // The JSON breaks off in the middle, so it cannot be read to learn what the brief was made from.
  // It is removed all the same.
  const { exists, memoryManager } = await openIdentity({ [brief]: '{"brief": "I keep' });
  await memoryManager.endTags('conversation:gc_1');
  expect(exists(brief)).toBe(false);
});
