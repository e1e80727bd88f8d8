/*
 * Edits stored memories and checks what is left, both in reads and in the shard files themselves.
 * The tests lay out shards in a temporary store, change them through `memory`, and then compare
 * what `getMemories` answers or the text on disk. Two of them open a store core of their own on
 * the same folder, to reach what `memory` does not offer. The last tests deal with exchanges,
 * where several records and a chat file have to follow one deletion or its undoing.
 */
import fs from 'node:fs';
import { open as openFile, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { openStoreCore } from '../store-core.js';
import { createTestStore, toLines } from '../test-store.js';
import { settleAllChatFiles } from './deleted-chats.js';
import { DELETED_TAG } from './memory-entry.js';

const { open } = createTestStore();
/**
 * The content equals the id, so a list of contents also tells which records are left.
 */
const entry = (id: string, ...tags: string[]) => ({ id, type: 'a', content: id, tags });

test('records that are added while others are tagged and deleted are all kept', async () => {
  const { memory } = await open();
  const timestamp = '2026-03-04T10:00:00.000Z';
  const add = (content: string) => memory.addMemory({ type: 'a', content, timestamp, bulkImport: true });
  const first = await Promise.all(Array.from({ length: 20 }, (_, number) => add(`first ${number}`)));
  await Promise.all(
    first.flatMap(({ id }, number) => [
      add(`second ${number}`),
      number % 2 ? memory.addTag(id, 'seen') : memory.deleteEntriesBatch([id]),
    ]),
  );
  const memories = await memory.getMemories();
  // The odd numbers from 1 to 19 were tagged and the even ones deleted. Ten tagged records and the
  // twenty added meanwhile make 30, so one lost write would show in a count.
  expect(memories.filter(({ tags }) => tags?.includes('seen'))).toHaveLength(10);
  expect(memories.filter(({ content }) => content.startsWith('second'))).toHaveLength(20);
  expect(memories).toHaveLength(30);
});

test('what has just been changed is read as it is now, whoever else reads meanwhile', async () => {
  const { basePath } = await open({ 'a.jsonl': toLines(entry('1')) });
  const core = openStoreCore(basePath);
  for (let round = 0; round < 60; round++) {
    await core.rewrite(join(basePath, 'a.jsonl'), (line) => ({ ...line, content: `${round}` }));
    // Not awaited on purpose: this read has to be under way while `current` is asked below.
    const other = core.read();
    // Waits 0 to 11 turns of the event loop, each number in five of the 60 rounds, so that
    // `current` meets the other read at different stages.
    for (let turn = 0; turn < round % 12; turn++) await setImmediate();
    expect((await core.current()).get('1')?.content).toBe(`${round}`);
    // Finished before the next round, or reads of earlier rounds would pile up over later
    // rewrites.
    await other;
  }
});

test('a tag is added and removed on the first shard that holds the record', async () => {
  const { memory, read } = await open({
    'a.jsonl': `${JSON.stringify(entry('1'))}\r\n{"id":"2","type":"a","content":"","tags":null}\r\n`,
    'b.jsonl': toLines(entry('1')),
  });
  expect(await memory.addTag('1', 'x')).toBe(true);
  expect(await memory.addTag('2', 'y')).toBe(true);
  // Whole text is compared, so the order of the fields counts too: `withTags` spreads the line and
  // puts the new tags where the old ones stood. Tags of null count as none.
  expect(await read('a.jsonl')).toBe(toLines(entry('1', 'x'), { ...entry('2', 'y'), content: '' }));
  // The second copy is untouched, because `editExchanges` drops an id from its pending ones at the
  // first line that has it.
  expect(await read('b.jsonl')).toBe(toLines(entry('1')));
  expect(await memory.removeTag('1', 'x')).toBe(true);
  expect((await memory.getMemories())[0]?.tags).toEqual([]);
  expect(await memory.addTag('nobody', 'x')).toBe(false);
});

test('a batch applies every pair and counts each record once', async () => {
  const { memory } = await open({
    'a.jsonl': toLines(entry('1'), entry('2', 'old')),
    'b.jsonl': toLines(entry('3')),
  });
  const pairs = (...ids: string[]) => ids.flatMap((id) => ['old', 'new'].map((tag) => ({ id, tag })));
  const tags = async () => (await memory.getMemories()).map((memory) => memory.tags);
  // Six pairs, but two records found. Record 2 had `old` already and still counts, since
  // `withTags` builds a new line in any case; the tag is not doubled.
  expect(await memory.addTagsBatch(pairs('1', '2', 'nobody'))).toBe(2);
  expect(await tags()).toEqual([['old', 'new'], ['old', 'new'], []]);
  // Only record 1 loses anything. Record 3 has no tags and record 2 lacks `other`, so their lines
  // come back as they were and are not counted.
  expect(await memory.removeTagsBatch([...pairs('1', '3'), { id: '2', tag: 'other' }])).toBe(1);
  expect(await tags()).toEqual([[], ['old', 'new'], []]);
});

test('what is deleted or corrected does not come back from the copy that a sync service has made', async () => {
  // Shares its id with the first record but not its text, so it has to outlive the deletion of
  // that one.
  const other = { ...entry('1'), content: 'another memory of that id' };
  const { memory, read } = await open({
    // Some editors put a byte order mark before the first line.
    "2027 (Ana's conflicted copy).jsonl": `\ufeff${toLines(entry('1'), entry('3'))}`,
    '2027.jsonl': toLines(entry('1'), entry('2'), entry('3'), other),
  });
  const listTexts = async () => (await memory.getMemories()).map(({ content }) => content);
  await memory.replaceMemory('3', { content: 'corrected', timestamp: '2027-01-02' });
  // The line goes from both files but counts once, and the unknown id adds nothing. The line with
  // the other text stays, because the copy check compares content as well as id.
  expect(await memory.deleteEntriesBatch(['1', 'nobody'])).toBe(1);
  expect(await listTexts()).toEqual(['2', 'corrected', other.content]);
  // Works only if the correction reached both files: with the old text left in one, the copy check
  // would take that line for another memory and keep it.
  expect(await memory.deleteEntriesBatch(['3'])).toBe(1);
  expect(await listTexts()).toEqual(['2', other.content]);
  // An empty shard stays.
  expect(await read("2027 (Ana's conflicted copy).jsonl")).toBe('\n');
});

test('a shard counts before the copy of a sync service, and what is swept there stays so when the copy goes', async () => {
  const copies = ["2027 (Ana's conflicted copy).jsonl", '2027-DESKTOP-1.jsonl'];
  const old = toLines({ ...entry('1'), content: 'old' }, entry('2'));
  const { memory, basePath } = await open({
    ...Object.fromEntries(copies.map((copy) => [copy, old])),
    '2027.jsonl': toLines({ ...entry('1'), content: 'corrected' }, entry('2')),
  });
  // Three files hold this id, and the text of the plain shard wins over both copies.
  expect(await memory.getMemory('1')).toMatchObject({ content: 'corrected' });
  expect(await memory.addTag('2', DELETED_TAG)).toBe(true);
  const listTexts = async () => (await memory.getMemories()).map(({ content }) => content);
  expect(await listTexts()).toEqual(['corrected']);
  // Had the tag landed in a copy, it would vanish with that file and record 2 would be listed
  // again.
  for (const copy of copies) await rm(join(basePath, copy));
  expect(await listTexts()).toEqual(['corrected']);
});

test('a record is tagged where it lies now, also when somebody else has added or moved it', async () => {
  const { memory, basePath, write } = await open({ 'a.jsonl': toLines(entry('1')) });
  // Lets the store read the shard once, before files are added and renamed without its knowledge.
  await memory.getMemories();
  await write('b.jsonl', toLines(entry('2')));
  await rename(join(basePath, 'a.jsonl'), join(basePath, 'c.jsonl'));
  expect(await memory.addTag('1', 'x')).toBe(true);
  expect(await memory.addTag('2', 'x')).toBe(true);
});

test('edits at the same moment are seen, also when the file then looks as if only lines had been appended', async () => {
  const shard = 'global/2026-03.jsonl';
  // The tag `x` moves from the first line to the second, so the file keeps its length, and the
  // long last line keeps its place and text. After the append below, neither the size nor the old
  // end betrays the edits.
  const { memory } = await open({ [shard]: toLines(entry('1', 'x'), entry('2'), entry('last'.repeat(20))) });
  await memory.getMemories();
  await Promise.all([memory.removeTag('1', 'x'), memory.addTag('2', 'x')]);
  await memory.addMemory({ type: 'a', content: 'new', timestamp: '2026-03-04', bulkImport: true });
  expect((await memory.getMemories()).map(({ tags }) => tags)).toEqual([[], ['x'], [], []]);
});

test('who reads a shard meanwhile gets all of its old lines, and so does everybody after a crash', async () => {
  const { memory, basePath } = await open({ 'a.jsonl': toLines(entry('1'), entry('2')) });
  const reader = await openFile(join(basePath, 'a.jsonl'));
  await memory.deleteEntriesBatch(['1']);
  // The handle was opened before the deletion and still yields both lines, so a rewrite must not
  // change the opened file in place.
  expect(await reader.readFile('utf8')).toBe(toLines(entry('1'), entry('2')));
  await reader.close();
});

test('a line in another encoding survives the edit of its neighbour', async () => {
  const { memory, basePath } = await open();
  const path = join(basePath, 'a.jsonl');
  // In Latin-1 the accented letter is a single byte that is not valid UTF-8 here. Decoding the
  // line and writing it back would change it, so the test compares bytes, not text.
  const foreign = Buffer.from('{"id":"1","type":"a","content":"café"}\n', 'latin1');
  await writeFile(path, Buffer.concat([foreign, Buffer.from(toLines(entry('2')))]));
  expect(await memory.addTag('2', 'x')).toBe(true);
  expect(await readFile(path)).toEqual(Buffer.concat([foreign, Buffer.from(toLines(entry('2', 'x')))]));
});

/** A chat of these exchanges, each with its memories; those without are still being answered. */
function writeChat(id: string, exchanges: { name: string; tags?: string[]; isAnswered?: boolean }[]) {
  const sides = exchanges.flatMap(({ name, tags = [], isAnswered = true }, minute) =>
    ['user', ...(isAnswered ? ['assistant'] : [])].map((role, second) => {
      // The minute is the exchange and the second is the side, which keeps messages in order.
      // Single digits are padded by hand, so a chat can have ten exchanges at most.
      const timestamp = `2026-05-01T10:0${minute}:0${second}.000Z`;
      return { role, content: `${name} ${role}`, timestamp, tags, isAnswered };
    }),
  );
  // An unanswered question stands in the chat file but has no memory line yet.
  const memories = sides.filter(({ isAnswered }) => isAnswered);
  return {
    file: JSON.stringify({
      title: 'First',
      messages: sides.map(({ tags: _, isAnswered: __, ...side }) => side),
    }),
    lines: toLines(
      ...memories.map(({ role, content, timestamp, tags }) => ({
        ...{ id: content, type: 'lumora_global_conversation', content, timestamp },
        tags: [`conversation:${id}`, `speaker:${role}`, ...tags],
      })),
    ),
  };
}

test('an exchange with the assistant lies aside while it is deleted, and what she is just writing stays', async () => {
  const deleted = ['dream:archived', 'dream:reason:deleted'];
  const chat = writeChat('gc_1', [{ name: 'tea' }, { name: 'rope', isAnswered: false }]);
  const early = writeChat('gc_2', [{ name: 'fish', tags: deleted }]);
  const folder = 'Lumora/global-chats';
  const { memory, basePath, list } = await open(
    {
      'Lumora-global/imported/one.jsonl': chat.lines,
      'Lumora-global/imported/two.jsonl': early.lines,
      [`${folder}/gc_1.json`]: chat.file,
      // Deleted by an earlier version, which left the file to the assistant.
      [`${folder}/gc_2.json`]: early.file,
    },
    { skipMigrations: false },
  );
  const listChats = async () => (await list()).filter((path) => path.includes('global-chats'));
  const readSaid = async () => {
    const { title, messages } = JSON.parse(await readFile(join(basePath, folder, 'gc_1.json'), 'utf8'));
    return [title, ...messages.map(({ content }: { content: string }) => content)];
  };
  // Polled, because nothing here awaits the work that moves the file aside after the store has
  // opened.
  await expect.poll(listChats).toEqual([`${folder}/.recovery/gc_2.json`, `${folder}/gc_1.json`]);

  // Names the question alone; the answer has to follow, as both belong to one exchange.
  const tags = deleted.map((tag) => ({ id: 'tea user', tag }));
  await memory.addTagsBatch(tags);
  // The first item is the title, the others are messages. With the tea exchange gone, the title is
  // taken from the first question left, so `rope user` comes twice.
  expect(await readSaid()).toEqual(['rope user', 'rope user']);
  await memory.removeTagsBatch(tags);
  expect(await readSaid()).toEqual(['tea user', 'tea user', 'tea assistant', 'rope user']);
  await memory.deleteEntriesBatch(['fish user']);
  // Deleting for good removes the chat file from the recovery folder too, while the other chat
  // stays.
  expect(await listChats()).toEqual([`${folder}/gc_1.json`]);
});

test('while its memories cannot be read, the file of a deleted chat still waits for them', async () => {
  const aside = 'Lumora/global-chats/.recovery/gc_1.json';
  const { lines, file } = writeChat('gc_1', [{ name: 'tea' }]);
  const { basePath, list } = await open({ 'Lumora-global/imported/hi__gc_1.jsonl': lines, [aside]: file });
  const opening = vi.spyOn(fs, 'openSync').mockImplementation(() => {
    throw new Error('EBUSY');
  });
  // Replacing `openSync` on the default export does not reach modules that import it by name. This
  // call carries the change over to them, and a second one is needed after the mock is restored.
  syncBuiltinESMExports();
  await settleAllChatFiles(openStoreCore(basePath));
  opening.mockRestore();
  syncBuiltinESMExports();
  // A read that fails must not pass for a chat without memories, or the file would be lost.
  expect(await list()).toContain(aside);
});

test('what the user has deleted is only there for who tends the archive', async () => {
  const at = { timestamp: '2026-05-01T10:00:00.000Z' };
  const tags = ['conversation:sea', 'source:kestrelbay', 'project:p'];
  const deleted = ['dream:archived', 'dream:reason:deleted'];
  const content = 'User: My number?\n\nAssistant: It is 4711.';
  const files = {
    'Kestrelbay/conversations/sea__sea.jsonl': toLines(
      { ...at, id: 'turn', type: 'conversation', content, tags: [...tags, ...deleted] },
      // Earlier versions have marked only some records of an exchange.
      { ...at, id: 'said', type: 'chat', content: 'My number?', tags: [...tags, 'speaker:user'] },
      { ...at, id: 'swept', type: 'note', content: 'Well', tags: ['dream:archived'] },
    ),
  };
  const { memory } = await open(files);
  const listIds = async (options?: { withDeleted: boolean }) =>
    (await memory.getMemories(options)).map(({ id }) => id);
  // `said` carries no deletion tag but is hidden along with `turn`, which tells of the same
  // exchange. `swept` is archived without being deleted, so it is still listed.
  expect(await listIds()).toEqual(['swept']);
  expect(await listIds({ withDeleted: true })).toEqual(['turn', 'said', 'swept']);
});
