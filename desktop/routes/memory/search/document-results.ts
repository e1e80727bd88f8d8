import { createPhraseFilter } from '#shared/texts/folded-pattern.js';
import { isRecord, type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import { pickTold } from '#store/privacy/audience.js';
import { cutSnippet } from '../../../memory/recall/snippet.js';
import {
  type FoundPassage,
  findPassages,
  listPassagesWith,
} from '../../../utils/knowledge/ingested-documents/find-passages.js';
import { openDocumentsIndex } from '../../../utils/knowledge/ingested-documents/library-files.js';

/**
 * Finds ingested documents by what is known of them, and then by their texts, in the form of memories. An empty text finds
 * all.
 */
export async function findDocuments(memoryPath: string, text: string, maxCount: number) {
  const described = (await findDescribed(memoryPath, text)).slice(0, maxCount);
  return joinFound(described, await findPassages(memoryPath, text, maxCount), text).slice(0, maxCount);
}

/** All documents that hold the words of a text, in the same form. */
export async function listDocumentsWith(memoryPath: string, text: string) {
  return joinFound(await findDescribed(memoryPath, text), await listPassagesWith(memoryPath, text), text);
}

async function findDescribed(memoryPath: string, text: string) {
  const isIn = createPhraseFilter(text);
  const index = await openDocumentsIndex(memoryPath).read();
  const known = listOf(index.documents).filter(isRecord).map(parseDocument);
  const documents = await pickTold(memoryPath, known);
  return documents
    .filter(({ title, userSummary, aiSummary, tags, sourceName }) =>
      [title, userSummary, aiSummary, tags.join(' '), sourceName].some(isIn),
    )
    .map((document) => toResult(document, document.aiSummary || document.userSummary));
}

function joinFound(described: ReturnType<typeof toResult>[], passages: FoundPassage[], text: string) {
  const ids = new Set(described.map(({ data }) => data.documentId));
  const others = passages.filter(({ document }) => !ids.has(document.id));
  return [
    ...described,
    ...others.map(({ document, passage }) => toResult(parseDocument(document), cutSnippet(passage, text))),
  ];
}

type IndexedDocument = ReturnType<typeof parseDocument>;

function parseDocument(document: JsonRecord) {
  return {
    id: textOf(document.id),
    title: textOf(document.title),
    sourceName: textOf(document.sourceName),
    documentType: textOf(document.documentType) || 'unknown',
    wordCount: Number(document.wordCount) || 0,
    documentPath: document.documentPath,
    ingestedAt: textOf(document.ingestedAt) || undefined,
    projectId: textOf(document.projectId),
    userSummary: textOf(document.userSummary),
    aiSummary: textOf(document.aiSummary),
    tags: [...listOf(document.userTags), ...listOf(document.aiGeneratedTags)].map(String),
  };
}

function toResult(document: IndexedDocument, says: string) {
  const { id, title, documentType, wordCount, sourceName, documentPath, projectId, tags } = document;
  return {
    id: `doc_${id}`,
    type: 'ingested_document',
    content: `[Document: ${title}]\nType: ${documentType} | Words: ${wordCount}\n${says}`,
    timestamp: document.ingestedAt,
    tags: [
      'ingested_document',
      `document_type:${documentType}`,
      ...(projectId ? [`project:${projectId}`] : []),
      ...tags,
    ],
    data: { documentId: id, sourceName, documentType, wordCount, documentPath },
  };
}
