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

/**
 * The records of a file that holds the sessions of a project, one session after the other, with all that was said in
 * each. Those of other files stay as they are.
 */
export function arrangeSessions(records: readonly JsonRecord[]): readonly JsonRecord[] {
  if (!records.some(isSessionSummary)) return records;
  const sessions = new Map<string, JsonRecord[]>();
  for (const record of records) {
    const tag = listOf(record.tags)
      .map(textOf)
      .find((each) => each.startsWith(SESSION_TAG));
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

export function isSessionSummary({ type, data }: JsonRecord): boolean {
  return type === 'conversation_summary' && textOf(recordOf(data).sessionId) !== '';
}

const OPENING = '\n\nOpening: ';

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
