import { createPhraseFilter } from '#shared/texts/folded-pattern.js';
import { isRecord, type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import { pickTold } from '#store/privacy/audience.js';
import { cutSnippet } from '../../../memory/recall/snippet.js';
import { findPassages } from '../../../utils/knowledge/ingested-documents/find-passages.js';
import { openDocumentsIndex } from '../../../utils/knowledge/ingested-documents/library-files.js';

/**
 * Finds ingested documents by what is known of them, and then by their texts, in the form of memories. An empty text finds
 * all.
 */
export async function findDocuments(memoryPath: string, text: string, maxCount: number) {
  const isIn = createPhraseFilter(text);
  const index = await openDocumentsIndex(memoryPath).read();
  const known = listOf(index.documents).filter(isRecord).map(parseDocument);
  const documents = await pickTold(memoryPath, known);
  const described = documents
    .filter(({ title, userSummary, aiSummary, tags, sourceName }) =>
      [title, userSummary, aiSummary, tags.join(' '), sourceName].some(isIn),
    )
    .slice(0, maxCount)
    .map((document) => toResult(document, document.aiSummary || document.userSummary));
  const found = await findPassages(memoryPath, text, maxCount);
  const others = found.filter(
    ({ document }) => !described.some(({ data }) => data.documentId === document.id),
  );
  return [
    ...described,
    ...others.map(({ document, passage }) => toResult(parseDocument(document), cutSnippet(passage, text))),
  ].slice(0, maxCount);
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
