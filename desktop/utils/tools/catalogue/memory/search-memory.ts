import { findAskedTime, toFilters } from '#desktop/memory/recall/asked-time.js';
import { findNamedChats } from '#desktop/memory/recall/named-chats.js';
import { rankTurns } from '#desktop/memory/recall/ranked-turns.js';
import { findTalkOfTime } from '#desktop/memory/recall/talk-of-time.js';
import { asksForTimeAlone } from '#desktop/memory/recall/time-alone.js';
import { putOldVersionsLast } from '#desktop/memory/recall/versions.js';
import { searchWider } from '#desktop/memory/search-wider.js';
import { withoutTurn } from '#shared/memory/turn-tag.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { SUMMARY_TYPES } from '#store/exchanges/user-voice.js';
import { writeForModels } from '#store/exchanges/write-for-models.js';
import { keepMarks } from '#store/privacy/told-passages.js';
import { hasFilters, matchesFilters, type SearchOptions } from '#store/search/search-filters.js';
import type { FoundMemory } from '#store/search/search-memories.js';
import { readQueryWords } from '#store/words/query-words.js';
import { findCanvasNotes } from '../../../canvas/projects/canvas-notes.js';
import { listOwnNodes } from '../../../canvas/projects/own-nodes.js';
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
const HAS_WORDS = /[\p{L}\p{N}]/u;
/** Many memories share some words. */
const MIN_SHARING = 40;

export async function searchMemory(
  args: JsonRecord,
  { memoryManager, projectIndexUtils, resolvedPaths }: ToolCall,
) {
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
  const hasDates = filters.timestamp_after !== undefined || filters.timestamp_before !== undefined;
  const query = hasDates ? (readText(args, 'query') ?? '') : requireText(args, 'query');
  const options: SearchOptions = {
    ...filters,
    byDateOfEvent: true,
    ...(isEvidence
      ? { max: maxResults * EVIDENCE_FACTOR, excludeTypes: SUMMARY_TYPES, noMemoBoost: true }
      : { max: maxResults, collapse: true }),
  };

  const askedTime = findAskedTime(query, new Date());
  let mode = 'hybrid';
  async function findFitting(wanted: SearchOptions): Promise<FoundMemory[]> {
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
  }

  const findOfTime = (wanted: SearchOptions): Promise<FoundMemory[]> =>
    findTalkOfTime(memoryManager, { ...wanted, max: maxResults });

  /** Where the query names a time and nothing else, what was said then comes before what tells of it. */
  async function findAsked(wanted: SearchOptions): Promise<FoundMemory[]> {
    const fitting = await findFitting(wanted);
    if (hasDates || !askedTime || !asksForTimeAlone(query)) return fitting;
    const max = Math.max(Math.ceil(maxResults / 2), maxResults - fitting.length);
    const talk = await findTalkOfTime(memoryManager, { ...wanted, ...toFilters(askedTime), max });
    const ids = new Set(talk.map(({ id }) => id));
    return [...talk, ...fitting.filter(({ id }) => !ids.has(id))];
  }

  const isForTime = hasDates && !HAS_WORDS.test(query);
  let { scope, found } = await searchWider(options, isForTime ? findOfTime : findAsked);
  const isBesideQuery = hasDates && !isForTime && found.length === 0;
  if (isBesideQuery) ({ scope, found } = await searchWider(options, findOfTime));
  const results = found.slice(0, maxResults).map(toResult);
  /** Else the model would tell the user that nothing is there. */
  const notSearched: string[] = [];
  const orNote = <Found>(source: string, search: Promise<Found[]>) =>
    search.catch((): Found[] => {
      notSearched.push(source);
      return [];
    });
  const passages = hasFilters(filters)
    ? []
    : await orNote('documents', findPassages(resolvedPaths.memoryPath, query, MAX_DOCUMENTS));
  const documents = passages.map(({ document, passage }) =>
    keepMarks({ sourceName: document.sourceName, passage }, document),
  );
  const notes = hasFilters(filters)
    ? []
    : await orNote('notes on canvases', findNotes(query, { projectIndexUtils, resolvedPaths }));
  return {
    query,
    results,
    ...(isBesideQuery &&
      found.length > 0 && {
        note: 'Nothing of that time fits the query. This is what was talked about then.',
      }),
    ...(documents.length > 0 && { documents }),
    ...(notes.length > 0 && { notes }),
    ...(notSearched.length > 0 && { notSearched }),
    appliedFilters: { scope, filters, mode },
  };
}

/** What the user has written and decided on canvases. */
async function findNotes(
  query: string,
  { projectIndexUtils, resolvedPaths: { memoryPath } }: Pick<ToolCall, 'projectIndexUtils' | 'resolvedPaths'>,
) {
  const canvases = await listOwnNodes({ projectIndexUtils, memoryPath });
  const found = await findCanvasNotes(canvases, readQueryWords(query), MAX_NOTES);
  return found.map((note) => {
    const { projectName: project, question, text, isByUser } = note;
    const told = { project, question, ...clipText(text, MAX_RESULT_LENGTH) };
    return keepMarks({ ...told, ...(!isByUser && { readFrom: ['a note that an AI has written'] }) }, note);
  });
}

function toResult(memory: FoundMemory) {
  const { id, type, timestamp, tags, __score } = memory;
  const { text, clipped } = clipText(writeForModels(memory), MAX_RESULT_LENGTH);
  return keepMarks({ id, type, timestamp, tags: withoutTurn(tags), content: text, clipped, __score }, memory);
}
