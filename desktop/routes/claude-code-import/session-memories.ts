import { createHash } from 'node:crypto';
import { type StoredEntry, tagValue } from '../../../src/backend/common/memory-entry.js';
import type { NewMemory } from '../../../src/backend/common/memory-writer.js';
import type { ClaudeCodeSession } from '../../../src/shared/claude-code-import.js';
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
  { summary, source }: { summary: string; source: ImportSource },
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
      messageCount: messages.length,
      duration: countMinutes(metadata),
      models,
      toolsUsed,
      importedAt: new Date().toISOString(),
      importSource: source,
    },
  };
}

/** One for each turn that says something, and says it for the first time in this session. */
export function toTurnMemories(
  session: ClaudeCodeSession,
  { messages, metadata }: ParsedSession,
): DatedMemory[] {
  const { sessionId, projectDir, modifiedAt } = session;
  const place = placeOf(session);
  const seen = new Set<string>();
  return messages.filter(isNew).map(({ role, text, timestamp, model }) => ({
    ...place,
    type: 'claude_code_conversation',
    content: text,
    timestamp: timestamp ?? metadata.firstTimestamp ?? modifiedAt,
    tags: [
      `speaker:${role}`,
      'source:claude-code',
      `model:${model ?? 'claude'}`,
      `session:${sessionId}`,
      `project:${projectDir}`,
      `title:${place.conversationTitle}`,
    ],
  }));

  function isNew({ text }: ClaudeCodeMessage): boolean {
    if (text.length < MIN_TURN_LENGTH) return false;
    const digest = createHash('sha1').update(text.toLowerCase().replace(/\s+/g, ' ')).digest('hex');
    if (seen.has(digest)) return false;
    seen.add(digest);
    return true;
  }
}

/** The same for a turn in every session that repeats it. */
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
