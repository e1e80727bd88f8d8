import { createWorkSlices } from '#base/processes/work-slices.js';
import { isSessionSummary } from '#shared/imports/session-records.js';
import { readSentOn } from '#shared/memory/spoken-text.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { SENT_ON_TAG, turnOf } from '#shared/memory/turn-tag.js';
import { isLongAnswer } from '#shared/memory/turn-text.js';
import { listOf } from '#shared/values/unknown-values.js';
import {
  FOR_USER,
  graphMark,
  listOwnMarks,
  pickMarks,
  projectMark,
  talkMark,
  UNNOTED,
} from '../privacy/marked-record.js';
import { isTaught, teachRecord } from '../records/learned.js';
import { ARCHIVED_TAG, DELETED_TAG, type StoredEntry, timeOf } from '../records/memory-entry.js';
import { createIntake } from '../records/record-index.js';
import { conversationOf, createConversationIndex, listConversations } from '../records/search-indexes.js';
import type { IsFirstOfId } from '../records/stored-records.js';
import { isMemo } from '../search/search-ranking.js';
import {
  type Exchange,
  groupExchanges,
  isAllByUser,
  isTalk,
  isWholeTurn,
  readSide,
  sortByTime,
  toExchange,
  USER,
} from './group-exchanges.js';

type Located = { exchange: Exchange; exchanges: readonly Exchange[]; place: number };

type Grouped = { state?: object; exchanges: readonly Exchange[]; places: ReadonlyMap<string, number> };

/** So many conversations stay grouped: who goes through all of them needs each one for a moment. */
const MAX_GROUPED = 200;
const NO_EXCHANGES: Grouped = { exchanges: [], places: new Map() };

/**
 * The records of each conversation, and the exchanges that they tell of. What an exchange was made from and who has asked,
 * often only one of its records says: the others learn it here, so that each is as private and nobody takes an AI's words
 * for the user's.
 */
export function createExchangeIndex(isFirstOfId: IsFirstOfId = () => true) {
  const conversations = createConversationIndex();
  const grouped = new Map<string, Grouped>();
  /** The conversations in which records have something to learn, and those of them that have changed since. */
  const teaching = new Set<string>();
  const changed = new Set<string>();
  const intake = createIntake((entries) => {
    for (const entry of entries) if (teaches(entry)) teaching.add(conversationOf(entry) ?? '');
    noteChanges(entries, isTaught(entries) ? conversations.isSpread : undefined);
  });

  function noteChanges(entries: Iterable<StoredEntry>, isChanged = (_conversation: string) => true) {
    if (teaching.size === 0) return;
    for (const conversation of listConversations(entries)) {
      if (teaching.has(conversation) && isChanged(conversation)) changed.add(conversation);
    }
  }

  function add(entries: readonly StoredEntry[]) {
    conversations.add(entries);
    intake.add(entries);
  }

  function remove(entries: ReadonlySet<StoredEntry>) {
    intake.takeInAll();
    conversations.remove(entries);
    noteChanges(entries);
  }

  async function prepare(): Promise<void> {
    await conversations.prepare();
    await intake.prepare();
    const slices = createWorkSlices();
    for (const conversation of changed) {
      if (slices.isOver()) await slices.next();
      getState(conversation);
    }
  }

  function getState(conversation: string): object | undefined {
    intake.takeInAll();
    if (changed.delete(conversation)) teach(conversation);
    return conversations.getState(conversation);
  }

  function teach(conversation: string) {
    const records = conversations.get(conversation);
    // Early transcripts do not name their project, which may be gone by now.
    const tags = listTags(records);
    const projects = pickMarks(tags.filter(isProjectTag));
    const place = [graphMark(conversation), ...(projects.length > 0 ? projects : [talkMark(conversation)])];
    // An imported chat that a project shows names it in one record, and a later import adds more.
    const shownOn = pickMarks([
      ...tags.filter(isCanvasTag),
      ...records.filter(isSessionSummary).flatMap(listPlaceMarks),
    ]);
    const marksOfAll = (sources: readonly StoredEntry[]) => {
      const marks = new Set(shownOn);
      for (const source of sources) {
        for (const mark of listOwnMarks(source)) marks.add(mark);
        if (isUnplaced(source)) for (const mark of place) marks.add(mark);
      }
      return pickMarks(marks);
    };
    // Of thousands of conversations, hardly one has anything else to learn, and to group them all takes long.
    const hasWholeTurns = records.some(isWholeTurn);
    const isPlain =
      !hasWholeTurns || (shownOn.length === 0 && !tags.includes(DELETED_TAG) && isAllByUser(records));
    if (isPlain && !records.some((record) => !isSessionSummary(record) && tellsOfOthers(record))) {
      for (const record of records) {
        teachRecord(record, { marks: isSessionSummary(record) ? undefined : shownOn });
      }
      teachMemos(records, marksOfAll);
      return;
    }
    /** By their turns, and by their beginnings: several may begin alike, of which any was sent on. */
    const marksOfAnswers = new Map<string, Set<string>>();
    const hasCopies = listOnce(conversation).length < records.length;
    const withCopies = ({ id }: StoredEntry) => records.filter((record) => record.id === id);
    for (const exchange of group(conversation).exchanges) {
      const isAnyMarked = shownOn.length > 0 || exchange.records.some(isMarked);
      const sentOn = exchange.author === USER ? undefined : marksOfAnswers.get(findSentOn(exchange));
      const own = isAnyMarked ? marksOfAll(exchange.records) : [];
      const marks = [...new Set([...own, ...(sentOn ?? []), ...(isUnnoted(exchange) ? [UNNOTED] : [])])];
      for (const name of [turnOf(exchange.records[0]!), startOfAnswer(exchange)]) {
        if (name) marksOfAnswers.set(name, new Set([...(marksOfAnswers.get(name) ?? []), ...marks]));
      }
      const isGone = isInArchive(exchange);
      for (const record of hasCopies ? exchange.records.flatMap(withCopies) : exchange.records) {
        const { author } = exchange;
        const isNamed = author === USER || record.tags?.includes(`actor:${author}`);
        teachRecord(record, {
          marks: withoutOwn(marks, record),
          author: isNamed ? undefined : author,
          isArchived: isGone === hasArchivedTag(record) ? undefined : isGone,
          isDeleted: exchange.records.some(hasDeletedTag) || undefined,
        });
      }
    }
    teachMemos(records, marksOfAll);
  }

  function group(conversation: string): Grouped {
    const state = conversations.getState(conversation);
    if (!state) return NO_EXCHANGES;
    const known = grouped.get(conversation);
    if (known?.state === state) return known;
    const exchanges = groupExchanges(listOnce(conversation));
    const places = new Map(exchanges.flatMap(({ records }, place) => records.map(({ id }) => [id, place])));
    const found = { state, exchanges, places };
    grouped.delete(conversation);
    grouped.set(conversation, found);
    if (grouped.size > MAX_GROUPED) grouped.delete(grouped.keys().next().value!);
    return found;
  }

  /** Sync services put copies of shards beside them: a question that stands there twice would be parted from its answer. */
  function listOnce(conversation: string): readonly StoredEntry[] {
    const records = conversations.get(conversation);
    if (!conversations.isSpread(conversation)) return records;
    const hasCopies = new Set(records.map(({ id }) => id)).size < records.length;
    return hasCopies ? records.filter(isFirstOfId) : records;
  }

  /** The exchange that a record belongs to, and its place among those of the conversation. */
  function locate(record: StoredEntry): Located {
    const conversation = isTalk(record) ? conversationOf(record) : undefined;
    const { exchanges, places } = conversation === undefined ? NO_EXCHANGES : group(conversation);
    const place = places.get(record.id);
    return place === undefined
      ? { exchange: toExchange(record), exchanges: [], place: 0 }
      : { exchange: exchanges[place]!, exchanges, place };
  }

  return { add, remove, prepare, get: conversations.get, getState, locate };
}

/**
 * Has the records of a shard learn from each other what `createExchangeIndex` would teach them. Workers do it, since the
 * conversations of a large store take a second, and hardly one lies in two shards.
 */
export function teachShard(records: readonly StoredEntry[]): void {
  const index = createExchangeIndex();
  index.add(records);
  listConversations(records).forEach(index.getState);
}

/** Each memo sums up what was said before. */
function teachMemos(
  records: readonly StoredEntry[],
  marksOfAll: (sources: readonly StoredEntry[]) => readonly string[],
) {
  const memos = sortByTime(records.filter(isMemo));
  if (memos.length === 0) return;
  const said = sortByTime(records);
  const marks = new Set<string>();
  let count = 0;
  for (const memo of memos) {
    const known = count;
    while (count < said.length && timeOf(said[count]!) <= timeOf(memo)) count += 1;
    for (const mark of marksOfAll(said.slice(known, count))) marks.add(mark);
    teachRecord(memo, { marks: withoutOwn([...marks], memo) });
  }
}

/** Those of all records, where most bear the same list as the one before. */
function listTags(records: readonly StoredEntry[]): string[] {
  return [...new Set(records.map(({ tags = [] }) => tags))].flat();
}

const START_LENGTH = 100;
const startOf = (text = '') => text.slice(0, START_LENGTH).trim();
const startOfAnswer = ({ records }: Exchange) =>
  startOf(records.map((record) => readSide(record, 'assistant')).find(Boolean));

/** An answer that was sent on is as private as where it was given. Early questions tell only by their texts what they were. */
function findSentOn({ records }: Exchange): string {
  const turn = records.map(({ tags }) => tagValue(tags, SENT_ON_TAG)).find(Boolean);
  return turn ?? startOf(readSentOn(records.map((record) => readSide(record, 'user')).find(Boolean) ?? ''));
}

function withoutOwn(marks: readonly string[], record: StoredEntry): readonly string[] {
  if (marks.length === 0) return marks;
  const own = new Set(listOwnMarks(record));
  return marks.filter((mark) => !own.has(mark));
}

/**
 * Earlier versions have archived single records: a whole turn without its messages, or a short answer whose question stayed,
 * which comes back.
 */
function isInArchive({ records }: Exchange): boolean {
  const [first] = records;
  const isGone = isWholeTurn(first!) ? hasArchivedTag(first!) : records.every(hasArchivedTag);
  return isGone || records.some(hasDeletedTag);
}

const hasDeletedTag = ({ tags }: StoredEntry) => tags?.includes(DELETED_TAG) ?? false;
const hasArchivedTag = ({ tags }: StoredEntry) => tags?.includes(ARCHIVED_TAG) ?? false;

/** A whole turn may name an author that its messages do not. */
const teaches = (entry: StoredEntry) => isWholeTurn(entry) || tellsOfOthers(entry);

/** Whether a record may tell something else than its author to others, or learn it from them. */
function tellsOfOthers(entry: StoredEntry): boolean {
  return isSessionSummary(entry) || isMarked(entry) || hasArchivedTag(entry) || isUnnotedAnswer(entry);
}

/** A short answer has no whole turn that tells what it repeats, and early versions did not note it with its message. */
const isUnnoted = ({ records }: Exchange) => !isWholeTurn(records[0]!) && records.some(isUnnotedAnswer);

function isUnnotedAnswer({ type, tags, data, content }: StoredEntry): boolean {
  return (
    type === 'chat' &&
    data?.madeFrom === undefined &&
    Boolean(tags?.includes('source:kestrelbay') && tags.includes('speaker:assistant')) &&
    !isLongAnswer(content)
  );
}

/** Where a session with a coding assistant took place, only its summary tells. */
function listPlaceMarks(summary: StoredEntry): string[] {
  return [...listOwnMarks(summary)].filter((mark) => !summary.tags?.includes(mark));
}

/** Whether a record has marks that others of its exchange may lack. */
function isMarked(entry: StoredEntry): boolean {
  const { data, tags } = entry;
  const isMadeFromOthers = data !== undefined && listOf(data.madeFrom).length > 0;
  return (
    isMadeFromOthers ||
    isUnplaced(entry) ||
    Boolean(tags?.some((tag) => isCanvasTag(tag) || tag === FOR_USER))
  );
}

/** Talk of the canvas that does not say which project it belongs to. */
function isUnplaced({ tags }: StoredEntry): boolean {
  return Boolean(tags?.includes('source:kestrelbay')) && !tags!.some(isProjectTag);
}

const isCanvasTag = (tag: string) => tag.startsWith(graphMark(''));
const isProjectTag = (tag: string) => tag.startsWith(projectMark(''));
