/*
 * Takes a new document into the library in two steps. First the entry and the file with the text
 * are stored, then a model may be asked for a summary and tags, which are written over the stored
 * version. Storing must come first, because the second step looks the document up by its id. A
 * failure to store rejects, while a failed analysis is only reported in the result.
 */
import { setTimeout as delay } from 'node:timers/promises';
import type { DebugLog } from '#base/debug-log.js';
import { isReservedDeviceName } from '#base/paths/path-policy.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import {
  type DocumentIngestion,
  type IngestedDocumentEntry,
  titleOfSource,
} from '#shared/imports/ingested-documents.js';
import { cutText } from '#shared/texts/cut-text.js';
import { toNameForm } from '#shared/texts/same-name.js';
import { randomId } from '#shared/values/random-id.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { WriteText } from '../../models/model-policy/write-text.js';
import { analyzeDocument, type DocumentAnalysis } from './analyze-document.js';
import { describeStoredDocument, storeDocument } from './library-files.js';

export type NewDocument = {
  content: string;
  /** Usually the name of its file. */
  sourceName: string;
  documentType?: string;
  tags?: string[];
  /** When it was written, in any form. */
  originalTimestamp?: string;
  projectId?: string;
  documentSummary?: string;
  contentNature?: string;
  memoryPath: string;
};

type Services = {
  debugLog: DebugLog;
  /** Missing when no model may be asked for a summary. */
  writeText?: WriteText;
};

/**
 * Also stands in for an analysis that takes too long, so a timeout looks like no tags and no
 * summary, without a problem.
 */
const NO_ANALYSIS: DocumentAnalysis & { problem?: string } = { summary: '', tags: [] };

/** More than a list shows, since signs of Markdown are left out there. */
const BEGINNING_LENGTH = 300;

/** Who adds a document hears of a model's summary if it comes that soon. A later one is added all the same. */
const ANALYSIS_PATIENCE_MS = 5000;

/** Adds a document to the library, and to it the summary and tags of a model where there is one. */
export async function embeddedLayeredDocumentIngestion(
  document: NewDocument,
  { debugLog, writeText }: Services,
): Promise<DocumentIngestion> {
  const { sourceName, documentType, contentNature, documentSummary, memoryPath } = document;
  // All line ends become "\n" before anything is counted or stored: "a\r\nb" and "a\nb" both have
  // three characters. The search for an earlier copy compares count and text, so the same document
  // matches whichever system it came from.
  const text = document.content.replace(/\r\n?/g, '\n');
  const entry = createEntry(document, {
    wordCount: await countWords(text),
    characterCount: text.length,
    beginning: cutText(text.trimStart(), BEGINNING_LENGTH),
  });
  let isKnown: boolean;
  try {
    // True when the same document was there before. The new entry then takes its place in the
    // list, and the id returned below is the new one.
    isKnown = await storeDocument(memoryPath, entry, createFile(entry, text));
  } catch (error) {
    throw new Error(`Document ingestion failed: ${errorMessage(error)}`);
  }
  // The race stops only the waiting, not the analysis, which goes on and may still update the
  // library. The timer does not keep the process alive.
  const analysis = writeText
    ? await Promise.race([describe(writeText), delay(ANALYSIS_PATIENCE_MS, NO_ANALYSIS, { ref: false })])
    : NO_ANALYSIS;
  const { id: documentId, safeFilename, wordCount, documentPath } = entry;
  return {
    success: true,
    documentId,
    ...(isKnown && { isKnown }),
    safeFilename,
    wordCount,
    aiTagsGenerated: analysis.tags.length,
    aiSummaryGenerated: analysis.summary !== '',
    ...(analysis.problem && { aiProblem: analysis.problem }),
    documentPath,
  };

  // Never rejects for a failed analysis or write. That matters once the wait is over, since nobody
  // would be left to handle the rejection.
  async function describe(writeText: WriteText): Promise<typeof NO_ANALYSIS> {
    try {
      const facts = { sourceName, documentType, contentNature, documentSummary, text };
      const analysis = await analyzeDocument(facts, writeText);
      // A copy, so the entry stays as it was first stored. The file is built from the same copy,
      // which keeps the summary and tags in the file and in the index equal.
      const described = { ...entry, aiSummary: analysis.summary, aiGeneratedTags: analysis.tags };
      await describeStoredDocument(memoryPath, described, createFile(described, text));
      return analysis;
    } catch (error) {
      debugLog('[documents] stored without an analysis, which failed');
      return { ...NO_ANALYSIS, problem: errorMessage(error) };
    }
  }
}

function createEntry(
  { documentType, tags = [], originalTimestamp, projectId, ...document }: NewDocument,
  facts: Pick<IngestedDocumentEntry, 'wordCount' | 'characterCount' | 'beginning'>,
): IngestedDocumentEntry {
  // Each call draws a new id, even for a document that is already known. The file name contains
  // it, so documents with equal titles do not share a file.
  const id = randomId(8);
  const sourceName = toNameForm(document.sourceName);
  const title = titleOfSource(sourceName);
  const safeFilename = createSafeFilename(title, id);
  return {
    id,
    sourceName,
    title,
    documentType,
    contentNature: document.contentNature || 'unspecified',
    originalTimestamp: originalTimestamp || null,
    ingestedAt: new Date().toISOString(),
    userTags: tags,
    aiGeneratedTags: [],
    userSummary: document.documentSummary ?? '',
    aiSummary: '',
    ...facts,
    projectId: projectId || null,
    documentPath: `memories/ingested-documents/${safeFilename}.json`,
    safeFilename,
  };
}

/**
 * Drops spaces, control characters and those that Windows forbids in names, then cuts the title
 * before adding the id, which therefore stays whole. "Bees: a study" with the id "x1" gives
 * "Beesastudy-x1".
 */
function createSafeFilename(title: string, id: string): string {
  const name = `${cutText(title.replace(/[<>:"/\\|?*\s\0-\x1F]/g, ''), 50)}-${id}`;
  return isReservedDeviceName(name) ? `_${name}` : name;
}

/**
 * The form in which the text lies on the disk. Readers find it under content.fullText, so that
 * path must stay.
 */
function createFile(entry: IngestedDocumentEntry, fullText: string): object {
  const { id, title, sourceName, ingestedAt, wordCount, characterCount } = entry;
  const { userSummary, aiSummary, userTags, aiGeneratedTags, contentNature, documentType } = entry;
  const { originalTimestamp, projectId } = entry;
  return {
    metadata: { id, title, sourceName, ingestedAt, version: '1.0.0' },
    content: { fullText, wordCount, characterCount, structure: 'single_piece' },
    analysis: { userSummary, aiSummary, userTags, aiGeneratedTags, contentNature, documentType },
    ingestion: {
      originalTimestamp,
      projectId,
      processingNotes: `Ingested via embedded layered document processor on ${ingestedAt}`,
    },
  };
}

/**
 * Counts runs of characters without white space, so "a  b\nc" has three words, and a text written
 * without spaces counts as one. Long texts are counted in slices with waits between them.
 */
async function countWords(text: string): Promise<number> {
  const slices = createWorkSlices();
  let count = 0;
  for (const _ of text.matchAll(/\S+/g)) {
    count += 1;
    if (slices.isOver()) await slices.next();
  }
  return count;
}
