/*
 * Stores a document as several memories: the user's summary if there is one, the chunks, a summary
 * by the model, and the whole text. A tag with the batch id ties them together. JSON documents are
 * flattened first, and chunks, summary and stored original all work on that flattened text. The
 * model is optional throughout: `ask` turns a missing client or a failed call into an empty
 * answer, from which no tags and no summary follow. A failed write of a summary or chunk, however,
 * ends the import, and what was stored before it stays.
 */
import { countWords } from '#shared/texts/count-words.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { randomId } from '#shared/values/random-id.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { askChatModel, type ChatClient } from '../openai-chat.js';
import { flattenJson } from './flatten-json.js';
import { splitIntoChunks } from './split-into-chunks.js';

export type DocumentToStore = {
  content: string;
  sourceName: string;
  contentNature: string;
  documentType?: string;
  tags?: string[];
  originalTimestamp?: string;
  projectId?: string;
  documentSummary?: string;
};

const MAX_SUMMARIZED_LENGTH = 90_000;
const MAX_SUMMARY_TOKENS = 1500;

/** Stores a document in parts that can be found one by one, with tags and a summary of a model where there is one. */
export async function handleDocumentIngestion(
  memory: Pick<MemoryManager, 'addMemory'>,
  client: ChatClient | null | undefined,
  document: DocumentToStore,
) {
  const { sourceName, contentNature, documentType = 'unknown', tags = [], projectId } = document;
  const { originalTimestamp, documentSummary = '' } = document;
  // Checked before anything is written, so a refused document leaves no parts behind.
  if (!document.content || !sourceName) throw new Error('Content and sourceName are required.');
  if (!contentNature) throw new Error('contentNature is required.');
  if (!client) console.warn('[DocumentIngestion] Without a model, the document gets no tags and no summary');

  const batch = randomId(8);
  const documentId = `doc_ingest_${batch}`;
  const batchTag = `ingestion_batch:${documentId}`;
  // An empty `originalTimestamp` counts as missing; the parts then bear the time of the import and
  // no `original_doc_date` tag.
  const timestamp = originalTimestamp || new Date().toISOString();
  const describe = `Document: ${sourceName}\nType: ${documentType}\nNature: ${contentNature}`;

  // Adds the tags that the summaries and chunks have in common. The batch tag is not among them,
  // so callers must pass it themselves.
  const store = (type: string, content: string, ownTags: string[]) =>
    memory.addMemory({
      type,
      content,
      tags: [
        ...tags,
        `source_document:${sourceName}`,
        `document_type:${documentType}`,
        `content_nature:${contentNature}`,
        ...ownTags,
        ...(originalTimestamp ? [`original_doc_date:${originalTimestamp}`] : []),
      ],
      timestamp,
      projectId,
    });

  if (documentSummary.trim()) await store('document_summary', documentSummary.trim(), [batchTag]);

  const text = /\.json$/i.test(sourceName) ? flattenJson(document.content, sourceName) : document.content;
  const chunks = splitIntoChunks(text);
  let aiTagsApplied = 0;
  // One chunk after the other: each is tagged and stored before the model is asked about the next,
  // so a long document means as many calls in a row as it has chunks.
  for (const [index, chunk] of chunks.entries()) {
    const aiTags = await suggestTags(chunk);
    aiTagsApplied += aiTags.length;
    // Counted from 1, so the last of three chunks bears `chunk_index:3` and `total_chunks:3`.
    const place = [`chunk_index:${index + 1}`, `total_chunks:${chunks.length}`];
    await store('document_chunk', chunk, [...place, batchTag, ...aiTags]);
  }

  // Blank text is not sent to the model.
  const summary = text.trim() ? await summarize() : '';
  if (summary) await store('document_ai_summary', summary, [batchTag, 'ai_generated_summary:true']);
  // By now the chunks are stored and can be found, so losing the whole text is logged and the
  // import still succeeds.
  await storeOriginal().catch((error) =>
    console.error('[DocumentIngestion] The whole text could not be stored:', errorMessage(error)),
  );
  // `entriesCreated` counts the chunks alone, not the summaries or the original.
  return {
    entriesCreated: chunks.length,
    documentId,
    aiTagsApplied,
    aiOverallSummaryGenerated: summary !== '',
  };

  async function suggestTags(chunk: string): Promise<string[]> {
    const answer = await ask({
      system: 'You are an expert in text analysis and tagging.',
      prompt: `${describe}\n\n"""\n${chunk}\n"""\n\nSuggest 3-5 keyword tags for this part of the document. Answer with the tags alone, separated by commas.`,
    });
    // `Sea, Wind` becomes `ai_tag:sea` and `ai_tag:wind`. An empty answer splits into one empty
    // string, which the filter removes.
    return answer
      .split(',')
      .map((tag) => tag.trim().toLowerCase())
      .filter(Boolean)
      .map((tag) => `ai_tag:${tag}`);
  }

  function summarize(): Promise<string> {
    const content = shortenText(text, MAX_SUMMARIZED_LENGTH, '... [truncated for summary]');
    return ask({
      system: 'You are an expert in document summarization.',
      prompt: `Summarize this document as a whole.\n\n${describe}\nUser Summary: ${documentSummary || 'N/A'}\n\n"""\n${content}\n"""`,
      maxTokens: MAX_SUMMARY_TOKENS,
    });
  }

  /** Empty without a client, and when the call fails: the document is worth more than what a model says of it. */
  async function ask(request: Parameters<typeof askChatModel>[1]): Promise<string> {
    if (!client) return '';
    return askChatModel(client, request).catch((error) => {
      console.error('[DocumentIngestion] A call to the model failed:', errorMessage(error));
      return '';
    });
  }

  function storeOriginal() {
    const safeFileName = `${toSafeName(sourceName)}-${batch.split('_')[0]}`;
    // Does not go through `store`: the original carries neither the document's own tags nor its
    // type and nature, and its time is that of the import.
    return memory.addMemory({
      type: 'document_original',
      content: text,
      tags: [
        `source_document:${sourceName}`,
        batchTag,
        `original_filename:${safeFileName}`,
        'direct_access:enabled',
      ],
      timestamp: new Date().toISOString(),
      projectId,
      data: {
        originalFileName: sourceName,
        safeFileName,
        contentLength: text.length,
        wordCount: countWords(text),
      },
    });
  }
}

/** "Report: May/June.txt" → "Report-May-June" */
function toSafeName(sourceName: string): string {
  // Cuts off the last ending only: `notes.tar.gz` becomes `notes.tar`.
  const title = sourceName.replace(/\.[^.]+$/, '');
  const name = title
    .replace(/[<>:"/\\|?*\s]+/g, '-')
    .replace(/-+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, 50);
  // Names that shrink below three characters keep a dash for each character replaced: `A?.md`
  // gives `A-` instead of `A`.
  return name.length >= 3 ? name : title.replace(/[^a-z0-9]/gi, '-').slice(0, 30);
}
