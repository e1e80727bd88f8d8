import type { SearchOptions } from '../../../../src/backend/common/search-filters.js';
import type { FoundMemory } from '../../../../src/backend/common/search-memories.js';
import type { JsonRecord } from '../../../../src/shared/records.js';
import { readCount, readFlag, readText, readTexts, readTime, requireText } from '../arguments.js';
import type { ToolCall } from '../built-in-tool.js';
import { clipText } from './clip-text.js';

type SearchScope = 'global' | 'scoped' | 'global_fallback' | 'unfiltered_fallback';

/** They sum up what was said and are no evidence of it. */
export const SUMMARY_TYPES = ['memo', 'conversation_summary'];

const MAX_RESULT_LENGTH = 1500;
/** So many more are fetched before the best are chosen by likeness alone. */
const EVIDENCE_FACTOR = 3;

export async function searchMemory(args: JsonRecord, { memoryManager }: ToolCall) {
  const query = requireText(args, 'query');
  const maxResults = readCount(args, 'maxResults', { fallback: 10, max: 50 });
  const isEvidence = readFlag(args, 'evidence');
  const tags = readTexts(args, 'tags');
  const filters: SearchOptions = {
    type: readText(args, 'type'),
    tags: tags.length > 0 ? tags : undefined,
    projectId: readText(args, 'projectId'),
    timestamp_after: readTime(args, 'after'),
    timestamp_before: readTime(args, 'before'),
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
    return fitting.length > 0 ? fitting : memoryManager.wordSearch(query, wanted);
  });
  const results = (isEvidence ? sortByLikeness(found) : found).slice(0, maxResults);
  return { query, results: results.map(toResult), appliedFilters: { scope, filters, mode } };
}

/** Leaves out the project, then the other filters, until something is found. */
async function searchWider(
  options: SearchOptions,
  find: (options: SearchOptions) => Promise<FoundMemory[]>,
): Promise<{ scope: SearchScope; found: FoundMemory[] }> {
  const { projectId, ...unscoped } = options;
  const { type, tags, ...unfiltered } = unscoped;
  const attempts: [SearchScope, SearchOptions][] = [[projectId ? 'scoped' : 'global', options]];
  if (projectId) attempts.push(['global_fallback', unscoped]);
  if (type || tags) attempts.push(['unfiltered_fallback', unfiltered]);

  let [scope] = attempts[0]!;
  let found: FoundMemory[] = [];
  for (const [nextScope, wanted] of attempts) {
    scope = nextScope;
    found = await find(wanted);
    if (found.length > 0) break;
  }
  return { scope, found };
}

/** A memory that holds the very words has no likeness and keeps its place. */
function sortByLikeness(found: FoundMemory[]): FoundMemory[] {
  const byLikeness = found
    .filter(({ __score }) => __score !== undefined)
    .sort((a, b) => b.__score! - a.__score!);
  return found.map((entry) => (entry.__score === undefined ? entry : byLikeness.shift()!));
}

function toResult({ id, type, timestamp, tags, content, __score }: FoundMemory) {
  const { text, clipped } = clipText(content, MAX_RESULT_LENGTH);
  return { id, type, timestamp, tags, content: text, clipped, __score };
}
