import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { resolveWithinRoot } from '../../../src/backend/base/paths/path-policy.js';
import type { JsonRecord } from '../../../src/shared/records.js';

/** One document as the ingestion lists it; unknown fields are passed on. */
export type IngestedDocumentEntry = JsonRecord & {
  id: string;
  /** The name under which it was ingested, usually a file name. */
  sourceName: string;
  /** The same without its ending. */
  title: string;
  /** Base name of the content file. */
  safeFilename: string;
  userTags?: string[];
  aiGeneratedTags?: string[];
};

export type IngestedDocumentsIndex = {
  version: string;
  createdAt: string;
  lastUpdated: string;
  documents: IngestedDocumentEntry[];
};

export type IngestedDocumentMatch = JsonRecord & { fullContent?: unknown };

/** The index as the ingestion wrote it; empty when it cannot be read. */
export async function embeddedGetDocumentsIndexForAPI(memoryPath: string): Promise<IngestedDocumentsIndex> {
  const now = new Date().toISOString();
  return (
    (await readIndex(memoryPath)) ?? { version: '1.0.0', createdAt: now, lastUpdated: now, documents: [] }
  );
}

/** The documents of exactly this name, with or without its ending. */
export async function embeddedSearchDocuments(
  memoryPath: string,
  name: string,
  { includeContent = false }: { includeContent?: boolean } = {},
): Promise<IngestedDocumentMatch[]> {
  const index = await readIndex(memoryPath);
  if (!index) return [];
  if (!Array.isArray(index.documents)) throw new Error('The index of ingested documents lists no documents');
  const matches = index.documents.filter((entry) => entry.sourceName === name || entry.title === name);
  return Promise.all(
    matches.map(async (entry) => {
      const fullContent = includeContent ? await readContent(memoryPath, entry.safeFilename) : undefined;
      return { ...toMatch(entry), ...(fullContent !== undefined && { fullContent }) };
    }),
  );
}

function toMatch(entry: IngestedDocumentEntry): IngestedDocumentMatch {
  const { id, sourceName, title, documentType, contentNature, ingestedAt, originalTimestamp } = entry;
  const { userSummary, aiSummary, userTags = [], aiGeneratedTags = [], wordCount, safeFilename } = entry;
  return {
    id,
    sourceName,
    title,
    documentType,
    contentNature,
    ingestedAt,
    originalTimestamp,
    userSummary,
    aiSummary,
    userTags,
    aiGeneratedTags,
    wordCount,
    safeFilename,
  };
}

async function readIndex(memoryPath: string): Promise<IngestedDocumentsIndex | null> {
  try {
    return JSON.parse(await readFile(join(documentsDir(memoryPath), 'documents_index.json'), 'utf8'));
  } catch {
    return null;
  }
}

/** The index may come from an imported backup, so its file names are proven before anything is read. */
async function readContent(memoryPath: string, safeFilename: unknown): Promise<unknown> {
  const file = resolveWithinRoot(documentsDir(memoryPath), `${safeFilename}.json`);
  if (!file.ok) return undefined;
  try {
    return JSON.parse(await readFile(file.path, 'utf8'));
  } catch {
    return undefined;
  }
}

function documentsDir(memoryPath: string): string {
  return join(memoryPath, 'ingested-documents');
}
