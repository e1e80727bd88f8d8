import { findAskedTime } from '#desktop/memory/recall/asked-time.js';
import { rankByPlace, rankTurns } from '#desktop/memory/recall/ranked-turns.js';
import { searchWider } from '#desktop/memory/search-wider.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { keepMarks } from '#store/privacy/told-passages.js';
import { hasFilters, matchesFilters, type SearchOptions } from '#store/search/search-filters.js';
import type { FoundMemory } from '#store/search/search-memories.js';
import { findPassages } from '../../../knowledge/ingested-documents/find-passages.js';
import { SUMMARY_TYPES } from '../../../knowledge/semantic-types/user-voice.js';
import { readCount, readFlag, readText, readTexts, readTime, requireText } from '../arguments.js';
import type { ToolCall } from '../built-in-tool.js';
import { clipText } from './clip-text.js';

const MAX_RESULT_LENGTH = 1500;
/** Of the documents that the user has added, with a passage of each. */
const MAX_DOCUMENTS = 3;
/** So many more are fetched before the best are chosen by likeness alone. */
const EVIDENCE_FACTOR = 3;

export async function searchMemory(args: JsonRecord, { memoryManager, resolvedPaths }: ToolCall) {
  const query = requireText(args, 'query');
  const maxResults = readCount(args, 'maxResults', { fallback: 10, max: 50 });
  const isEvidence = readFlag(args, 'evidence');
  const tags = readTexts(args, 'tags');
  const filters: SearchOptions = {
    type: readText(args, 'type'),
    tags: tags.length > 0 ? tags : undefined,
    projectId: readText(args, 'projectId'),
    timestamp_after: readTime(args, 'after', 'start'),
    timestamp_before: readTime(args, 'before', 'end'),
  };
  const options: SearchOptions = {
    ...filters,
    ...(isEvidence
      ? { max: maxResults * EVIDENCE_FACTOR, excludeTypes: SUMMARY_TYPES, noMemoBoost: true }
      : { max: maxResults, collapse: true }),
  };

  let mode = 'hybrid';
  const { scope, found } = await searchWider(options, async (wanted) => {
    const fitting = await memoryManager.hybridSearch(query, wanted).catch(() => {
      // Without the language model, an imported store can still be searched for words.
      mode = 'substring';
      return memoryManager.substringSearch(query, wanted);
    });
    // Models ask with several words, which hardly ever stand together.
    const sharing = await memoryManager.wordSearch(query, wanted);
    return rankTurns([sharing, isEvidence ? sortByLikeness(fitting) : fitting].map(rankByPlace), {
      memoryManager,
      askedTime: findAskedTime(query, new Date()),
      accepts: (memory) => matchesFilters(memory, wanted),
    });
  });
  const results = found.slice(0, maxResults).map(toResult);
  const passages = hasFilters(filters)
    ? []
    : await findPassages(resolvedPaths.memoryPath, query, MAX_DOCUMENTS).catch(() => []);
  const documents = passages.map(({ document, passage }) =>
    keepMarks({ sourceName: document.sourceName, passage }, document),
  );
  return {
    query,
    results,
    ...(documents.length > 0 && { documents }),
    appliedFilters: { scope, filters, mode },
  };
}

/** A memory that holds the very words has no likeness and keeps its place. */
function sortByLikeness(found: FoundMemory[]): FoundMemory[] {
  const byLikeness = found
    .filter(({ __score }) => __score !== undefined)
    .sort((a, b) => b.__score! - a.__score!);
  return found.map((entry) => (entry.__score === undefined ? entry : byLikeness.shift()!));
}

function toResult(memory: FoundMemory) {
  const { id, type, timestamp, tags, content, __score } = memory;
  const { text, clipped } = clipText(content, MAX_RESULT_LENGTH);
  return keepMarks({ id, type, timestamp, tags, content: text, clipped, __score }, memory);
}
