/*
 * Adds memories to a store and reads, counts and searches them, with the shard files checked
 * beside the answers. Several tests prepare files that are damaged, duplicated or cut short, or
 * change them without going through the store, and then expect reads to show what lies on disk.
 * Others fix which shard a memory goes to, when two memories count as the same, and which input is
 * refused.
 */
import { rmSync } from 'node:fs';
import { appendFile, mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { appendJsonLine } from '#base/files/json-lines.js';
import { createTestStore, toLines } from '../test-store.js';
import type { NewMemory } from './memory-writer.js';

const { open } = createTestStore();
const note = { type: 'note', content: 'Tea at five', timestamp: '2026-03-04T10:00:00.000Z' };

test('an added memory gets an id and its options as tags, and is read back', async () => {
  const { memory, read } = await open();
  const stored = await memory.addMemory({ ...note, tags: ['a'], projectId: 'alpha', data: { cups: 2 } });
  expect(stored).toEqual({
    id: expect.stringMatching(/^[0-9a-f-]{36}$/),
    ...note,
    tags: ['a', 'project:alpha'],
    schemaVersion: 1,
    data: { cups: 2 },
  });
  // The project names the folder and the month of the timestamp names the file. The line equals
  // the returned object field for field, in the same order.
  expect(await read('alpha/2026-03.jsonl')).toBe(`${JSON.stringify(stored)}\n`);
  expect(await memory.getMemories()).toEqual([stored]);
});

test.each<[Partial<NewMemory>, string[]]>([
  [{ projectId: 'p', flowContext: {} }, []],
  [{ projectId: 'p', flowContext: { graphId: 'g', nodeId: 'n' } }, ['flow:graph:g', 'flow:node:n']],
])('a flow context replaces the project tag: %j', async (options, tags) => {
  const { memory } = await open();
  // An empty flow context is enough to drop the project tag, as the first row shows; it just adds
  // no tags of its own.
  expect((await memory.addMemory({ ...note, ...options })).tags).toEqual(tags);
});

test('the same memory is stored once, unless it is imported in bulk', async () => {
  const { memory, read } = await open();
  const first = await memory.addMemory({ ...note, tags: ['a', 'b'] });
  expect(await memory.addMemory({ ...note, tags: ['a', 'b'] })).toEqual(first);
  // Only the type differs, and that makes it another memory.
  const event = await memory.addMemory({ ...note, tags: ['a', 'b'], type: 'timeline_event' });
  expect(event.id).not.toBe(first.id);
  const together = { ...note, content: 'Two windows saved this' };
  // Neither call can find the other's line at the start, so this covers adds that overlap, not
  // just repeated ones.
  const [one, other] = await Promise.all([memory.addMemory(together), memory.addMemory(together)]);
  expect(other).toEqual(one);
  await memory.addMemory({ ...note, tags: ['b', 'a'] });
  await memory.addMemory({ ...note, tags: ['a', 'b'], bulkImport: true });
  // Four lines and the empty piece after the last line break make five: the first note, the event,
  // the shared one and the bulk import. The note with its tags in reverse order added none, so
  // their order does not matter.
  expect((await read('global/2026-03.jsonl')).split('\n')).toHaveLength(5);
});

test.each([{ content: 5 }, { tags: ['a', 1] }, { data: [] }, { timestamp: 5 }])(
  'a memory that no read would accept is refused: %j',
  async (fields) => {
    const { memory, list } = await open();
    await expect(memory.addMemory({ ...note, ...fields } as NewMemory)).rejects.toThrow('must be');
    // Refusal comes before anything is written, so not even an empty shard is left.
    expect(await list()).toEqual([]);
  },
);

test('a memory that cannot be written is not reported as stored', async () => {
  const { memory, basePath } = await open();
  // A folder in the place of the shard makes the append fail with EISDIR.
  await mkdir(join(basePath, 'global', '2026-03.jsonl'), { recursive: true });
  await expect(memory.addMemory(note)).rejects.toThrow('EISDIR');
  await expect(memory.addMemory({ ...note, projectId: '../../outside' })).rejects.toThrow('outside');
  expect(await memory.getMemories()).toEqual([]);
});

test('lines that are no memories are left out of reads and stay in the file', async () => {
  // An id that is a number, data that is null, and JSON that breaks off.
  const damaged = [
    '{"id":5,"type":"a","content":"b"}',
    '{"type":"a","content":"b","data":null}',
    '{"type":"a"',
  ];
  const text = toLines(
    ...damaged,
    { id: 'old', tags: ['type:chat:x'], content: 'typed by its tag', metadata: { kept: true } },
    '',
    { id: 'x', type: '', content: 'b', tags: [] },
  );
  const { memory, read } = await open({ 'a.jsonl': text });
  // The first entry has no type of its own and gets `chat` from its tag. Its unknown `metadata`
  // field is left out of the answer, while an empty type is accepted as it is.
  expect(await memory.getMemories()).toEqual([
    { id: 'old', type: 'chat', tags: ['type:chat:x'], content: 'typed by its tag' },
    { id: 'x', type: '', content: 'b', tags: [] },
  ]);
  expect(await memory.addTag('old', 'new')).toBe(true);
  const rewritten = (await read('a.jsonl')).split('\n');
  // Tagging rewrites the whole shard, yet the three unreadable lines keep their text. The edited
  // line comes fourth and still has the field that reads leave out.
  expect(rewritten.slice(0, 3)).toEqual(damaged);
  expect(JSON.parse(rewritten[3]!)).toMatchObject({ metadata: { kept: true }, tags: ['type:chat:x', 'new'] });
});

test('a line cut short by a crash costs no later record', async () => {
  const { memory } = await open({
    'global/2026-03.jsonl': '{"id":"1","type":"a","content":"b"}\n{"id":"2","ty',
  });
  expect(await memory.countByType('a')).toBe(1);
  // Goes to the same shard, whose last line has no line break. Written straight behind it, the new
  // record would merge with the fragment and be unreadable too.
  await memory.addMemory(note);
  expect((await memory.getMemories()).map(({ content }) => content)).toEqual(['b', 'Tea at five']);
});

test('what other writers append or rewrite is seen by the next read', async () => {
  const { memory, basePath, write } = await open({
    'a.jsonl': toLines({ id: '1', type: 'a', content: 'first' }),
  });
  const contents = async () => (await memory.getMemories()).map(({ content }) => content);
  expect(await contents()).toEqual(['first']);
  await appendJsonLine(join(basePath, 'a.jsonl'), { id: '2', type: 'a', content: 'second' });
  await write('b/c.jsonl', toLines({ id: '3', type: 'a', content: 'third' }));
  expect(await contents()).toEqual(['first', 'second', 'third']);
  // The same length at first, and longer than before: only the changed beginning tells it from an append.
  const rewritten = [
    { id: '1', type: 'a', content: 'FIRST' },
    { id: '2', type: 'a', content: 'SECOND' },
  ];
  await writeFile(
    join(basePath, 'a.jsonl'),
    toLines(...rewritten, { id: '4', type: 'a', content: 'fourth' }),
  );
  // Files are read in the order of their names, so everything in `a.jsonl` comes before
  // `b/c.jsonl`.
  expect(await contents()).toEqual(['FIRST', 'SECOND', 'fourth', 'third']);
  rmSync(join(basePath, 'a.jsonl'));
  expect(await contents()).toEqual(['third']);
});

test('counts answer from memory until a write is announced', async () => {
  const { memory, basePath } = await open({ 'a.jsonl': toLines({ id: '1', type: 'a', content: '' }) });
  expect([await memory.countByType('a'), await memory.countByType('never')]).toEqual([1, 0]);
  await appendFile(join(basePath, 'a.jsonl'), toLines({ id: '2', type: 'a', content: '' }));
  // The line was appended without the store, so the counts it holds have to be dropped before the
  // next answer can include it.
  memory.invalidateTypeCounts();
  expect(await memory.countByType('a')).toBe(2);
});

test('an id that is stored twice is read and counted once, the first in the order of names', async () => {
  const line = (content: string) => toLines({ id: 'same', type: content, content });
  const { memory } = await open({
    'b.jsonl': line('second'),
    'a/z.jsonl': line('first'),
    'c.jsonl': line('third'),
  });
  expect(await memory.getMemories()).toEqual([{ id: 'same', type: 'first', content: 'first' }]);
  // The hidden duplicates count for no type, not even for the one that they alone have.
  expect([await memory.countByType('first'), await memory.countByType('second')]).toEqual([1, 0]);
});

test('vectors, training data and the legacy vector file are no memories; related edges are', async () => {
  const line = (id: string) => toLines({ id, type: 'a', content: '' });
  const { memory } = await open({
    'vectors/embeddings/2026-01.jsonl': line('vector'),
    'vectors/embeddings.jsonl': line('legacy'),
    'x/datasets/a.jsonl': line('data'),
    'vectors/edges/2026/2026-01.jsonl': line('edge'),
  });
  // Lying under `vectors` does not rule a shard out by itself: the edges there are read, the
  // embeddings are not.
  expect((await memory.getMemories()).map(({ id }) => id)).toEqual(['edge']);
});

test('the log tells nothing of what the user wrote', async () => {
  vi.stubEnv('KESTRELBAY_DEV_LOGS', 'true');
  // Neither text parses: one is the content of a record, the other a whole line. An error from
  // `JSON.parse` can quote its input, so logging its message would give the text away.
  const { memory } = await open({
    'a.jsonl': toLines({ type: 'project_metadata', content: '{"secret' }, '{"type":"a","content":"secret'),
  });
  const { id } = await memory.addMemory({ ...note, content: 'secret', tags: ['secret'] });
  await memory.getActiveProjects();
  await memory.search('secret');
  await memory.getDocumentChunks('secret.pdf', 'secret');
  await memory.getSpecificChunkContent('secret.pdf', 1);
  const lines = [...vi.mocked(console.error).mock.calls, ...vi.mocked(console.warn).mock.calls].map(String);
  // The id has to show up first. With nothing logged at all, the check for the secret would pass
  // without proving anything.
  expect(lines.join('\n')).toContain(id);
  expect(lines.join('\n')).not.toContain('secret');
});

test('a folder that vanishes while the store is read counts as empty', async () => {
  // So many nested folders keep the walk busy long enough to be interrupted.
  const deep = Array.from({ length: 150 }, () => 'd').join('/');
  const { memory, basePath } = await open({ [`${deep}/x.jsonl`]: '', 'a.jsonl': toLines(note) });
  const reading = memory.getMemories();
  // Gives the read a head start of twenty turns, so that the folders vanish under it and not
  // before it.
  for (let turn = 0; turn < 20; turn++) await setImmediate();
  rmSync(join(basePath, 'd'), { recursive: true });
  // The read must finish instead of failing, with the one note outside the removed folders.
  expect(await reading).toHaveLength(1);
});
