import { tagValue } from '#shared/memory/tag-value.js';
import { writeTurn } from '#shared/memory/turn-text.js';
import { findOutsideOrigin, READ_OUTSIDE } from '../imports/imported.js';
import { listMarks } from '../privacy/marked-record.js';
import { type MemoryEntry, type StoredEntry, timeOf } from '../records/memory-entry.js';
import { isMemo } from '../search/search-ranking.js';

/** What a model thought, ran or looked up is a message of its own in some exports, at times in the name of the user. */
const WORK = /^\[(?:Thinking|Model thinking|Code|Tool error|Browsing|Custom Instructions)[^\]\n]*\]\n/;
const PICTURE = /^\[Image[^\]\n]*\]$/;
/** In others it stands between the words. Results were cut to 500 letters, and may hold such brackets themselves. */
const WORK_BETWEEN = /^\[(?:Tool: |Image)[^\]\n]*\]$|^\[Tool result: (?:[\s\S]{500}|[\s\S]{0,500}?)\]$/gm;

/** Sorts single messages into turns: each question is followed by all that came before the next one. */
export function groupMessages(records: readonly StoredEntry[]): StoredEntry[][] {
  const turns: StoredEntry[][] = [];
  // The canvas keeps the memos of a conversation beside what was said.
  const messages = records.filter((record) => speakerOf(record) && !isMemo(record));
  for (const message of messages.sort((a, b) => timeOf(a) - timeOf(b))) {
    if (isAsking(message) && isSpoken(message)) turns.push([message]);
    else turns.at(-1)?.push(message);
  }
  return turns.filter(({ length }) => length > 1);
}

/** A question with the words that answered it, under the id of the question. */
export function joinMessages(turn: readonly StoredEntry[]): StoredEntry {
  const [question, ...others] = turn;
  const spoken = others.filter(isSpoken).flatMap(listTexts);
  // Where nothing was said, the code or the picture was the answer.
  const texts = spoken.length > 0 ? spoken : others.map(({ content }) => content);
  // What a model says before it uses a tool is no answer yet, and often only the beginning is read.
  const before = texts.slice(0, -1).join('\n\n');
  const answer = texts.at(-1)! + (before && `\n\n[Said before it]\n${before}`);
  return {
    ...question!,
    // The question is the user's own; what others wrote stands in the answer.
    ...(others.some(findOutsideOrigin) && { tags: [...(question!.tags ?? []), READ_OUTSIDE] }),
    content: writeTurn(question!.content, answer),
    // The answer may repeat what is private.
    data: { ...question!.data, madeFrom: listMarks(turn) },
  };
}

export function speakerOf({ tags }: Pick<MemoryEntry, 'tags'>): string | undefined {
  return tagValue(tags, 'speaker:');
}

/** Whether a message is a question to a model. One that an AI has asked names it as speaker and as actor. */
export function isAsking(message: Pick<MemoryEntry, 'tags'>): boolean {
  const speaker = speakerOf(message);
  return speaker === 'user' || speaker === 'human' || Boolean(message.tags?.includes(`actor:${speaker}`));
}

function isSpoken(message: StoredEntry): boolean {
  return speakerOf(message) !== 'tool' && !WORK.test(message.content) && !PICTURE.test(message.content);
}

function listTexts({ content }: StoredEntry): string[] {
  return content
    .split(WORK_BETWEEN)
    .map((text) => text.trim())
    .filter(Boolean);
}
