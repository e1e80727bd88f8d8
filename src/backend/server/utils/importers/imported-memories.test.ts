/*
 * Checks what a new import does with the things that earlier ones have left in the store: stored,
 * deleted and shortened messages, and the files of conversations. Each test opens a store of its
 * own, some with files laid in beforehand, sends messages through `openImportedMemories`, and
 * compares its counts or the stored records. What is known is read once, at opening, so a test
 * that imports twice must open the memories anew for each run.
 */
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createTestStore, toLines } from '#store/test-store.js';
import { embedTopics } from '#store/vectors/test-embedder.js';
import { openImportedMemories } from './imported-memories.js';
import type { ImportedMessageMemory } from './importer-contract.js';
import { openImportStore } from './run-importer.js';

const stores = createTestStore();

/**
 * All texts get the same time, so equal ones can be told apart only by how many there are, and a
 * second import of the same chat does not pass for an older export. The `source:` tag is needed,
 * as the store refuses records without it.
 */
function messages(
  conversationId: string,
  conversationTitle: string,
  ...texts: string[]
): ImportedMessageMemory[] {
  const tags = ['source:grok', `conversation:${conversationId}`];
  const timestamp = '2026-05-01T10:00:00.000Z';
  return texts.map((content) => ({
    timestamp,
    type: 'grok_conversation',
    content,
    tags,
    conversationId,
    conversationTitle,
  }));
}

/**
 * The `conversation:` tag must be there: it ties the record both to its chat's file and to the
 * messages it is compared with.
 */
const stored = (id: string, content: string, timestamp: string) => ({
  type: 'grok_conversation',
  content,
  timestamp,
  tags: [`conversation:${id}`],
});

test('what the user has deleted does not return with the next export', async () => {
  const { basePath, memory } = await stores.open();
  const options = { baseMemoryPath: basePath, store: openImportStore(basePath) };
  const bring = async (...texts: string[]) => {
    const memories = await openImportedMemories('grok', options);
    await memories.addConversation(messages('a1', 'Night', ...texts));
    await memories.flush();
    return memories.counts.imported;
  };
  await bring('I kissed him', 'Good night');
  const secret = (await memory.getMemories()).find(({ content }) => content === 'I kissed him')!;
  await memory.deleteEntriesBatch([secret.id]);
  // The mark of the deleted text answers for the first message and the stored record for the
  // second, so only `Good morning` is new.
  expect(await bring('I kissed him', 'Good night', 'Good morning')).toBe(1);
  // What lies in the archive answers for one message, not for two: the user has said the same again.
  const night = (await memory.getMemories()).find(({ content }) => content === 'Good night')!;
  await memory.addTag(night.id, 'dream:reason:deleted');
  // Each known record is taken out of the list once it has matched. The archived `Good night`
  // therefore answers for the first of the two, and the second is stored as new.
  expect(await bring('I kissed him', 'Good night', 'Good morning', 'Good night')).toBe(1);
  await memory.removeTagsBatch([{ id: night.id, tag: 'dream:reason:deleted' }]);
  // A message that was only tagged as deleted and then restored leaves no mark here; the one
  // deleted for good does.
  expect((await memory.readDeletedImports()).map(({ id }) => id)).toEqual([secret.id]);
});

test('what an earlier version has stored only in part is completed', async () => {
  const { basePath, memory } = await stores.open({}, { embeddingProviderFactory: embedTopics });
  const options = { baseMemoryPath: basePath, store: openImportStore(basePath) };
  const bring = async (message: Partial<ImportedMessageMemory>) => {
    const memories = await openImportedMemories('grok', options);
    await memories.addConversation(
      messages('a1', 'Will', 'A letter').map((each) => ({ ...each, ...message })),
    );
    await memories.flush();
    return memories.counts;
  };
  const part = 'in 2028, with its garden';
  await bring({ content: part });
  const [stored] = await memory.getMemories();
  // Embeds the part first, since the last check would prove nothing if there had never been an
  // embedding to drop.
  await memory.indexMemoryNow(stored!);
  const whole = { content: 'We sell the house in 2028, with its garden.', earlierContent: part };
  // In the first round the whole text is unknown, so `earlierContent` finds the part and its
  // record gets the new content. In the second the whole text itself is found. Both count as a
  // duplicate, and no second record appears.
  for (const _ of ['completes', 'knows']) {
    expect(await bring(whole)).toEqual({ imported: 0, skippedDuplicates: 1 });
    expect((await memory.getMemories()).map(({ content }) => content)).toEqual([whole.content]);
  }
  // It is embedded anew: by meaning, a search would else find what the part has said.
  expect((await memory.readEmbedded(() => {})).has(stored!.id)).toBe(false);
});

test('no importer can bring what would come back after it was deleted', async () => {
  const { basePath } = await stores.open();
  const record = { id: 'a', type: 'new_service', content: 'Hi', tags: ['speaker:user'] };
  // Goes to the store directly, because the `messages` helper would add the tag whose absence is
  // tested.
  const append = openImportStore(basePath).append(join(basePath, 'New', 'hi.jsonl'), [record]);
  await expect(append).rejects.toThrow('source');
});

test('each conversation keeps a file of its own', async () => {
  const { basePath, read, list } = await stores.open({
    // From when all chats of a title shared a file.
    'Grok/imported/new_chat.jsonl': toLines(
      stored('a1', 'Hi', '2026-05-01'),
      stored('b2', 'Hi', '2026-05-01'),
    ),
  });
  const memories = await openImportedMemories('grok', {
    baseMemoryPath: basePath,
    store: openImportStore(basePath),
  });
  // `b2` stays in the old shared file, which already holds a message of it. The first `c3000001`
  // chat finds `new_chat` taken and adds the start of its id; the second finds that taken too and
  // adds the whole id. Titles that yield no file name, as with `d4` and `e5`, give way to the id.
  for (const [id, title] of [
    ['b2', 'New chat'],
    ['c3000001-8456', 'New chat'],
    ['c3000001-9999', 'New chat'],
    ['d4', '新しいチャット'],
    ['e5', ''],
    ['f6', 'Fresh'],
  ]) {
    await memories.addConversation(messages(id!, title!, `Hello from ${id}`));
  }
  // Sorted by full file name, where the `-` of the longer id comes before the `.` of `.jsonl`.
  expect(await list()).toEqual(
    ['d4', 'e5', 'fresh', 'new_chat', 'new_chat_c3000001-9999', 'new_chat_c3000001'].map(
      (name) => `Grok/imported/${name}.jsonl`,
    ),
  );
  expect(await read('Grok/imported/new_chat.jsonl')).toContain('Hello from b2');
});

test('a message counts as known by its chat, its time and its text', async () => {
  const time = '2026-05-01T10:00:00.000Z';
  const { basePath } = await stores.open({
    'Grok/imported/a.jsonl': toLines(
      stored('a', 'Same   Words', time),
      'no JSON',
      stored('a', 'ok', '2026-05-02T08:00:00Z'),
    ),
    'Claude/imported/a.jsonl': toLines(stored('a', 'from Claude', time)),
  });
  const memories = await openImportedMemories('grok', {
    baseMemoryPath: basePath,
    store: openImportStore(basePath),
  });
  // `same words ` matches the stored text despite capitals and spaces, and uses it up, so `Same
  // words` is new. `ok` is stored with another time, and `from Claude` lies in the folder of
  // another service, so both are new as well.
  await memories.addConversation(messages('a', 'A', 'same words ', 'Same words', 'ok', 'from Claude'));
  expect(memories.counts).toEqual({ imported: 3, skippedDuplicates: 1 });
  // Its time was that of the import, so it cannot be compared.
  const [untimed] = messages('a', 'A', 'ok');
  // Without a time, the text and chat alone decide. The stored `ok` of 2 May was not used up
  // above, so it answers for this one.
  await memories.addConversation([{ ...untimed!, timestamp: undefined }]);
  expect(memories.counts).toEqual({ imported: 3, skippedDuplicates: 2 });
});

test('a message that was stored before its files were named is known', async () => {
  const { basePath } = await stores.open({
    'Grok/imported/a.jsonl': toLines(stored('a', 'Whose track?', '2026-05-01T10:00:00.000Z')),
  });
  const options = { baseMemoryPath: basePath, store: openImportStore(basePath) };
  const text = 'Whose track?\n[Attached: track.jpg]\n[Attached: map.pdf]';
  const memories = await openImportedMemories('grok', options);
  // The first text is found once its file names are taken off. The second names the same file but
  // has other words, so it is new.
  await memories.addConversation(messages('a', 'A', text, 'Whose else?\n[Attached: track.jpg]'));
  expect(memories.counts).toEqual({ imported: 1, skippedDuplicates: 1 });
});

test('what the store could not write does not count as imported', async () => {
  const { basePath } = await stores.open();
  const store = {
    ...openImportStore(basePath),
    append: () => Promise.reject(new Error('The disk is full')),
  };
  const memories = await openImportedMemories('grok', { baseMemoryPath: basePath, store });
  await expect(memories.addConversation(messages('a', 'A', 'Hi'))).rejects.toThrow('The disk is full');
  // The count rises only after `append` has resolved, so a failed write leaves it at 0.
  expect(memories.counts.imported).toBe(0);
});
