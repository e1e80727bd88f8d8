import { PROVENANCE_LINE_START } from '#shared/chat/provenance-line.js';
import { isLeftVersion } from '#shared/imports/left-version.js';
import { isOwnName } from '#shared/memory/own-name.js';
import { readSentOn, withoutContext, withoutTime } from '#shared/memory/spoken-text.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { turnOf } from '#shared/memory/turn-tag.js';
import { QUESTION_START, readAnswer, readTurn } from '#shared/memory/turn-text.js';
import { toLine } from '#shared/texts/to-line.js';
import { HOUR_MS, MINUTE_MS } from '#shared/values/durations.js';
import { addToGroup, groupBy } from '#shared/values/group-by.js';
import { listMarks } from '../privacy/marked-record.js';
import { type MemoryEntry, type StoredEntry, timeOf } from '../records/memory-entry.js';
import { isMemo } from '../search/search-ranking.js';
import { holdsText } from './holds-text.js';
import { groupMessages, isAsking, joinMessages, speakerOf } from './join-messages.js';

/** What was asked and what was answered, however many records tell of it. */
export type Exchange = {
  /** Of the record that stands for it: the whole turn, else the question. */
  id: string;
  /** That record first. One that belongs to no other is an exchange by itself. */
  records: readonly StoredEntry[];
  /** "user", or the AI that wrote the question in the user's place. */
  author: string;
  /** What the user said next, where the answer ends with a question: "Mia" is worth nothing without it, nor it without "Mia". */
  reply?: StoredEntry;
};

type Side = 'user' | 'assistant';

export const USER = 'user';
/** So much of a message tells it from others. */
const START_LENGTH = 100;
/** What is longer and stands there as an answer already, nobody types once more. */
const MIN_FORWARDED_LENGTH = 60;
/** A longer one is found by itself. */
const MAX_REPLY_LENGTH = 100;
/** Some ask the same every day: of the turns that begin alike, so many before a message and after it come into question. */
const NEAREST = 10;
const QUESTION_END = /[?？][\s*_"”»)]*$/;
const END_LENGTH = 10;

export const isWholeTurn = ({ type }: Pick<StoredEntry, 'type'>) => type === 'conversation';

/** Whether a record tells what one of the two has said. Memos lie among these. */
export function isTalk(record: MemoryEntry): boolean {
  return isWholeTurn(record) || (speakerOf(record) !== undefined && !isMemo(record));
}

/**
 * The exchanges of a conversation, oldest first. The canvas has each turn stored as a whole, and its messages once more
 * by themselves; imported conversations have their messages only.
 */
export function groupExchanges(records: readonly StoredEntry[]): Exchange[] {
  const turns = groupBy(records.filter(isTalk), turnOf);
  const unnamed = turns.get(undefined) ?? [];
  turns.delete(undefined);
  const wholes = new Map(unnamed.filter(isWholeTurn).map((whole) => [whole, [whole]]));
  const messages = unnamed.filter((record) => !isWholeTurn(record));
  const others = wholes.size > 0 && messages.length > 0 ? withoutKnown(messages, wholes) : messages;
  const groups = [...[...turns.values()].flatMap(joinParts), ...wholes.values(), ...groupMessages(others)];
  const grouped = new Set(groups.flat());
  for (const message of others) if (!grouped.has(message)) groups.push([message]);
  const isMixed = turns.size > 0 || wholes.size > 0 || grouped.size < others.length;
  return addReplies(nameAuthors(isMixed ? sortGroups(groups) : groups));
}

/** What bears the id of one turn. At a roundtable, each model has answered it. */
function joinParts(parts: readonly StoredEntry[]): StoredEntry[][] {
  const messages = parts.filter((part) => !isWholeTurn(part));
  const [first, ...others] = parts.filter(isWholeTurn);
  return [first ? [first, ...messages] : messages, ...others.map((whole) => [whole])];
}

/** Of a record that belongs to no other. */
export function toExchange(record: StoredEntry): Exchange {
  return nameAuthors([[record]])[0]!;
}

/**
 * Adds to each whole turn the messages that it consists of, and answers the others. Early versions gave turns no id, so that only
 * texts and times tell.
 */
function withoutKnown(
  messages: readonly StoredEntry[],
  wholes: ReadonlyMap<StoredEntry, StoredEntry[]>,
): StoredEntry[] {
  const byStart = new Map<string, StoredEntry[]>();
  for (const whole of sortByTime([...wholes.keys()])) {
    for (const side of ['user', 'assistant'] as const) {
      const start = startOf(whole, side);
      if (start) addToGroup(byStart, side + start, whole);
    }
  }
  const find = (message: StoredEntry) => {
    const side = sideOf(message);
    return pickNearest(byStart.get(side + startOf(message, side)) ?? [], timeOf(message));
  };
  /** Answers whether a whole turn tells of these messages, which belong to it from then on. */
  function join(written: readonly StoredEntry[], maxDistanceMs: number): boolean {
    const distance = (whole: StoredEntry) => Math.abs(timeOf(whole) - timeOf(written[0]!));
    const whole = [...new Set(written.flatMap(find))]
      .filter((whole) => distance(whole) < maxDistanceMs)
      .sort((a, b) => distance(a) - distance(b))
      .find((whole) => written.every((message) => tellsOf(whole, message, wholes.get(whole)!)));
    if (whole) wholes.get(whole)!.push(...written);
    return whole !== undefined;
  }

  // The server and the window end a turn at about the same time, and what is said every day belongs to its own day.
  let left = joinWritten(messages);
  left = left.filter((written) => !join(written, MINUTE_MS));
  left = left.filter((written) => !join(written, HOUR_MS));
  // "Yes" is said often.
  const isLong = ([first, answer]: readonly StoredEntry[]) => answer || first!.content.length >= START_LENGTH;
  return left.filter((written) => !isLong(written) || !join(written, Number.POSITIVE_INFINITY)).flat();
}

function pickNearest(sorted: readonly StoredEntry[], timeMs: number): readonly StoredEntry[] {
  if (sorted.length <= NEAREST) return sorted;
  let [place, end] = [0, sorted.length];
  while (place < end) {
    const middle = (place + end) >> 1;
    if (timeOf(sorted[middle]!) < timeMs) place = middle + 1;
    else end = middle;
  }
  return sorted.slice(Math.max(0, place - NEAREST), place + NEAREST);
}

/** Each time is read once: a long conversation is grouped anew after each of its messages. */
export function sortByTime(records: readonly StoredEntry[]): StoredEntry[] {
  const times = new Map(records.map((record) => [record, timeOf(record)]));
  return [...records].sort((a, b) => times.get(a)! - times.get(b)!);
}

function sortGroups(groups: readonly StoredEntry[][]): StoredEntry[][] {
  const byFirst = new Map(groups.map((group) => [group[0]!, group]));
  return sortByTime([...byFirst.keys()]).map((first) => byFirst.get(first)!);
}

/**
 * Whether a whole turn tells of a message that is not among its `known` ones: the same may be said again and again, and be
 * answered in a word, of which no whole turn tells.
 */
function tellsOf(whole: StoredEntry, message: StoredEntry, known: readonly StoredEntry[]): boolean {
  const side = sideOf(message);
  const [kept, said] = [readSide(whole, side), readSide(message, side)];
  // Several messages may have been answered together. Of an answer with tools, either may have more parts.
  const isSame = holdsText(kept, said) || (side === 'assistant' && holdsText(said, kept));
  return isSame && !known.some((other) => other.content === message.content && sideOf(other) === side);
}

const sideOf = (message: StoredEntry): Side => (isAsking(message) ? 'user' : 'assistant');

/** The canvas writes a question and its answer at once, with the same time. */
function joinWritten(messages: readonly StoredEntry[]): StoredEntry[][] {
  const written: StoredEntry[][] = [];
  for (const message of messages) {
    const last = written.at(-1);
    const isAnswer =
      last?.length === 1 &&
      last[0]!.timestamp === message.timestamp &&
      isAsking(last[0]!) &&
      !isAsking(message);
    if (isAnswer) last.push(message);
    else written.push([message]);
  }
  return written;
}

function nameAuthors(groups: readonly StoredEntry[][]): Exchange[] {
  const answers = new Set<string>();
  const exchanges = groups.map((records) => {
    const author = findAuthor(records, answers);
    for (const record of records) {
      const start = startOf(record, 'assistant');
      if (start.length >= MIN_FORWARDED_LENGTH) answers.add(start);
    }
    return { id: records[0]!.id, records, author };
  });
  return nameAuthorsOfTwins(exchanges);
}

/** What an AI has sent to several models, only the whole turns say. One that answered shortly has none. */
function nameAuthorsOfTwins(exchanges: Exchange[]): Exchange[] {
  const sent = exchanges.filter(({ author }) => author !== USER);
  if (sent.length === 0) return exchanges;
  const byQuestion = new Map(sent.map((exchange) => [startOfQuestion(exchange), exchange]));
  return exchanges.map((exchange) => {
    const [first] = exchange.records;
    if (exchange.author !== USER || isWholeTurn(first!) || turnOf(first!)) return exchange;
    const question = startOfQuestion(exchange);
    const twin = question ? byQuestion.get(question) : undefined;
    // "Yes" is said often.
    const isNear = twin && Math.abs(timeOf(twin.records[0]!) - timeOf(first!)) < HOUR_MS;
    return isNear ? { ...exchange, author: twin.author } : exchange;
  });
}

function startOfQuestion({ records }: Pick<Exchange, 'records'>): string {
  return readSentOn(readSide(records[0]!, 'user')).slice(0, START_LENGTH).trim();
}

function addReplies(exchanges: Exchange[]): Exchange[] {
  return exchanges.map((exchange, place) => {
    const next = exchanges[place + 1];
    return next && isReply(next, exchange.records.at(-1)!)
      ? { ...exchange, reply: next.records[0] }
      : exchange;
  });
}

function isReply({ records, author }: Exchange, asked: StoredEntry): boolean {
  const said = readSide(records[0]!, 'user');
  return (
    author === USER &&
    said.trim() !== '' &&
    said.length <= MAX_REPLY_LENGTH &&
    QUESTION_END.test(readSide(asked, 'assistant').slice(-END_LENGTH)) &&
    timeOf(records[0]!) - timeOf(asked) < HOUR_MS
  );
}

/**
 * The whole turn names the author, and the early messages of the canvas do not. Where neither does, what was an answer before
 * was sent on.
 */
function findAuthor(records: readonly StoredEntry[], answers: ReadonlySet<string>): string {
  for (const record of records.filter((record) => isWholeTurn(record) || isAsking(record))) {
    const names = [tagValue(record.tags, 'actor:'), speakerOf(record)];
    const other = names.find((name) => !isOwnName(name));
    if (other) return other;
    const isNamed = readSide(record, 'user').startsWith(PROVENANCE_LINE_START);
    if (isNamed || (!turnOf(record) && answers.has(startOf(record, 'user')))) return 'unknown-ai';
  }
  return USER;
}

/** Whether nothing in a conversation names another author than the user. Tells it in a fraction of the time that grouping takes. */
export function isAllByUser(records: readonly StoredEntry[]): boolean {
  const talk = records.filter(isTalk);
  const starts = talk.map((record) => startOf(record, 'assistant'));
  const answers = new Set(starts.filter((start) => start.length >= MIN_FORWARDED_LENGTH));
  return talk.every((record) => findAuthor([record], answers) === USER);
}

/** What one side has said in a record; empty where it says nothing there. */
export function readSide(record: StoredEntry, side: Side): string {
  if (!isWholeTurn(record)) {
    return isAsking(record) === (side === 'user') ? withoutTime(withoutContext(record.content)) : '';
  }
  if (side === 'assistant') return readAnswer(record.content) ?? '';
  return readTurn(record.content)?.user ?? '';
}

/** The parts of an answer are not always joined by the same white space. */
function startOf(record: StoredEntry, side: Side): string {
  return toLine(readSide(record, side).slice(0, 2 * START_LENGTH)).slice(0, START_LENGTH);
}

/** The exchange as one memory, under its id. */
export function writeExchange({ records, reply }: Exchange): StoredEntry {
  const [first, ...others] = records;
  const shown = [first!, ...others.filter((record) => !isLeftVersion(record))];
  const written = shown.length === 1 || isWholeTurn(first!) ? first! : joinMessages(shown);
  if (!reply) return written;
  return {
    ...written,
    content: `${written.content}\n\n${QUESTION_START}${readSide(reply, 'user')}`,
    data: { ...written.data, madeFrom: listMarks([written, reply]) },
  };
}
