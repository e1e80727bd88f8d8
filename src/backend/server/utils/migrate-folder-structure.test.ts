/*
 * Runs the migration on a small store holding files that should move and files that should stay,
 * then compares the report and the complete list of files. A second run shows that repeating it
 * changes nothing.
 */
import { expect, test } from 'vitest';
import { createTestStore } from '#store/test-store.js';
import { migrateFolderStructure } from './migrate-folder-structure.js';

const stores = createTestStore();

test('loose conversations move to where they are looked for, and everything else stays', async () => {
  const store = await stores.open({
    'Claude/a.jsonl': 'a',
    'Claude/b.json': 'b',
    'Claude/notes.txt': '',
    'Claude/taken.jsonl': 'loose',
    'Claude/imported/taken.jsonl': 'imported',
    'Claude/converted/graph.json': '',
    'Cursor/app.jsonl': '',
    'Lumora/chat.jsonl': '',
    'Lumora/backfilled.json': '',
    'Lumora/keystones.json': '',
    'Grok/loose.jsonl': '',
  });
  // The report follows the order of the providers in the migration. Claude counts two, since
  // taken.jsonl stays behind.
  expect(await migrateFolderStructure(store.basePath)).toEqual({
    success: true,
    migrated: ['Claude: 2 files', 'Lumora: 1 files', 'Cursor: 1 files'],
    errors: [],
  });
  expect(await store.list()).toEqual([
    'Claude/converted/graph.json',
    'Claude/imported/a.jsonl',
    'Claude/imported/b.json',
    'Claude/imported/taken.jsonl',
    'Claude/notes.txt',
    'Claude/taken.jsonl',
    'Cursor/imported/app.jsonl',
    'Grok/loose.jsonl',
    'Lumora/backfilled.json',
    'Lumora/imported/chat.jsonl',
    'Lumora/keystones.json',
  ]);
  // The file already imported keeps its own text and is not overwritten by the loose one.
  expect(await store.read('Claude/imported/taken.jsonl')).toBe('imported');
  expect(await migrateFolderStructure(store.basePath)).toEqual({ success: true, migrated: [], errors: [] });
});
