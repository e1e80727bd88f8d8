/*
 * Answers with a document of the ingested library in the shape of a text source. The id from the
 * request is looked up in the library's index, the entry's `safeFilename` leads to a stored JSON
 * file, and the text in it is trimmed and cut. The checks run from the request to the index to the
 * file, so each failure gets its own message.
 */
import { readFile } from 'node:fs/promises';
import { Router } from 'express';
import { parseJson } from '#base/files/parse-json.js';
import { cutText } from '#shared/texts/cut-text.js';
import { errorMessage, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { IngestedSource } from '#shared/writing/writing-sources.js';
import { embeddedGetDocumentsIndexForAPI } from '../../../utils/knowledge/ingested-documents/ingested-documents.js';
import { findDocumentPath } from '../../../utils/knowledge/ingested-documents/library-files.js';
import { Refusal } from '../../../utils/system/http/refusal.js';
import { openWriting, type WritingContext } from '../writing-context.js';
import { MAX_SOURCE_LENGTH } from './file-source.js';

const MAX_LABEL_LENGTH = 120;

/** A document of the library as a source. Nothing is stored here. */
export function createIngestedSourceRoutes(context: WritingContext) {
  return Router().post('/content/sources/from-ingested', async (req, res) => {
    const documentId = textOf(recordOf(req.body).documentId);
    if (!documentId) throw new Refusal(400, 'documentId is required');
    openWriting(context);
    const { memoryPath } = context.resolvedPaths;
    const { documents } = await embeddedGetDocumentsIndexForAPI(memoryPath);
    // An empty library is told apart from an unknown id: both are 404, but only here is the user
    // sent to import something.
    if (listOf(documents).length === 0) {
      throw new Refusal(404, 'No ingested documents found yet — ingest a document via Importers first.');
    }
    const entry = documents.find(({ id }) => id === documentId);
    if (!entry) throw new Refusal(404, `Document not found (id: ${documentId})`);
    const text = await readDocument(findDocumentPath(memoryPath, entry.safeFilename));
    // `readDocument` trims, so a text of blanks alone arrives as an empty string and is refused
    // here.
    if (!text) throw new Refusal(422, 'Document has no readable text content.');

    const { id, title, sourceName, documentType, wordCount } = entry;
    // `||` also passes over empty strings: a document with an empty title takes its source name,
    // and without either the fixed label.
    const label = cutText(title || sourceName || 'Ingested document', MAX_LABEL_LENGTH);
    res.json({
      success: true,
      source: { type: 'text', label, content: cutText(text, MAX_SOURCE_LENGTH), sourceUrl: null },
      meta: {
        id,
        sourceName,
        documentType,
        wordCount,
        truncated: text.length > MAX_SOURCE_LENGTH,
        originalLength: text.length,
      },
    } satisfies IngestedSource);
  });
}

async function readDocument(path: string | null): Promise<string> {
  // Thrown outside the `try`, since the `catch` below would turn this 500 into a 404.
  if (!path) {
    throw new Refusal(500, 'Document metadata has no usable safeFilename — index may be corrupt.');
  }
  try {
    // The text is expected at `content.fullText` of the stored JSON. A file that cannot be read
    // ends in the `catch` as a 404.
    const { content } = recordOf(parseJson(await readFile(path, 'utf8')));
    return textOf(recordOf(content).fullText).trim();
  } catch (error) {
    throw new Refusal(404, `Document file unreadable: ${errorMessage(error) || 'unknown error'}`);
  }
}
