/*
 * Turns one found document into up to three items of the same shape, one for each source of text,
 * and reads the full text out of the stored file's nested content.
 */
import type { DocumentChunkItem } from '#shared/imports/ingested-documents.js';
import { cutText } from '#shared/texts/cut-text.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { DocumentSearchResult } from './ingested-documents.js';

const SNIPPET_LENGTH = 200;

/** The user's summary, that of a model and the text itself, as far as they exist. */
export function listLayers(document: DocumentSearchResult): DocumentChunkItem[] {
  const { id, userSummary, aiSummary, userTags, aiGeneratedTags } = document;
  const { documentType, contentNature, wordCount, safeFilename, ingestedAt: timestamp } = document;
  const fullText = readFullText(document);
  // The facts that all layers share; only the summary type tells them apart.
  const describe = (summaryType: DocumentChunkItem['metadata']['summaryType']) => ({
    timestamp,
    metadata: { documentType, contentNature, wordCount, safeFilename, summaryType },
  });
  // The id of each layer is the document's id with a suffix of its own, so the layers of one
  // document stay distinct. The original carries the tags of both sources, and a tag found in both
  // appears twice.
  const layers: DocumentChunkItem[] = [
    {
      id: `${id}-user-summary`,
      type: 'document_summary',
      contentSnippet: userSummary,
      fullContent: userSummary,
      tags: userTags,
      ...describe('user'),
    },
    {
      id: `${id}-ai-summary`,
      type: 'document_ai_summary',
      contentSnippet: aiSummary,
      fullContent: aiSummary,
      tags: aiGeneratedTags,
      ...describe('ai'),
    },
    {
      id: `${id}-original`,
      type: 'document_original',
      contentSnippet: `${cutText(fullText, SNIPPET_LENGTH)}...`,
      fullContent: fullText,
      tags: [...userTags, ...aiGeneratedTags],
      ...describe('original'),
    },
  ];
  // The test is on the full content, not the snippet: for a missing text the snippet would still
  // be "..." and the layer would stay.
  return layers.filter(({ fullContent }) => fullContent);
}

/** Empty when the file with the text is missing. */
export function readFullText({ fullContent }: Pick<DocumentSearchResult, 'fullContent'>): string {
  return textOf(recordOf(recordOf(fullContent).content).fullText);
}
