import { HOUR_MS } from '#base/clock/clock.js';
import { PROVENANCE_LINE_START } from '#shared/chat/provenance-line.js';
import { listMarks } from '../privacy/marked-record.js';
import { type StoredEntry, tagValue, timeOf } from '../records/memory-entry.js';
import { isMemo } from '../search/search-ranking.js';
import { groupMessages, isAsking, joinMessages, speakerOf } from './join-messages.js';
import { isOwnName } from './own-name.js';
import { readSentOn, withoutContext, withoutTime } from './spoken-text.js';
import { readAnswer, readTurn } from './turn-text.js';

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
/** The server and the window end a turn at about the same time. */
const MINUTE_MS = 60_000;
/** So much of a message tells it from others. */
const START_LENGTH = 100;
/** What is longer and stands there as an answer already, nobody types once more. */
const MIN_FORWARDED_LENGTH = 60;
/** A longer one is found by itself. */
const MAX_REPLY_LENGTH = 100;
const QUESTION_END = /[?？][\s*_"”»)]*$/;
const END_LENGTH = 10;

export const isWholeTurn = ({ type }: Pick<StoredEntry, 'type'>) => type === 'conversation';

/** Whether a record tells what one of the two has said. Memos lie among these. */
export function isTalk(record: StoredEntry): boolean {
  return isWholeTurn(record) || (speakerOf(record) !== undefined && !isMemo(record));
}

/**
 * The exchanges of a conversation, oldest first. The canvas has each turn stored as a whole, and its messages once more
 * by themselves; imported conversations have their messages only.
 */
export function groupExchanges(records: readonly StoredEntry[]): Exchange[] {
  const talk = records.filter(isTalk);
  const wholes = new Map(talk.filter(isWholeTurn).map((whole) => [whole, [whole]]));
  const messages = talk.filter((record) => !isWholeTurn(record));
  const others = wholes.size > 0 ? withoutKnown(messages, wholes) : messages;
  const groups = [...wholes.values(), ...groupMessages(others)];
  const grouped = new Set(groups.flat());
  for (const message of others) if (!grouped.has(message)) groups.push([message]);
  if (wholes.size > 0 || grouped.size < others.length) groups.sort(([a], [b]) => timeOf(a!) - timeOf(b!));
  return addReplies(nameAuthors(groups));
}

/** Of a record that belongs to no other. */
export function toExchange(record: StoredEntry): Exchange {
  return nameAuthors([[record]])[0]!;
}

/** Adds to each whole turn the messages that it consists of, and answers the others. */
function withoutKnown(
  messages: readonly StoredEntry[],
  wholes: ReadonlyMap<StoredEntry, StoredEntry[]>,
): StoredEntry[] {
  const byStart = new Map<string, StoredEntry[]>();
  for (const whole of wholes.keys()) {
    for (const side of ['user', 'assistant'] as const) {
      const start = startOf(whole, side);
      if (start) byStart.set(side + start, [...(byStart.get(side + start) ?? []), whole]);
    }
  }
  const find = (message: StoredEntry | undefined) => {
    const side = message && (isAsking(message) ? 'user' : 'assistant');
    return side ? (byStart.get(side + startOf(message, side)) ?? []) : [];
  };
  return joinWritten(messages).flatMap((written) => {
    const [first, last] = [written[0]!, written.length > 1 ? written.at(-1) : undefined];
    const distance = (whole: StoredEntry) => Math.abs(timeOf(whole) - timeOf(first));
    const [asking, answering] = [find(first), find(last)];
    const both = asking.filter((whole) => answering.includes(whole));
    // "Yes" is said often. Of an answer with tools, the two may have different parts.
    const isNear = (whole: StoredEntry) => distance(whole) < (last ? MINUTE_MS : HOUR_MS);
    const isLong = first.content.length >= START_LENGTH;
    const alike = [...asking, ...answering].filter((whole) => isNear(whole) || (!last && isLong));
    const [whole] = (both.length > 0 ? both : alike).sort((a, b) => distance(a) - distance(b));
    if (!whole) return written;
    wholes.get(whole)!.push(...written);
    return [];
  });
}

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
    if (exchange.author !== USER || isWholeTurn(first!)) return exchange;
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
 * The whole turn names the author, and the messages of the canvas do not. Where neither does, what was an answer before was
 * sent on.
 */
function findAuthor(records: readonly StoredEntry[], answers: ReadonlySet<string>): string {
  for (const record of records.filter((record) => isWholeTurn(record) || isAsking(record))) {
    const names = [tagValue(record.tags, 'actor:'), speakerOf(record)];
    const other = names.find((name) => !isOwnName(name));
    if (other) return other;
    const isNamed = readSide(record, 'user').startsWith(PROVENANCE_LINE_START);
    if (isNamed || answers.has(startOf(record, 'user'))) return 'unknown-ai';
  }
  return USER;
}

/** What one side has said in a record; empty where it says nothing there. */
export function readSide(record: StoredEntry, side: Side): string {
  if (!isWholeTurn(record)) {
    return isAsking(record) === (side === 'user') ? withoutTime(withoutContext(record.content)) : '';
  }
  if (side === 'assistant') return readAnswer(record.content) ?? '';
  return readTurn(record.content)?.user ?? '';
}

function startOf(record: StoredEntry, side: Side): string {
  return readSide(record, side).slice(0, START_LENGTH).trim();
}

/** The exchange as one memory, under its id. */
export function writeExchange({ records, reply }: Exchange): StoredEntry {
  const [first] = records;
  const written = records.length === 1 || isWholeTurn(first!) ? first! : joinMessages(records);
  if (!reply) return written;
  return {
    ...written,
    content: `${written.content}\n\nUser: ${readSide(reply, 'user')}`,
    data: { ...written.data, madeFrom: listMarks([written, reply]) },
  };
}
