/*
 * Checks the search by name and the search for passages against real files in a temporary folder.
 * All tests share that folder and run in order: each one replaces the index, but the text files of
 * earlier tests stay.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { findPassages } from './find-passages.js';
import { embeddedGetDocumentsIndexForAPI, embeddedSearchDocuments } from './ingested-documents.js';

const memoryPath = await mkdtemp(join(tmpdir(), 'documents-'));
afterAll(() => rm(memoryPath, { recursive: true }));
const documentsDir = join(memoryPath, 'ingested-documents');

/**
 * Replaces the whole index. With undefined the key is left out of the JSON, so the file holds just
 * "{}".
 */
async function writeDocuments(documents: unknown): Promise<void> {
  await mkdir(documentsDir, { recursive: true });
  await writeFile(join(documentsDir, 'documents_index.json'), JSON.stringify({ documents }));
}

// Has to come first, while no index has been written yet.
test('before the first document the list is empty', async () => {
  const index = await embeddedGetDocumentsIndexForAPI(memoryPath);
  expect(index).toMatchObject({ version: '1.0.0', documents: [] });
  expect(await embeddedSearchDocuments(memoryPath, 'notes')).toEqual([]);
});

// The first matches by title, the second by both names, and the third not at all, since case
// counts. Missing tags come back as empty lists.
test('a document is found by its exact name, with or without its ending', async () => {
  await writeDocuments([
    { id: 'a', sourceName: 'bees.pdf', title: 'bees', safeFilename: 'bees-a', userTags: ['garden'] },
    { id: 'b', sourceName: 'bees', title: 'bees', safeFilename: 'bees-b' },
    { id: 'c', sourceName: 'Bees.pdf', title: 'Bees', safeFilename: 'bees-c' },
  ]);
  await writeFile(join(documentsDir, 'bees-a.json'), '{"content":{"fullText":"Buzz"}}');
  const found = await embeddedSearchDocuments(memoryPath, 'bees', { includeContent: true });
  expect(found).toMatchObject([
    { id: 'a', userTags: ['garden'], fullContent: { content: { fullText: 'Buzz' } } },
    { id: 'b', userTags: [], aiGeneratedTags: [] },
  ]);
  // No text file was written for this one, so the field is left out rather than set to undefined.
  expect(found[1]).not.toHaveProperty('fullContent');
});

test('a text that came later than the list, as from another computer, is found', async () => {
  await writeDocuments([{ id: 'late', sourceName: 'tides.pdf', title: 'tides', safeFilename: 'tides-late' }]);
  // This search opens the library and keeps it in memory. The document without a file is not
  // marked as read, so the next search tries it again.
  expect(await findPassages(memoryPath, 'driftwood', 5)).toEqual([]);
  await writeFile(join(documentsDir, 'tides-late.json'), '{"content":{"fullText":"It brings driftwood"}}');
  expect(await findPassages(memoryPath, 'driftwood', 5)).toMatchObject([{ document: { id: 'late' } }]);
});

test('an imported list cannot make the model read other files', async () => {
  await writeFile(join(memoryPath, 'secret.json'), '"private"');
  // The name contains a slash, so no path is formed from it. The document itself is still found,
  // only without its text.
  await writeDocuments([{ id: 'a', sourceName: 'x', title: 'x', safeFilename: '../secret' }]);
  const [found] = await embeddedSearchDocuments(memoryPath, 'x', { includeContent: true });
  expect(found).toBeDefined();
  expect(found).not.toHaveProperty('fullContent');
});

test('a list of another shape is reported, not taken for an empty one', async () => {
  // An object without a list passes when the index is read, so it is the search that has to reject
  // it.
  await writeDocuments(undefined);
  await expect(embeddedSearchDocuments(memoryPath, 'x')).rejects.toThrow('lists no documents');
});
