import { tagValue } from '#shared/memory/tag-value.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { createPhraseFilter } from '#shared/texts/folded-pattern.js';
import type { ToldCore } from '../privacy/told-records.js';
import { type MemoryEntry, type StoredEntry, timeOf } from '../records/memory-entry.js';
import { storeLog } from '../store-log.js';

type DocumentSummary = {
  sourceName: string;
  userSummary: string;
  aiSummary: string;
  documentType: string;
  contentNature: string;
  originalDocDate: string;
  userTags: string[];
  lastUpdated: string | undefined;
};

/** One part of a document: a summary, a piece of its text, or the whole text. */
type DocumentPart = Pick<MemoryEntry, 'type' | 'tags' | 'timestamp' | 'data'> & {
  contentSnippet: string;
  fullContent?: string;
  chunkIndex?: number;
  aiChunkSummary?: string;
  safeFileName?: string;
};

const BOOKKEEPING_TAGS = [
  'source_document:',
  'ingestion_batch:',
  'ai_generated_summary:',
  'chunk_index:',
  'total_chunks:',
  'ai_tag:',
];
const DEFAULT_CHUNK_COUNT = 50;
const SNIPPET_LENGTH = 300;

/** Reads the documents that were ingested as memories: summaries, chunks and whole texts, joined by their tags. */
export function createIngestedDocuments({ core }: { core: ToldCore }) {
  async function listIngestedDocuments(maxCount = 20): Promise<DocumentSummary[]> {
    const documents = new Map<string, DocumentSummary>();
    const records = await core.recent();
    const summaries = ['document_summary', 'document_ai_summary'].flatMap((type) => records.find({ type }));
    for (const entry of summaries) {
      const sourceName = tagValue(entry.tags, 'source_document:');
      if (sourceName === undefined) continue;
      const document = documents.get(sourceName) ?? emptySummary(sourceName, entry.timestamp);
      documents.set(sourceName, document);
      addToSummary(document, entry);
    }
    return [...documents.values()]
      .sort((a, b) => timeOf({ timestamp: b.lastUpdated }) - timeOf({ timestamp: a.lastUpdated }))
      .slice(0, maxCount);
  }

  /** The document's summary, its chunks in order, its AI summary and its whole text, as far as they exist. */
  async function getDocumentChunks(
    sourceName: string,
    chunkQuery?: string,
    maxChunks?: number,
  ): Promise<DocumentPart[]> {
    storeLog.info('getDocumentChunks called');
    const entries = (await core.recent()).find({ tags: [`source_document:${sourceName}`] });
    const partsOfType = (type: string) => entries.filter((entry) => entry.type === type);
    const isIn = createPhraseFilter(chunkQuery?.trim() ? chunkQuery : '');
    const chunks = partsOfType('document_chunk')
      .filter((chunk) => isIn(chunk.content))
      .map(describeChunk)
      .sort((a, b) => a.chunkIndex - b.chunkIndex)
      .slice(0, typeof maxChunks === 'number' && maxChunks > 0 ? maxChunks : DEFAULT_CHUNK_COUNT);
    return [
      ...partsOfType('document_summary').slice(0, 1).map(describeSummary),
      ...chunks,
      ...partsOfType('document_ai_summary').slice(0, 1).map(describeSummary),
      ...partsOfType('document_original').slice(0, 1).map(describeOriginal),
    ];
  }

  async function getSpecificChunkContent(
    sourceName: string,
    chunkIndex: number | string,
  ): Promise<string | null> {
    storeLog.info('getSpecificChunkContent called');
    const chunk = (await core.recent())
      .find({ type: 'document_chunk', tags: [`source_document:${sourceName}`] })
      .find((entry) => entry.tags?.includes(`chunk_index:${chunkIndex}`));
    if (!chunk) storeLog.info('Chunk not found');
    return chunk?.content ?? null;
  }

  return { listIngestedDocuments, getDocumentChunks, getSpecificChunkContent };
}

function emptySummary(sourceName: string, lastUpdated: string | undefined): DocumentSummary {
  return {
    sourceName,
    userSummary: '',
    aiSummary: '',
    documentType: '',
    contentNature: '',
    originalDocDate: '',
    userTags: [],
    lastUpdated,
  };
}

function addToSummary(document: DocumentSummary, { type, content, timestamp, tags = [] }: StoredEntry) {
  document[type === 'document_summary' ? 'userSummary' : 'aiSummary'] = content;
  if (timeOf({ timestamp }) > timeOf({ timestamp: document.lastUpdated })) document.lastUpdated = timestamp;
  for (const tag of tags) {
    const value = tag.slice(tag.indexOf(':') + 1);
    if (tag.startsWith('document_type:')) document.documentType = value;
    else if (tag.startsWith('content_nature:')) document.contentNature = value;
    else if (tag.startsWith('original_doc_date:')) document.originalDocDate = value;
    else if (!BOOKKEEPING_TAGS.some((prefix) => tag.startsWith(prefix)) && !document.userTags.includes(tag)) {
      document.userTags.push(tag);
    }
  }
}

function describeSummary({ type, content, tags, timestamp }: StoredEntry): DocumentPart {
  return { type, contentSnippet: content, tags, timestamp };
}

function describeChunk({ type, content, tags, data }: StoredEntry) {
  const summary = data?.ai_chunk_summary;
  return {
    type,
    chunkIndex: Number.parseInt(tagValue(tags, 'chunk_index:') ?? '', 10) || 0,
    contentSnippet: shortenText(content, SNIPPET_LENGTH, '...'),
    fullContent: content,
    tags,
    aiChunkSummary: typeof summary === 'string' && summary ? summary : 'N/A',
  };
}

function describeOriginal({ type, content, tags, timestamp, data }: StoredEntry): DocumentPart {
  const fileName = data?.safeFileName;
  return {
    type,
    contentSnippet: 'Full document available for direct access',
    fullContent: content,
    tags,
    timestamp,
    data,
    safeFileName: typeof fileName === 'string' && fileName ? fileName : 'document',
  };
}
