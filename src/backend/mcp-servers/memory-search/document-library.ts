import { readFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { z } from 'zod';
import { isMissing } from '#base/files/json-file.js';
import { parseJson } from '#base/files/parse-json.js';
import { resolveWithinRoot } from '#base/paths/path-policy.js';
import { readAudienceFilter } from '#store/privacy/audience.js';

const text = z.string().catch('');
const texts = z.array(z.string()).catch([]);
const count = z.number().catch(0);

const documentSchema = z.object({
  sourceName: text,
  /** The source name without its ending. */
  title: text,
  documentType: text,
  contentNature: text,
  /** Empty when nobody knows when it was written. */
  originalTimestamp: text,
  ingestedAt: text,
  wordCount: count,
  characterCount: count,
  userTags: texts,
  aiGeneratedTags: texts,
  userSummary: text,
  aiSummary: text,
  /** Base name of the file that holds the whole text. */
  safeFilename: text,
  /** Empty when it belongs to none. */
  projectId: text,
});
const indexSchema = z.object({ documents: z.array(documentSchema).default([]) });
const contentSchema = z.object({ content: z.object({ fullText: text }).catch({ fullText: '' }) });

export type IngestedDocument = z.output<typeof documentSchema>;
export type LibraryPlaces = { memoryRoot: string; profileDir: string };

/** Reads what the ingestion of documents has left in the memory folder, as far as it may be told. */
export function createDocumentLibrary({ memoryRoot, profileDir }: LibraryPlaces) {
  const folder = resolve(memoryRoot, 'ingested-documents');

  /** Undefined when nothing was ever ingested. */
  async function listDocuments(): Promise<IngestedDocument[] | undefined> {
    const index = await readJson(join(folder, 'documents_index.json'));
    if (index === undefined) return undefined;
    const { documents } = indexSchema.parse(index);
    const isTold = await readAudienceFilter(memoryRoot, profileDir);
    return isTold ? documents.filter(isTold) : documents;
  }

  /** The whole text; undefined when its file does not exist. */
  async function readFullText({ safeFilename }: IngestedDocument): Promise<string | undefined> {
    // An index may come from an imported backup and name a file anywhere.
    const file = resolveWithinRoot(folder, `${safeFilename}.json`);
    if (!file.ok) throw new Error(file.error.message);
    const content = await readJson(file.path);
    return content === undefined ? undefined : contentSchema.parse(content).content.fullText;
  }

  return { listDocuments, readFullText };
}

async function readJson(path: string): Promise<unknown> {
  try {
    return parseJson(await readFile(path, 'utf8'));
  } catch (error) {
    if (isMissing(error)) return undefined;
    throw error;
  }
}
