import { findAskedTime } from '#desktop/memory/recall/asked-time.js';
import { findNamedChats } from '#desktop/memory/recall/named-chats.js';
import { rankTurns } from '#desktop/memory/recall/ranked-turns.js';
import { putOldVersionsLast } from '#desktop/memory/recall/versions.js';
import { searchWider } from '#desktop/memory/search-wider.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { nameAsker } from '#store/exchanges/name-asker.js';
import { SUMMARY_TYPES } from '#store/exchanges/user-voice.js';
import { keepMarks } from '#store/privacy/told-passages.js';
import { hasFilters, matchesFilters, type SearchOptions } from '#store/search/search-filters.js';
import type { FoundMemory } from '#store/search/search-memories.js';
import { readQueryWords } from '#store/words/query-words.js';
import { findCanvasNotes } from '../../../canvas/projects/canvas-notes.js';
import { findPassages } from '../../../knowledge/ingested-documents/find-passages.js';
import { readCount, readFlag, readText, readTexts, readTime, requireText } from '../arguments.js';
import type { ToolCall } from '../built-in-tool.js';
import { clipText } from './clip-text.js';

const MAX_RESULT_LENGTH = 1500;
/** Of the documents that the user has added, with a passage of each. */
const MAX_DOCUMENTS = 3;
const MAX_NOTES = 5;
/** So many more are fetched before the best are chosen by their score alone. */
const EVIDENCE_FACTOR = 3;
/** Many memories share some words. */
const MIN_SHARING = 40;

export async function searchMemory(
  args: JsonRecord,
  { memoryManager, projectIndexUtils, resolvedPaths }: ToolCall,
) {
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
    byDateOfEvent: true,
    ...(isEvidence
      ? { max: maxResults * EVIDENCE_FACTOR, excludeTypes: SUMMARY_TYPES, noMemoBoost: true }
      : { max: maxResults, collapse: true }),
  };

  let mode = 'hybrid';
  const { scope, found } = await searchWider(options, async (wanted) => {
    const fitting: FoundMemory[] = await memoryManager.hybridSearch(query, wanted).catch(() => {
      // Without the language model, an imported store can still be searched for words.
      mode = 'substring';
      return memoryManager.substringSearch(query, wanted);
    });
    // Models ask with several words, which hardly ever stand together.
    const max = Math.max(MIN_SHARING, wanted.max ?? 0);
    const sharing = await memoryManager.wordSearch(query, { ...wanted, max });
    // What holds the very text has no likeness yet, and shares all words.
    const exact = fitting.filter(({ __score }) => __score === undefined);
    const byWords = [
      [...exact.map((memory) => ({ ...memory, __score: 1 })), ...sharing],
      await memoryManager.titleSearch(query, wanted),
    ];
    const named = await findNamedChats(memoryManager, query, wanted);
    const askedTime = findAskedTime(query, new Date());
    const ranked = await rankTurns(
      query,
      { byWords, byMeaning: fitting, named },
      {
        memoryManager,
        askedTime,
        choose: (whole, found) => (matchesFilters(whole, wanted) ? whole : found),
      },
    );
    const scored = ranked.map(({ memory, fit }) => ({ ...memory, __score: fit }));
    if (isEvidence) return scored.sort((a, b) => b.__score - a.__score);
    return putOldVersionsLast(scored, query, askedTime);
  });
  const results = found.slice(0, maxResults).map(toResult);
  const passages = hasFilters(filters)
    ? []
    : await findPassages(resolvedPaths.memoryPath, query, MAX_DOCUMENTS).catch(() => []);
  const documents = passages.map(({ document, passage }) =>
    keepMarks({ sourceName: document.sourceName, passage }, document),
  );
  const notes = hasFilters(filters) ? [] : await findNotes(query, { projectIndexUtils, resolvedPaths });
  return {
    query,
    results,
    ...(documents.length > 0 && { documents }),
    ...(notes.length > 0 && { notes }),
    appliedFilters: { scope, filters, mode },
  };
}

/** What the user has written and decided on canvases. */
async function findNotes(
  query: string,
  { projectIndexUtils, resolvedPaths: { memoryPath } }: Pick<ToolCall, 'projectIndexUtils' | 'resolvedPaths'>,
) {
  const words = readQueryWords(query);
  const found = await findCanvasNotes({ projectIndexUtils, memoryPath }, words, MAX_NOTES).catch(() => []);
  return found.map((note) => {
    const { projectName: project, question, text, isByUser } = note;
    const told = { project, question, ...clipText(text, MAX_RESULT_LENGTH) };
    return keepMarks({ ...told, ...(!isByUser && { readFrom: ['a note that an AI has written'] }) }, note);
  });
}

function toResult(memory: FoundMemory) {
  const { id, type, timestamp, tags, __score } = memory;
  const { text, clipped } = clipText(nameAsker(memory), MAX_RESULT_LENGTH);
  return keepMarks({ id, type, timestamp, tags, content: text, clipped, __score }, memory);
}
