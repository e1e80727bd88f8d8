import { cutText } from '#shared/texts/cut-text.js';
import { createPhraseFilter } from '#shared/texts/folded-pattern.js';
import { errorMessage, type JsonRecord } from '#shared/values/unknown-values.js';
import { keepMarks } from '#store/privacy/told-passages.js';
import { readFullText } from '../../knowledge/ingested-documents/document-layers.js';
import type { DocumentSearchResult } from '../../knowledge/ingested-documents/ingested-documents.js';
import { readCount, readText, requireText } from './arguments.js';
import type { BuiltInTool, ToolCall, ToolServices } from './built-in-tool.js';
import { describeParameters, number, text } from './parameters.js';

const CHUNK_LENGTH = 20_000;

const sourceName = text('From list-ingested-documents');

export const documentTools: BuiltInTool[] = [
  {
    name: 'list-ingested-documents',
    description: "Lists the user's documents, with their summaries and tags.",
    parameters: describeParameters({ maxResults: number() }),
    needsYes: false,
    run: listDocuments,
  },
  {
    name: 'get-document-chunks',
    description:
      'Reads a document that the user has added. A long one comes in numbered chunks, which get-specific-chunk-content gives one by one.',
    parameters: describeParameters({ sourceName, chunkQuery: text('Only chunks that hold it') }, [
      'sourceName',
    ]),
    hasWork: hasDocuments,
    needsYes: false,
    run: readDocument,
  },
  {
    name: 'get-specific-chunk-content',
    description: 'Reads one chunk of a document in full.',
    parameters: describeParameters({ sourceName, chunkIndex: number('From 1') }, [
      'sourceName',
      'chunkIndex',
    ]),
    hasWork: hasDocuments,
    needsYes: false,
    run: readChunk,
  },
];

async function hasDocuments({
  embeddedGetDocumentsIndexForAPI,
  resolvedPaths,
  memoryManager,
}: ToolServices): Promise<boolean> {
  const { documents } = await embeddedGetDocumentsIndexForAPI(resolvedPaths.memoryPath);
  return documents.length > 0 || (await memoryManager.countByType('document_chunk')) > 0;
}

async function listDocuments(args: JsonRecord, call: ToolCall) {
  const { embeddedGetDocumentsIndexForAPI, resolvedPaths } = call;
  const maxResults = readCount(args, 'maxResults', { fallback: 20, max: 100 });
  return orFailure('Document listing failed', async () => {
    const { documents } = await embeddedGetDocumentsIndexForAPI(resolvedPaths.memoryPath);
    // The newest, which stand last.
    return { documents: documents.slice(-maxResults), totalDocuments: documents.length };
  });
}

async function readDocument(args: JsonRecord, call: ToolCall) {
  const name = requireText(args, 'sourceName');
  return orFailure('Document chunks retrieval failed', async () => {
    const documents = await findDocuments(name, call);
    // Some imports store a document as a row of memories instead.
    const query = readText(args, 'chunkQuery');
    return documents.length > 0
      ? documents.map((document) => showOneChunk(document, query))
      : call.memoryManager.getDocumentChunks(name, query);
  });
}

async function readChunk(args: JsonRecord, call: ToolCall) {
  const name = requireText(args, 'sourceName');
  const chunkIndex = readCount(args, 'chunkIndex', { fallback: 1, min: 0, max: Number.MAX_SAFE_INTEGER });
  const [document] = await findDocuments(name, call);
  const content =
    (await call.memoryManager.getSpecificChunkContent(name, chunkIndex)) ??
    (document && splitText(readFullText(document))[Math.max(0, chunkIndex - 1)]);
  if (content === undefined) throw new Error(`${name} has no chunk ${chunkIndex}`);
  const origins = document ? [document] : await call.memoryManager.getDocumentChunks(name);
  return keepMarks({ sourceName: name, chunkIndex, content }, ...origins);
}

/** Of a long document only the first part that holds the text in question, since a model pays for each letter. */
function showOneChunk(document: DocumentSearchResult, query = ''): object {
  const chunks = splitText(readFullText(document));
  if (chunks.length < 2) return document;
  const place = chunks.findIndex(createPhraseFilter(query));
  const index = Math.max(0, place);
  const fullContent = { content: { fullText: chunks[index] } };
  return keepMarks({ ...document, fullContent, chunkIndex: index + 1, chunkCount: chunks.length }, document);
}

function splitText(text: string): string[] {
  const chunks: string[] = [];
  for (let start = 0; start < text.length; start += chunks.at(-1)!.length) {
    chunks.push(cutText(text.slice(start), CHUNK_LENGTH));
  }
  return chunks;
}

function findDocuments(name: string, { embeddedSearchDocuments, resolvedPaths }: ToolCall) {
  return embeddedSearchDocuments(resolvedPaths.memoryPath, name, { includeContent: true });
}

async function orFailure<T>(error: string, read: () => Promise<T>): Promise<T | object> {
  try {
    return await read();
  } catch (cause) {
    return { error, details: errorMessage(cause) };
  }
}
