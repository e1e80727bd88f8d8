/*
 * Shows which shard file a record lands in, and that awkward names still give a file the store can
 * read. The tables write one memory through a store and compare the whole list of its shards with
 * the expected path, so a second file would fail them too. The tests in between call
 * getMemoryFilePath directly, as writers do that have only tags or a conversation context. The
 * last table covers the folder-name rules alone.
 */
import { join, relative } from 'node:path';
import { expect, test, vi } from 'vitest';
import type { NewMemory } from '../records/memory-writer.js';
import { createTestStore } from '../test-store.js';
import { getMemoryFilePath, sanitizeForFolderName } from './shard-path.js';

const { open } = createTestStore();
// The sign in these zone names is reversed: GMT-1 is one hour ahead of UTC, so 23:30 on 31 January
// becomes 00:30 on 1 February.
vi.stubEnv('TZ', 'Etc/GMT-1');

/**
 * The last two tags together select the notebook branch; a row that keeps just the first one is
 * filed under ingested-documents by month.
 */
const page = ['source_document:Work.pdf', 'source:onenote', 'converted:markdown'];

// The last half hour of January in UTC is February where this machine stands.
test.each<[string, Partial<NewMemory>]>([
  ['global/2026-02.jsonl', {}],
  ['proj_1/2026-02.jsonl', { projectId: 'proj_1' }],
  ['Summaries/2026/2026-02.jsonl', { type: 'related_edge', tags: ['consolidation'] }],
  ['vectors/edges/2026/2026-02.jsonl', { type: 'related_edge' }],
  ['Keystone/global/keystone.jsonl', { type: 'keystone', projectId: 'global' }],
  ['Keystone/projects/my-project/keystone.jsonl', { type: 'keystone', projectId: 'My.Project' }],
  ['ingested-documents/work-pdf/2026-02.jsonl', { type: 'document_chunk', tags: page.slice(0, 1) }],
  [
    'Notes/Imported/OneNote/work-pdf/meeting notes.jsonl',
    { type: 'document_chunk', tags: [...page, 'path:Team/Meeting  Notes?.md'] },
  ],
  ['Identity/profile/2026.jsonl', { type: 'identity_profile' }],
  ['Lumora/self-notes/2026.jsonl', { type: 'self_note' }],
  ['Lumora/insights/2026.jsonl', { type: 'daily_insight' }],
  ['Lumora/reflections/2026.jsonl', { type: 'reflection' }],
  ['Timeline/2026.jsonl', { type: 'timeline_event' }],
  [
    'Kestrelbay/conversations/project_alpha__a1b2c3d4.jsonl',
    { tags: ['source:kestrelbay'], conversationTitle: 'Project Alpha', conversationId: 'a1b2c3d4e5f6' },
  ],
  ['ChatGPT/imported/trip.jsonl', { tags: ['chatgpt_web'], conversationTitle: 'Trip' }],
  ['ChatGPT/imported/trip.jsonl', { tags: ['source:chatgpt', 'title:Trip'] }],
  [
    'Lumora-global/imported/trip__gc_1_ab.jsonl',
    { tags: ['source:lumora-global'], conversationTitle: 'Trip', conversationId: 'gc_1_ab' },
  ],
  ['Claude Code/imported/untitled.jsonl', { tags: ['source:claude-code:x'], conversationId: 'untitled' }],
  ['Cursor/imported/site.jsonl', { tags: ['cursor', 'title:Trip'], projectId: 'site' }],
  ['Lumora/imported/x.jsonl', { tags: ['source:lumora'], conversationId: 'x' }],
  ['flow/conversations/g/nodes/n/2026-02.jsonl', { flowContext: { graphId: 'g', nodeId: 'n' } }],
])('a memory goes to %s', async (path, options) => {
  const { memory, list } = await open();
  // The row's options come last so that they can replace the type. A row without one stays "chat",
  // which no type rule claims, so conversation, source tag, flow and project are tried in that
  // order.
  await memory.addMemory({ type: 'chat', content: 'x', timestamp: '2026-01-31T23:30:00Z', ...options });
  expect(await list()).toEqual([path]);
});

test('tags alone place a conversation for writers that know no more of it', async () => {
  const { basePath } = await open();
  // No conversation context is passed, so the source tag decides.
  const placeOf = (...tags: string[]) =>
    relative(basePath, getMemoryFilePath('global', '2026-01-01', 'chat', tags, undefined, basePath));
  // From a tag only the first letter is raised, hence "Chatgpt"; the spelling "ChatGPT" needs a
  // conversation context.
  expect(placeOf('source:chatgpt', 'title:Trip')).toBe(join('Chatgpt', 'imported', 'trip.jsonl'));
  // The title names the file and the id adds its first eight characters.
  expect(placeOf('source:kestrelbay', 'title:Trip', 'conversation:0123456789')).toBe(
    join('Kestrelbay', 'conversations', 'trip__01234567.jsonl'),
  );
});

test('conversations whose titles have no plain letters share no file', async () => {
  const { basePath } = await open();
  const pathOf = (source: string, title: string, id: string) =>
    getMemoryFilePath('global', '2026-01-01', 'chat', [], undefined, basePath, { source, title, id });
  // The last title shrinks to "_2", which has no letters either, so it must not count as a usable
  // name.
  const titles = ['Поездка', '東京の旅', 'Дневник', 'Дневник 2'];
  for (const source of ['kestrelbay', 'chatgpt']) {
    // These ids differ in their last digit alone, so the eight-character suffix "graph_17" is the
    // same for all. Kestrelbay paths differ through the full id in the name, ChatGPT paths through
    // the title, as their id is not used.
    const paths = titles.map((title, place) => pathOf(source, title, `graph_171234567890${place}`));
    expect(new Set(paths).size).toBe(titles.length);
  }
  expect(pathOf('kestrelbay', 'Дневник', 'graph_1712')).toMatch(/conversations.graph_1712__graph_17\.jsonl$/);
});

// The long page names show both limits. 120 characters of "page " end in a space, which is trimmed
// to leave 119; "頁" takes three bytes, so 66 of them make 198 and a 67th would pass 200.
test.each<[string, Partial<NewMemory>]>([
  ['Gemini/imported/embeddings_.jsonl', { tags: ['gemini'], conversationTitle: 'Embeddings' }],
  ['Gemini/imported/con_.jsonl', { tags: ['gemini'], conversationTitle: 'Con' }],
  ['Datasets_/2026-02.jsonl', { projectId: 'Datasets' }],
  ['aux_/2026-02.jsonl', { projectId: 'aux' }],
  [
    'flow/conversations/vectors/embeddings_/2026-02.jsonl',
    { flowContext: { graphId: 'vectors/embeddings' } },
  ],
  [
    `Notes/Imported/OneNote/work-pdf/${'page '.repeat(24).trim()}.jsonl`,
    { type: 'document_chunk', tags: [...page, `path:${'Page '.repeat(100)}`] },
  ],
  [
    `Notes/Imported/OneNote/work-pdf/${'頁'.repeat(66)}.jsonl`,
    { type: 'document_chunk', tags: [...page, `path:${'頁'.repeat(100)}`] },
  ],
])('a name that would be skipped or refused still leads to a readable %s', async (path, options) => {
  const { memory, list } = await open();
  const stored = await memory.addMemory({
    type: 'chat',
    content: 'x',
    timestamp: '2026-01-31T23:30:00Z',
    ...options,
  });
  expect(await list()).toEqual([path]);
  // A correct path is not enough: a shard whose name the reader passes over would be written and
  // never seen again.
  expect(await memory.getMemories()).toEqual([stored]);
});

// Only the last dot splits off an extension, and not when it is the first or last character.
// "!!!.???" has one by that rule, so its two empty halves leave "-" instead of the fallback name.
test.each([
  ['My Notes.PDF', 'my_notes-pdf'],
  ['archive.tar.gz', 'archivetar-gz'],
  ['.hidden', 'hidden'],
  ['notes.', 'notes'],
  ['Time  with Lumora', 'time_with_lumora'],
  ['Café menu', 'caf_menu'],
  ['', 'unknown_document'],
  ['!!!', 'unknown_document'],
  ['!!!.???', '-'],
  ['a'.repeat(100), 'a'.repeat(60)],
])('%j becomes the folder name %j', (name, folder) => {
  expect(sanitizeForFolderName(name)).toBe(folder);
});
