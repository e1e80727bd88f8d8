import { HOUR_MS } from '#base/clock/clock.js';
import { createWorkSlices, sortInSlices } from '#base/processes/work-slices.js';
import { listImportedPictures } from '#shared/imports/imported-picture.js';
import { arrangeSessions } from '#shared/imports/session-records.js';
import { readConversationTitle } from '#shared/memory/conversation-title.js';
import type {
  ConversationText,
  ConversationTopic,
  PastConversation,
  PastMessage,
} from '#shared/memory/past-conversations.js';
import { memorySourceLabel } from '#shared/memory/source-families.js';
import { cutText } from '#shared/texts/cut-text.js';
import { localDay } from '#shared/values/local-day.js';
import { isAsking, speakerOf } from '#store/exchanges/join-messages.js';
import { readSentOn, withoutContext, withoutTime } from '#store/exchanges/spoken-text.js';
import { readTurn } from '#store/exchanges/turn-text.js';
import { readAskingAi } from '#store/exchanges/user-voice.js';
import { isArchived, type StoredEntry, tagValue, timeOf } from '#store/records/memory-entry.js';
import { conversationOf } from '#store/records/search-indexes.js';
import type { FindChat } from './canvas-chats.js';

type Message = Omit<PastMessage, 'ids'> & { id: string };

type Day = {
  first: StoredEntry;
  place: ReturnType<FindChat>;
  opening?: Message;
  wholeTurns: number;
  questions: number;
  startMs: number;
  endMs: number;
};

const OPENING_LENGTH = 240;
/** So much is read for it: answers may be as long as books. */
const READ_LENGTH = 2000;
const TOPICS_PER_SOURCE = 12;
const ANSWER = 'Assistant: ';
/** Pictures and files that went along, as imports note them. */
const ATTACHED = /\[(?:Image|Attached)[^\]]*\]/g;

/** All conversations by the days on which they went on, the latest first. */
export async function listPastConversations(
  memories: readonly StoredEntry[],
  findChat: FindChat,
): Promise<PastConversation[]> {
  const days = new Map<string, Day>();
  const slices = createWorkSlices();
  for (const entry of memories) {
    if (slices.isOver()) await slices.next();
    const id = conversationOf(entry);
    const timeMs = timeOf(entry);
    if (id === undefined || timeMs === 0) continue;
    const messages = readMessages(entry);
    if (messages.length === 0) continue;
    const place = findChat(entry);
    const key = `${localDay(timeMs)} ${id} ${place.chat}`;
    const day = days.get(key) ?? {
      first: entry,
      place,
      wholeTurns: 0,
      questions: 0,
      startMs: timeMs,
      endMs: timeMs,
    };
    days.set(key, day);
    addToDay(day, messages);
    if (timeMs < day.startMs) Object.assign(day, { first: entry, startMs: timeMs });
    if (timeMs > day.endMs) day.endMs = timeMs;
  }
  const listed: PastConversation[] = [];
  for (const day of await sortInSlices([...days.values()], (a, b) => b.endMs - a.endMs)) {
    if (slices.isOver()) await slices.next();
    listed.push(describeDay(day));
  }
  return listed;
}

function addToDay(day: Day, messages: Message[]): void {
  const [message] = messages;
  if (messages.length > 1) day.wholeTurns += 1;
  else if (message!.isUser) day.questions += 1;
  // What the user said tells more than any answer, and then the earliest does.
  const { opening } = day;
  const isBetter =
    opening && (message!.isUser === opening.isUser ? isBefore(message!, opening) : message!.isUser);
  if (!opening || isBetter) day.opening = message;
}

const isBefore = (one: Message, other: Message) => Date.parse(one.timestamp) < Date.parse(other.timestamp);

function describeDay({
  first,
  place,
  opening,
  wholeTurns,
  questions,
  startMs,
  endMs,
}: Day): PastConversation {
  return {
    ...describeConversation(first),
    ...place,
    opening: cutText(readOpening(opening!.text), OPENING_LENGTH),
    // A turn may be there twice, as a whole and by its messages.
    questionCount: Math.max(wholeTurns, questions),
    startedAt: new Date(startMs).toISOString(),
    endedAt: new Date(endMs).toISOString(),
  };
}

function readOpening(text: string): string {
  return text.slice(0, READ_LENGTH).replace(ATTACHED, '').replace(/\s+/g, ' ').trim();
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
export function listTopics(days: readonly PastConversation[]): ConversationTopic[] {
  const topics = new Map<string, ConversationTopic>();
  for (const { id, title, source, questionCount, endedAt } of days) {
    const known = topics.get(id);
    // The first is the latest.
    if (known) known.questionCount += questionCount;
    else topics.set(id, { id, title, source, questionCount, endedAt });
  }
  const taken = new Map<string, number>();
  return [...topics.values()]
    .sort((a, b) => b.questionCount - a.questionCount)
    .filter(({ source }) => {
      const count = (taken.get(source) ?? 0) + 1;
      taken.set(source, count);
      return count <= TOPICS_PER_SOURCE;
    });
}

/** All that was said in one conversation, each message once; null where nothing is left of it. */
export function joinConversation(
  records: readonly StoredEntry[],
  findChat: FindChat,
): ConversationText | null {
  // What it adds to them has all fields that are read here.
  const spoken = (arrangeSessions(records) as readonly StoredEntry[]).map((entry) => {
    const place = findChat(entry);
    return readMessages(entry).map((message) => ({ ...message, ...place }));
  });
  const first = records.find((entry) => readMessages(entry).length > 0);
  if (!first) return null;
  // The canvas keeps a turn as a whole, and its messages once more by themselves.
  const inTurns = spoken.filter(({ length }) => length > 1).flat();
  const alone = spoken.filter(({ length }) => length === 1).flat();
  const messages: PastMessage[] = [];
  const byText = new Map<string, PastMessage[]>();
  for (const [place, { id, ...message }] of [...inTurns, ...alone].entries()) {
    const key = `${message.chat} ${message.isUser} ${message.text.trim()}`;
    const isSame = (other: PastMessage) =>
      distanceMs(other, message) <= (place < inTurns.length ? 0 : HOUR_MS);
    const same = byText.get(key)?.find(isSame);
    if (same) same.ids.push(id);
    else messages.push({ ...message, ids: [id] });
    // "Yes" may be said twice within an hour: only whole turns hold what comes again alone.
    if (!same && place < inTurns.length) byText.set(key, [...(byText.get(key) ?? []), messages.at(-1)!]);
  }
  messages.sort((a, b) => Date.parse(a.timestamp) - Date.parse(b.timestamp));
  return { ...describeConversation(first), messages };
}

function distanceMs(one: Pick<PastMessage, 'timestamp'>, other: Pick<PastMessage, 'timestamp'>): number {
  return Math.abs(Date.parse(one.timestamp) - Date.parse(other.timestamp));
}

/** The two messages of a whole turn, the one of another record, or none where nobody speaks in it. */
function readMessages(entry: StoredEntry): Message[] {
  const { id, type, content, tags, timestamp = '' } = entry;
  if (isArchived(entry) || type === 'memo') return [];
  const model = tagValue(tags, 'model:');
  const author = readAskingAi(entry);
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
  });
  const speaker = speakerOf(entry);
  if (speaker) {
    if (!isAsking(entry) && speaker !== 'assistant') return [];
    const pictures = listImportedPictures(entry.data);
    return [{ ...say(isAsking(entry), content), ...(pictures.length > 0 && { pictures }) }];
  }
  const turn = readTurn(content);
  if (turn) return [say(true, turn.user), say(false, turn.assistant)];
  return content.startsWith(ANSWER) ? [say(false, content.slice(ANSWER.length))] : [];
}
