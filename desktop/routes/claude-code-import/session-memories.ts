import { createHash } from 'node:crypto';
import type { ClaudeCodeSession } from '#shared/imports/claude-code-import.js';
import { type PassingWords, pickLeftWords } from '#shared/imports/session-records.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { toComparableText } from '#shared/texts/comparable-text.js';
import { isAsLongAs } from '#shared/texts/is-as-long-as.js';
import { listOf, textOf } from '#shared/values/unknown-values.js';
import type { createDeletedFilter } from '#store/imports/deleted-imports.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import type { NewMemory } from '#store/records/memory-writer.js';
import type { CodeOrigin } from '../../utils/agents/session-brief/code-folder.js';
import { countMinutes } from '../../utils/imports/claude-code-import/build-summary.js';
import type {
  ClaudeCodeMessage,
  ParsedSession,
} from '../../utils/imports/claude-code-import/parse-session.js';
import type { ImportSource } from './import-tracker.js';

export type DatedMemory = NewMemory & { timestamp: string };

/** What is shorter says nothing by itself. */
const MIN_TURN_LENGTH = 20;

export function toSummaryMemory(
  session: ClaudeCodeSession,
  { messages, metadata }: ParsedSession,
  {
    summary,
    source,
    origin,
    passingWords,
  }: { summary: string; source: ImportSource; origin?: CodeOrigin; passingWords: PassingWords[] },
): DatedMemory {
  const { sessionId, projectName, projectDir, modifiedAt } = session;
  const { models, toolsUsed, firstTimestamp } = metadata;
  return {
    ...placeOf(session),
    type: 'conversation_summary',
    content: summary,
    timestamp: firstTimestamp ?? modifiedAt,
    tags: [
      'source:claude-code',
      `session:${sessionId}`,
      `project:${projectDir}`,
      ...models.map((model) => `model:${model}`),
    ],
    data: {
      sessionId,
      projectName,
      ...(origin && { folder: origin.projectId, madeFrom: origin.madeFrom }),
      messageCount: messages.length,
      duration: countMinutes(metadata),
      models,
      toolsUsed,
      importedAt: new Date().toISOString(),
      importSource: source,
      ...(passingWords.length > 0 && { passingWords }),
    },
  };
}

/** Where the session took place, as its summary has noted it; earlier versions did not. */
export function readOrigin(summary: Pick<StoredEntry, 'data'> | undefined): CodeOrigin | undefined {
  const { folder, madeFrom } = summary?.data ?? {};
  return folder ? { projectId: textOf(folder), madeFrom: listOf(madeFrom).map(String) } : undefined;
}

/** A memory for each turn that says something, and says it for the first time in this session; and the other words. */
export function sortTurns(
  session: ClaudeCodeSession,
  { messages, metadata }: ParsedSession,
): { turns: DatedMemory[]; passingWords: PassingWords[] } {
  const { sessionId, projectDir, modifiedAt } = session;
  const kept = placeOf(session);
  const isMemory = createMemoryCheck();
  const turns: DatedMemory[] = [];
  const passingWords: PassingWords[] = [];
  for (const [place, message] of messages.entries()) {
    const { role, text, model } = message;
    const timestamp = message.timestamp ?? metadata.firstTimestamp ?? modifiedAt;
    if (!isMemory(message)) {
      passingWords.push({ place, role, text, timestamp, model });
      continue;
    }
    turns.push({
      ...kept,
      type: 'claude_code_conversation',
      content: text,
      timestamp,
      tags: [
        `speaker:${role}`,
        'source:claude-code',
        `model:${model ?? 'claude'}`,
        `session:${sessionId}`,
        `project:${projectDir}`,
        `title:${kept.conversationTitle}`,
      ],
    });
  }
  return { turns, passingWords };
}

/** What the user has left of a session, of which every import finds the whole. */
export function withoutDeleted(
  messages: readonly ClaudeCodeMessage[],
  isDeleted: ReturnType<typeof createDeletedFilter>,
): ClaudeCodeMessage[] {
  const isMemory = createMemoryCheck();
  const judged = messages.map((message) => {
    const { text, timestamp } = message;
    return {
      message,
      text,
      isDeleted: isMemory(message) ? isDeleted({ content: text, timestamp }) : undefined,
    };
  });
  return pickLeftWords(judged).map(({ message }) => message);
}

/** To be asked of each message of a session in turn: what is short, or said again, is no memory of its own. */
function createMemoryCheck() {
  const seen = new Set<string>();
  return ({ text }: ClaudeCodeMessage): boolean => {
    if (!isAsLongAs(MIN_TURN_LENGTH, text)) return false;
    const digest = createHash('sha1').update(toComparableText(text)).digest('hex');
    if (seen.has(digest)) return false;
    seen.add(digest);
    return true;
  };
}

/** The same for a turn in every session that repeats it. */
export function identifyWords({ role, timestamp, text }: Omit<PassingWords, 'place'>): string {
  return [role, timestamp, text].join('\n');
}

/** Likewise for one that is a memory. */
export function identifyTurn({
  tags,
  timestamp,
  content,
}: Pick<StoredEntry, 'tags' | 'timestamp' | 'content'>) {
  return [tagValue(tags, 'speaker:'), timestamp, content].join('\n');
}

/** All of a project's sessions are kept in one file. */
function placeOf({ sessionId, projectName }: ClaudeCodeSession) {
  return { conversationId: sessionId, conversationTitle: projectName || sessionId };
}
