import { toComparableText } from '../texts/comparable-text.js';
import { shortenText } from '../texts/cut-text.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '../values/unknown-values.js';

/**
 * What was said in a session of a coding assistant and is no memory of its own, since it is short, like "Go on", or was
 * said before. The session's summary keeps it, so that the talk can be read in whole.
 */
export type PassingWords = {
  /** Where the words stand among all that was said in the session. */
  place: number;
  role: 'user' | 'assistant';
  text: string;
  timestamp: string;
  model?: string;
};

const SESSION_TAG = 'session:';
/** So far may the clock of who asks be ahead of that of the service that answers. */
const MOST_AHEAD_MS = 5 * 60_000;

/**
 * The records of a file that holds the sessions of a project, one session after the other, with all that was said in
 * each. A conversation in a file of its own stands as it was held.
 */
export function arrangeSessions(records: readonly JsonRecord[]): readonly JsonRecord[] {
  if (!records.some(isSessionSummary)) return inTurn(records);
  const sessions = new Map<string, JsonRecord[]>();
  for (const record of records) {
    const tag = findTag(record, SESSION_TAG);
    if (!tag) return records;
    const session = sessions.get(tag);
    if (session) session.push(record);
    else sessions.set(tag, [record]);
  }
  return [...sessions]
    .map(([tag, session]) => completeSession(session, tag))
    .sort(([first], [second]) => timeOf(first) - timeOf(second))
    .flat();
}

/** What an older export brings that is imported after a newer one, such as texts of a side window, comes last in the file. */
function inTurn(records: readonly JsonRecord[]): readonly JsonRecord[] {
  const times = listTimes(records);
  const isInTurn = times.every((time, place) => place === 0 || times[place - 1]! <= time);
  const [chat, ...others] = new Set(records.map((record) => findTag(record, 'conversation:')));
  if (isInTurn || !chat || others.length > 0 || !records.every(timeOf)) return records;
  const timeOfRecord = new Map(records.map((record, place) => [record, times[place]!]));
  return [...records].sort((a, b) => timeOfRecord.get(a)! - timeOfRecord.get(b)!);
}

/** When each was said. Where its time cannot be right, its place tells. */
function listTimes(records: readonly JsonRecord[]): number[] {
  const startMs = timeOf(records[0]);
  let lastMs = startMs;
  let askedMs = startMs;
  return records.map((record) => {
    const timeMs = timeOf(record);
    const isQuestion = findTag(record, 'speaker:') === 'speaker:user';
    // Earlier versions gave a message without a time that of the whole chat.
    const isUntimed = timeMs <= startMs;
    const isBeforeItsQuestion =
      !isQuestion && lastMs === askedMs && timeMs < askedMs && askedMs - timeMs < MOST_AHEAD_MS;
    if (!isUntimed && !isBeforeItsQuestion) lastMs = timeMs;
    if (isQuestion) askedMs = lastMs;
    return lastMs;
  });
}

function findTag({ tags }: JsonRecord, prefix: string): string | undefined {
  return listOf(tags)
    .map(textOf)
    .find((tag) => tag.startsWith(prefix));
}

export function isSessionSummary({ type, data }: JsonRecord): boolean {
  return type === 'conversation_summary' && textOf(recordOf(data).sessionId) !== '';
}

/** Where a session took place. Earlier versions noted the path only among the facts that the summary begins with. */
export function readSessionFolder(summary: JsonRecord & { content?: string }): string {
  if (!isSessionSummary(summary)) return '';
  const { folder } = recordOf(summary.data);
  return textOf(folder) || (/^Project: (.+)$/m.exec(readSessionFacts(summary.content ?? ''))?.[1] ?? '');
}

const OPENING = '\n\nOpening: ';
/** Looked at after each topic, so that the last one may lead beyond it. */
const MAX_LENGTH_WITH_TOPICS = 1400;

/** The summary of a session: some facts, and what it was about in the user's own words. */
export function writeSessionSummary(facts: string, asked: readonly string[]): string {
  const [opening] = asked;
  if (opening === undefined) return facts;
  const lines = [`${facts}${OPENING}${shortenText(opening, 300, '...')}`];
  if (asked.length > 2) {
    lines.push('', 'Key topics:');
    const step = Math.floor(asked.length / 3);
    for (let place = step; place < asked.length; place += step) {
      lines.push(`- ${shortenText(asked[place]!, 150, '...')}`);
      if (lines.join('\n').length > MAX_LENGTH_WITH_TOPICS) break;
    }
  }
  if (asked.length > 1) lines.push('', `Final topic: ${shortenText(asked.at(-1)!, 200, '...')}`);
  return lines.join('\n');
}

export function readSessionFacts(summary: string): string {
  return summary.split(OPENING, 1)[0]!;
}

/**
 * What is left of a session when some of it was deleted. Words that are no memory of their own say nothing of that: they go with
 * what was said before them, and with what they repeat.
 */
export function pickLeftWords<Words extends { text: string; isDeleted?: boolean }>(
  said: readonly Words[],
): Words[] {
  if (!said.some(({ isDeleted }) => isDeleted)) return [...said];
  const memories = said.filter(({ isDeleted }) => isDeleted !== undefined);
  const known = new Map(memories.map(({ text, isDeleted }) => [toComparableText(text), isDeleted]));
  let isGone = memories[0]?.isDeleted;
  return said.filter(({ text, isDeleted }) => {
    isGone = isDeleted ?? known.get(toComparableText(text)) ?? isGone;
    return !isGone;
  });
}

/**
 * What a memory tells where room is short. In the summary of a session, ids, paths and counts stand first, and the user's
 * words after them.
 */
export function leaveOutFacts(record: JsonRecord & { content: string }): string {
  const start = isSessionSummary(record) ? record.content.indexOf(OPENING) : -1;
  return start < 0 ? record.content : record.content.slice(start + OPENING.length);
}

export function readPassingWords({ data }: { data?: unknown }): PassingWords[] {
  // Their fields are not checked one by one, since only the importer writes them.
  return listOf(recordOf(data).passingWords).filter(isRecord) as PassingWords[];
}

function completeSession(session: JsonRecord[], sessionTag: string): JsonRecord[] {
  const summaries = session.filter(isSessionSummary);
  const talk = session.filter((record) => !isSessionSummary(record));
  for (const summary of summaries) {
    for (const { place, role, text, timestamp, model } of readPassingWords(summary)) {
      const tags = [`speaker:${role}`, 'source:claude-code', `model:${model ?? 'claude'}`, sessionTag];
      // They bear the summary's id: deleting them deletes the summary, which is the record that has kept them.
      const { id } = summary;
      talk.splice(place, 0, { id, type: 'claude_code_conversation', content: text, timestamp, tags });
    }
  }
  // By time as well, since a record that the user has deleted leaves the places behind it one too far.
  return [...summaries, ...talk.sort((a, b) => timeOf(a) - timeOf(b))];
}

function timeOf(record: JsonRecord | undefined): number {
  return Date.parse(textOf(record?.timestamp)) || 0;
}
