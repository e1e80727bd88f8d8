import { expect, test } from 'vitest';
import { createTestStore, toLines } from '../test-store.js';

const { open } = createTestStore();

function part(type: string, content: string, day: number, ...tags: string[]) {
  return { id: `${type}-${content}`, type: `document_${type}`, content, timestamp: `2026-01-0${day}`, tags };
}
const story = 'source_document:story.md';
const { memory } = await open({
  'documents.jsonl': toLines(
    part('summary', 'first', 5, story, 'document_type:essay', 'ai_tag:memory', 'ingestion_batch:7', 'family'),
    part('summary', 'second', 3, story, 'family'),
    part('ai_summary', 'by a model', 6, 'source_document:newer.md'),
    part('chunk', 'Tea at ten', 1, story, 'chunk_index:10'),
    { ...part('chunk', 'Two teas', 1, story, 'chunk_index:2'), data: { ai_chunk_summary: 'tea' } },
    part('chunk', 'x'.repeat(301), 1, story),
    { ...part('original', 'whole text', 1, story), data: { safeFileName: 'story' } },
    part('chunk', 'only a chunk', 1, 'source_document:other.md'),
  ),
});

test('lists documents by their summaries, the latest first', async () => {
  const documents = await memory.listIngestedDocuments();
  expect(documents.map(({ sourceName }) => sourceName)).toEqual(['newer.md', 'story.md']);
  expect(documents[0]).toMatchObject({ userSummary: '', aiSummary: 'by a model' });
  expect(documents[1]).toEqual({
    sourceName: 'story.md',
    userSummary: 'second',
    aiSummary: '',
    documentType: 'essay',
    contentNature: '',
    originalDocDate: '',
    userTags: ['family'],
    lastUpdated: '2026-01-05',
  });
  expect(await memory.listIngestedDocuments(1)).toHaveLength(1);
});

test('gives the parts of a document in reading order', async () => {
  const parts = await memory.getDocumentChunks('story.md', '  ', -5);
  expect(parts.map(({ type, contentSnippet }) => [type, contentSnippet])).toEqual([
    ['document_summary', 'first'],
    ['document_chunk', `${'x'.repeat(300)}...`],
    ['document_chunk', 'Two teas'],
    ['document_chunk', 'Tea at ten'],
    ['document_original', 'Full document available for direct access'],
  ]);
  expect(parts[2]).toMatchObject({ chunkIndex: 2, aiChunkSummary: 'tea', fullContent: 'Two teas' });
  expect(parts.at(-1)).toMatchObject({ fullContent: 'whole text', safeFileName: 'story' });
  const found = await memory.getDocumentChunks('story.md', 'TEA', 1);
  expect(found.filter(({ type }) => type === 'document_chunk')).toMatchObject([{ chunkIndex: 2 }]);
  expect(await memory.getDocumentChunks('unknown.md')).toEqual([]);
});

test('finds one chunk by its exact number', async () => {
  expect(await memory.getSpecificChunkContent('story.md', 2)).toBe('Two teas');
  expect(await memory.getSpecificChunkContent('story.md', '02')).toBeNull();
});
