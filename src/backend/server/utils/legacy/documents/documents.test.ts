/*
 * Checks the chunking, the flattening of JSON and both ways of ingesting a document, with a fake
 * model provider in place of a real one. Each test scripts the provider's answers and failures
 * before the call, so their order has to match the order in which the code asks. The first kind of
 * ingestion writes into a stub that collects entries, the layered one into real files below the
 * test home.
 */
import { join } from 'node:path';
import { OpenAI } from 'openai';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { startFakeProvider } from '#desktop/testing/fake-provider.js';
import { countWords } from '#shared/texts/count-words.js';
import type { NewMemory } from '#store/records/memory-writer.js';
import { openTestHome } from '../test-home.js';
import { handleDocumentIngestion } from './document-ingestion.js';
import { flattenJson } from './flatten-json.js';
import { getDocumentById, handleLayeredDocumentIngestion, searchDocuments } from './layered-ingestion.js';
import { splitIntoChunks } from './split-into-chunks.js';

const { home, read, write } = await openTestHome();
const provider = await startFakeProvider();
afterAll(provider.stop);
beforeEach(provider.reset);
/**
 * Without retries a scripted 500 counts as the failure of one question. A retry would use up the
 * answer meant for the next one.
 */
const client = new OpenAI({ apiKey: 'test-key', baseURL: provider.baseUrls.openai, maxRetries: 0 });

const words = (count: number) => Array(count).fill('wave').join(' ');

// Parts hold at most 400 words, and less than 50 is too short to stand alone before a piece that
// does not fit. So 30 before 390 is dropped (420 words), while 30 after 390 stays as the last
// part. 380 and 21 make 401, one too many; 60 and 20 are joined to 80 after 350 is closed.
test.each([
  [[30], [30]],
  [[300, 60], [360]],
  [
    [300, 150],
    [300, 150],
  ],
  [[30, 390], [390]],
  [
    [390, 30],
    [390, 30],
  ],
  [
    [380, 21],
    [380, 21],
  ],
  [
    [350, 60, 20],
    [350, 80],
  ],
])('paragraphs of %j words become parts of %j', (paragraphs, parts) => {
  // The blank line holds a space, which still has to separate paragraphs.
  expect(splitIntoChunks(paragraphs.map(words).join('\n \n')).map(countWords)).toEqual(parts);
});

test('a paragraph that is too long is cut between sentences', () => {
  // The second paragraph has 450 words, so the pending 60 are closed first. Two sentences then
  // make 300, and the third would exceed 400.
  const chunks = splitIntoChunks(`${words(60)}\n\n${`${words(150)}! `.repeat(3)}`);
  expect(chunks.map(countWords)).toEqual([60, 300, 150]);
});

test('of a JSON document its words are kept', () => {
  expect(flattenJson('{"title": "Tides"}', 'a.json')).toBe(
    '=== JSON Document: a.json ===\n\n## Tides\n\n=== JSON Structure Overview ===\n{\n  "title": "Tides"\n}...',
  );
  // A bare string in a list has no key and is left out, and so is `video`, whose key contains
  // "id".
  const nested = {
    list: ['lost', { body: 'High' }],
    depth: 3,
    harbour: 'Kingston upon Hull',
    video: 'abcdefghijkl',
  };
  expect(flattenJson(JSON.stringify(nested), 'a.json').split('\n').slice(1, 4)).toEqual([
    'High',
    '**depth**: 3',
    '**harbour**: Kingston upon Hull',
  ]);
  expect(flattenJson('{', 'a.json')).toBe('=== JSON Document: a.json (Parse Error) ===\n\n{');
});

test('a document is stored in parts, with what a model says of it', async () => {
  // One answer for each of the two parts, then one for the whole document. The failure in the
  // middle must not stop the ingestion.
  provider.reply(' Sea, TIDES, ');
  provider.fail(500);
  provider.reply('All about waves.');
  const stored: NewMemory[] = [];
  const memory = {
    async addMemory(entry: NewMemory) {
      stored.push(entry);
      return { id: String(stored.length), ...entry };
    },
  };
  const result = await handleDocumentIngestion(memory, client, {
    content: `${words(300)}\n\n${words(150)}`,
    sourceName: 'Tide: Tables.txt',
    contentNature: 'reference',
    tags: ['mine'],
    originalTimestamp: '2020-01-01',
    documentSummary: ' Mine ',
  });
  expect(result).toMatchObject({ entriesCreated: 2, aiTagsApplied: 2, aiOverallSummaryGenerated: true });
  expect(stored.map(({ type }) => type)).toEqual([
    'document_summary',
    'document_chunk',
    'document_chunk',
    'document_ai_summary',
    'document_original',
  ]);
  // `toMatchObject` compares arrays in full, so an added, missing or reordered tag fails here.
  expect(stored[1]).toMatchObject({
    timestamp: '2020-01-01',
    tags: [
      'mine',
      'source_document:Tide: Tables.txt',
      'document_type:unknown',
      'content_nature:reference',
      'chunk_index:1',
      'total_chunks:2',
      `ingestion_batch:${result.documentId}`,
      'ai_tag:sea',
      'ai_tag:tides',
      'original_doc_date:2020-01-01',
    ],
  });
  expect(stored[4]!.data).toMatchObject({
    safeFileName: expect.stringMatching(/^Tide-Tables-/),
    wordCount: 450,
  });
});

test('a document is kept whole, found again, and replaced by its next version', async () => {
  const memoryPath = join(home, 'memories');
  const document = { content: 'High\r\nwater', sourceName: 'My Notes.txt', tags: ['Harbour'], memoryPath };
  provider.reply('SUMMARY: The *tide*.\n\nTAGS: Moon, sea');
  const first = await handleLayeredDocumentIngestion(client, document);
  expect(first).toMatchObject({ aiTagsGenerated: 2, aiSummaryGenerated: true, wordCount: 2 });
  expect(first.safeFilename).toBe(`MyNotes-${first.documentId}`);
  // The second run gets no analysis but has the same name and word count, so its entry replaces
  // the first, and the tag "Moon" goes with it.
  provider.fail(500);
  const second = await handleLayeredDocumentIngestion(client, document);
  expect(await searchDocuments(memoryPath, 'moon')).toEqual([]);
  expect(await searchDocuments(memoryPath, 'HARBOUR', { includeContent: true })).toMatchObject([
    { id: second.documentId, aiSummary: '', fullContent: { content: { fullText: 'High\nwater' } } },
  ]);
  // An empty query matches every entry, which leaves the project as the only reason for finding
  // nothing.
  expect(await searchDocuments(memoryPath, '', { projectId: 'other' })).toEqual([]);
  await expect(getDocumentById(memoryPath, first.documentId)).rejects.toThrow('not found in index');

  const index = 'memories/ingested-documents/documents_index.json';
  // A list cut off in the middle reads as empty for a search, but an ingestion must fail and leave
  // its bytes untouched.
  await write(index, '{"documents": [');
  expect(await searchDocuments(memoryPath, 'harbour')).toEqual([]);
  await expect(handleLayeredDocumentIngestion(null, document)).rejects.toThrow('Document ingestion failed: ');
  expect(await read(index)).toBe('{"documents": [');
});
