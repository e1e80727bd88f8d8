import { type StoredEntry, tagValue, timeOf } from '../../../src/backend/common/memory-entry.js';
import { writeTurn } from '../turn-text.js';

/** `messageIds` are those of everything that was joined. */
export type JoinedTurn = { turn: StoredEntry; messageIds: string[] };

/** What a model thought, ran or looked up is a message of its own in some exports, at times in the name of the user. */
const WORK = /^\[(?:Thinking|Model thinking|Code|Tool error|Browsing|Custom Instructions)[^\]\n]*\]\n/;
/** In others it stands between the words. Results were cut to 500 letters, and may hold such brackets themselves. */
const WORK_BETWEEN = /^\[(?:Tool: |Image)[^\]\n]*\]$|^\[Tool result: (?:[\s\S]{500}|[\s\S]{0,500}?)\]$/gm;

/** Makes turns of single messages: each question with all that answered it. A turn goes by the id of the question. */
export function joinMessages(records: readonly StoredEntry[]): JoinedTurn[] {
  const groups: { question: StoredEntry; others: StoredEntry[] }[] = [];
  for (const message of records.filter(speakerOf).sort((a, b) => timeOf(a) - timeOf(b))) {
    const isQuestion = speakerOf(message) === 'user' && listTexts(message).length > 0;
    if (isQuestion) groups.push({ question: message, others: [] });
    else groups.at(-1)?.others.push(message);
  }
  return groups.flatMap(({ question, others }) => {
    const answer = writeAnswer(others);
    const messageIds = [question, ...others].map(({ id }) => id);
    return answer ? { turn: { ...question, content: writeTurn(question.content, answer) }, messageIds } : [];
  });
}

export function speakerOf({ tags }: StoredEntry): string | undefined {
  return tagValue(tags, 'speaker:');
}

/** The last text first: what a model says before it uses a tool is no answer yet, and often only the beginning is read. */
function writeAnswer(messages: readonly StoredEntry[]): string {
  const spoken = messages.flatMap(listTexts);
  // Where nothing was said, the code or the picture was the answer.
  const texts = spoken.length > 0 ? spoken : messages.map(({ content }) => content);
  const before = texts.slice(0, -1).join('\n\n');
  return [texts.at(-1), before && `[Said before it]\n${before}`].filter(Boolean).join('\n\n');
}

/** The words of a message, without the work between them. */
function listTexts(message: StoredEntry): string[] {
  if (speakerOf(message) === 'tool' || WORK.test(message.content)) return [];
  return message.content
    .split(WORK_BETWEEN)
    .map((text) => text.trim())
    .filter(Boolean);
}
