import { sortInSlices } from '#base/processes/work-slices.js';
import { RUN_TAG } from '#shared/graph/roundtable-run.js';
import { listImportedPictures } from '#shared/imports/imported-picture.js';
import { isLeftVersion } from '#shared/imports/left-version.js';
import { arrangeSessions } from '#shared/imports/session-records.js';
import { readConversationTitle } from '#shared/memory/conversation-title.js';
import type {
  ConversationText,
  ConversationTopic,
  PastConversation,
  PastMessage,
} from '#shared/memory/past-conversations.js';
import { memorySourceLabel } from '#shared/memory/source-families.js';
import { readSentOn, withoutContext, withoutTime } from '#shared/memory/spoken-text.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { readAnswer, readTurn } from '#shared/memory/turn-text.js';
import { cutText } from '#shared/texts/cut-text.js';
import { toLine } from '#shared/texts/to-line.js';
import { localDay } from '#shared/values/local-day.js';
import type { ExchangeFinder } from '#store/exchanges/exchange-finder.js';
import { isWholeTurn } from '#store/exchanges/group-exchanges.js';
import { isAsking, speakerOf } from '#store/exchanges/join-messages.js';
import { readAskingAi } from '#store/exchanges/user-voice.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { isArchived, type StoredEntry, timeOf } from '#store/records/memory-entry.js';
import { conversationOf } from '#store/records/search-indexes.js';
import { createCanvasChats, type FindChat } from './canvas-chats.js';
import { createConversationCache } from './conversation-cache.js';

type Message = Omit<PastMessage, 'ids'> & { id: string; run?: string };

/** Whose words a record holds. */
type Side = 'user' | 'assistant' | 'both';
type Opening = { entry: StoredEntry; timeMs: number; worth: number };

/** What was said in one conversation on one day. */
type Day = {
  id: string;
  first: StoredEntry;
  place: ReturnType<FindChat>;
  opening: Opening;
  /** Of a roundtable, one stands for all. */
  wholeTurns?: Set<string>;
  questions: number;
  startMs: number;
  endMs: number;
};

/** Of thousands, few are ever shown: only those are described. */
export type ConversationDay = Pick<PastConversation, 'id' | 'chat' | 'source' | 'questionCount'> & {
  endMs: number;
  describe: () => PastConversation;
};

const OPENING_LENGTH = 240;
/** So much is read for it: answers may be as long as books. */
const READ_LENGTH = 2000;
const TOPICS_PER_SOURCE = 12;
/** Pictures and files that went along, as imports note them. */
const ATTACHED = /\[(?:Image|Attached)[^\]]*\]/g;

type Memory = Pick<MemoryManager, 'baseMemoryPath' | 'getConversation' | 'getExchanges' | 'getMemories'>;

const opened = new WeakMap<Memory, ReturnType<typeof createPastConversations>>();

/** One for each store: it keeps what it has read. The first list of a start takes a second after ten years of use. */
export function openPastConversations(memoryManager: Memory) {
  const conversations = opened.get(memoryManager) ?? createPastConversations(memoryManager);
  opened.set(memoryManager, conversations);
  return conversations;
}

function createPastConversations(memoryManager: Memory) {
  const findCanvasChats = createCanvasChats(memoryManager);
  const readConversations = createConversationCache<ConversationDay[]>();

  /** All by the days on which they went on, the latest first. Who asks only ahead makes pauses for others. */
  async function listConversations({ pauseMs = 0 } = {}): Promise<ConversationDay[]> {
    const memories = await memoryManager.getMemories();
    const { findCanvas, findChat } = await findCanvasChats(memories);
    const days = await readConversations(memories, {
      read: (records) => listDays(records, findChat),
      findSource: findCanvas,
      pauseMs,
    });
    return sortInSlices(days.flat(), (a, b) => b.endMs - a.endMs);
  }

  /** All that was said in one, each message once; null where nothing is left of it. */
  async function readConversation(id: string): Promise<ConversationText | null> {
    const records = await memoryManager.getConversation(id);
    const { findChat } = await findCanvasChats(records);
    return joinConversation(records, findChat, await memoryManager.getExchanges());
  }

  return { listConversations, readConversation };
}

/** Empty for what belongs to no conversation. */
function listDays(records: readonly StoredEntry[], findChat: FindChat): ConversationDay[] {
  const id = conversationOf(records[0]!);
  if (id === undefined) return [];
  const days = new Map<string, Day>();
  const findDate = createDateFinder();
  let last: { date: string; chat: string | undefined; day: Day } | undefined;
  for (const entry of records) {
    const timeMs = timeOf(entry);
    if (timeMs === 0) continue;
    const side = findSide(entry);
    if (!side) continue;
    const place = findChat(entry);
    const date = findDate(timeMs);
    // Most of what is said follows on the same day.
    if (!last || date !== last.date || place.chat !== last.chat) {
      const key = `${date} ${place.chat}`;
      const day = days.get(key) ?? {
        id,
        first: entry,
        place,
        opening: pickOpening(entry, side, timeMs),
        questions: 0,
        startMs: timeMs,
        endMs: timeMs,
      };
      days.set(key, day);
      last = { date, chat: place.chat, day };
    }
    const { day } = last;
    day.opening = pickOpening(entry, side, timeMs, day.opening);
    if (side === 'both') {
      day.wholeTurns ??= new Set();
      day.wholeTurns.add(tagValue(entry.tags, RUN_TAG) ?? entry.id);
    } else if (side === 'user') day.questions += 1;
    if (timeMs < day.startMs) {
      day.first = entry;
      day.startMs = timeMs;
    }
    if (timeMs > day.endMs) day.endMs = timeMs;
  }
  return Array.from(days.values(), toConversationDay);
}

/** To ask the calendar for each of a hundred thousand records takes long. */
function createDateFinder() {
  let [startMs, endMs, day] = [0, 0, ''];
  return (timeMs: number): string => {
    if (timeMs < startMs || timeMs >= endMs) {
      const date = new Date(timeMs);
      day = localDay(date);
      startMs = startOfDay(date, 0);
      endMs = startOfDay(date, 1);
    }
    return day;
  };
}

/** Where the clocks change at midnight, a day begins at one. */
function startOfDay(date: Date, daysLater: number): number {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + daysLater).getTime();
}

const OWN_QUESTION = 2;

/** What the user said tells more than what an AI asked in their place, and that more than any answer; then the earliest does. */
function pickOpening(entry: StoredEntry, side: Side, timeMs: number, best?: Opening): Opening {
  // So it is with most of a hundred thousand records: who asked there need not be found out.
  if (best?.worth === OWN_QUESTION && timeMs >= best.timeMs) return best;
  const worth = side === 'assistant' ? 0 : readAskingAi(entry) ? 1 : OWN_QUESTION;
  const isBetter = !best || worth > best.worth || (worth === best.worth && timeMs < best.timeMs);
  return isBetter ? { entry, timeMs, worth } : best;
}

function toConversationDay(day: Day): ConversationDay {
  // A turn may be there twice, as a whole and by its messages.
  const questionCount = Math.max(day.wholeTurns?.size ?? 0, day.questions);
  return {
    id: day.id,
    chat: day.place.chat,
    source: memorySourceLabel(day.first),
    questionCount,
    endMs: day.endMs,
    describe: () => describeDay(day, questionCount),
  };
}

function describeDay(
  { first, place, opening, startMs, endMs }: Day,
  questionCount: number,
): PastConversation {
  const { text, author } = readMessages(opening.entry)[0]!;
  return {
    ...describeConversation(first),
    ...place,
    opening: cutText(readOpening(text), OPENING_LENGTH),
    ...(author && { openingAuthor: author }),
    questionCount,
    startedAt: new Date(startMs).toISOString(),
    endedAt: new Date(endMs).toISOString(),
  };
}

function readOpening(text: string): string {
  return toLine(text.slice(0, READ_LENGTH).replace(ATTACHED, ''));
}

function describeConversation(entry: StoredEntry): Omit<ConversationText, 'messages'> {
  const projectId = tagValue(entry.tags, 'project:');
  return {
    id: conversationOf(entry)!,
    title: readConversationTitle(entry),
    source: memorySourceLabel(entry),
    ...(projectId && { projectId }),
  };
}

/** The conversations in which most was asked, some of each source. */
export function listTopics(days: readonly ConversationDay[]): ConversationTopic[] {
  const topics = new Map<string, { latest: ConversationDay; questionCount: number }>();
  for (const day of days) {
    const known = topics.get(day.id);
    // The first is the latest.
    if (known) known.questionCount += day.questionCount;
    else topics.set(day.id, { latest: day, questionCount: day.questionCount });
  }
  const taken = new Map<string, number>();
  return [...topics.values()]
    .sort((a, b) => b.questionCount - a.questionCount)
    .filter(({ latest: { source } }) => {
      const count = (taken.get(source) ?? 0) + 1;
      taken.set(source, count);
      return count <= TOPICS_PER_SOURCE;
    })
    .map(({ latest, questionCount }) => {
      const { id, title, source, endedAt } = latest.describe();
      return { id, title, source, questionCount, endedAt };
    });
}

function joinConversation(
  records: readonly StoredEntry[],
  findChat: FindChat,
  { find }: Pick<ExchangeFinder, 'find'>,
): ConversationText | null {
  const first = records.find((entry) => readMessages(entry).length > 0);
  if (!first) return null;
  const said = new Map<string, PastMessage>();
  // What it adds to them has all fields that are read here.
  for (const [place, entry] of (arrangeSessions(records) as readonly StoredEntry[]).entries()) {
    const exchange = find(entry);
    const isOnce = isWholeTurn(exchange.records[0]!);
    for (const { id, run, ...message } of readMessages(entry)) {
      // The canvas keeps a turn as a whole, and its messages once more by themselves. A whole roundtable was asked the same.
      const turn = (message.isUser && run) || (isOnce ? exchange.id : place);
      const key = `${turn} ${message.isUser}`;
      const known = said.get(key);
      if (!known) {
        said.set(key, { ...message, ...findChat(entry), ids: [id] });
        continue;
      }
      known.ids.push(id);
      // Of a long text, a whole turn has only the beginning.
      if (message.text.length > known.text.length) known.text = message.text;
      if (message.timestamp < known.timestamp) known.timestamp = message.timestamp;
    }
  }
  const messages = [...said.values()].sort((a, b) => Date.parse(a.timestamp) - Date.parse(b.timestamp));
  // Nobody sees the versions that were left for others: they go with what was said before them.
  for (const left of records.filter((entry) => isLeftVersion(entry) && !isArchived(entry))) {
    const before = messages.findLast(({ timestamp }) => Date.parse(timestamp) <= timeOf(left));
    (before ?? messages[0]!).ids.push(left.id);
  }
  return { ...describeConversation(first), messages };
}

/** Undefined where nobody speaks. */
function findSide(entry: StoredEntry): Side | undefined {
  if (isArchived(entry) || isLeftVersion(entry) || entry.type === 'memo') return undefined;
  const speaker = speakerOf(entry);
  if (speaker) return isAsking(entry) ? 'user' : speaker === 'assistant' ? speaker : undefined;
  if (readTurn(entry.content)) return 'both';
  return readAnswer(entry.content) !== undefined ? 'assistant' : undefined;
}

/** The two messages of a whole turn, the one of another record, or none where nobody speaks in it. */
function readMessages(entry: StoredEntry): Message[] {
  const side = findSide(entry);
  if (!side) return [];
  const { id, content, tags, timestamp = '' } = entry;
  const model = tagValue(tags, 'model:');
  const author = readAskingAi(entry);
  const run = tagValue(tags, RUN_TAG);
  const readAsked = (text: string) => {
    const asked = withoutTime(withoutContext(text));
    return author ? readSentOn(asked) : asked;
  };
  const say = (isUser: boolean, text: string): Message => ({
    id,
    isUser,
    text: isUser ? readAsked(text) : text,
    ...(isUser ? author && { author } : model && { model }),
    timestamp,
    ...(run && { run }),
  });
  if (side === 'both') {
    const { user, assistant } = readTurn(content)!;
    return [say(true, user), say(false, assistant)];
  }
  if (!speakerOf(entry)) return [say(false, readAnswer(content)!)];
  const pictures = listImportedPictures(entry.data);
  return [{ ...say(side === 'user', content), ...(pictures.length > 0 && { pictures }) }];
}
