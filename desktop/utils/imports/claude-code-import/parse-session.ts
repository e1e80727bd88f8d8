/*
 * Reads one transcript into the messages of its final thread, those left behind, and facts about
 * the session. A single pass collects each line with its id and parent while it gathers models,
 * tools and pictures; only then is the thread picked, because it depends on the links between all
 * lines. The facts therefore also cover messages that were taken back. `readMessage` decides what
 * counts as said, and serves callers that scan a transcript themselves.
 */
import { basename } from 'node:path';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { findThread } from '../../../../src/backend/server/utils/importers/find-thread.js';
import { ERROR_MODEL, isMessageLine, readModel, readTranscript } from './read-transcript.js';
import { readTexts, readUserWords } from './read-user-words.js';

/** Something that the user or the model said. */
export type ClaudeCodeMessage = {
  role: 'user' | 'assistant';
  text: string;
  timestamp?: string;
  model?: string;
};

export type ClaudeCodeSessionMetadata = {
  sessionId: string;
  models: string[];
  toolsUsed: string[];
  firstTimestamp: string | null;
  lastTimestamp: string | null;
  cwd: string | null;
  gitBranch: string | null;
  version: string | null;
};

export type ParsedSession = {
  messages: ClaudeCodeMessage[];
  /** Those that the user took back. */
  leftMessages: ClaudeCodeMessage[];
  metadata: ClaudeCodeSessionMetadata;
  /** How many the user has shown the model. */
  pictures: number;
  /** The ids of all lines: a session that was resumed under a new name repeats those of the old one. */
  lineIds: string[];
};

/**
 * A line may carry no message and still matter, as a link between the lines before and after it.
 */
type Line = { id?: string; parent: unknown; message?: ClaudeCodeMessage };

/** Reads what was said in a session: the thread as it ended, without versions that the user took back. */
export async function parseSession(filePath: string): Promise<ParsedSession> {
  const lines: Line[] = [];
  const metadata = createMetadata(basename(filePath, '.jsonl'));
  const models = new Set<string>();
  const toolsUsed = new Set<string>();
  let pictures = 0;

  for await (const record of readTranscript(filePath)) {
    const isMessage = isMessageLine(record) || isQueuedMessage(record);
    const id = textOf(record.uuid) || undefined;
    // Sub-agents talk among themselves.
    if ((!isMessage && !id) || record.isSidechain === true) continue;
    // Lines that are no messages but have an id are kept as well: without them the chain of
    // parents would break where a message hangs on one. They drop out when the messages are taken
    // from the thread.
    lines.push({
      id,
      parent: record.parentUuid ?? record.logicalParentUuid ?? record.parentUuid,
      message: isMessage ? readMessage(record) : undefined,
    });
    if (!isMessage) continue;
    noteFacts(metadata, record);
    const message = recordOf(record.message);
    // Only images directly in the content count, not those nested inside another block such as a
    // tool's result.
    pictures += listOf(message.content).filter((block) => recordOf(block).type === 'image').length;
    if (record.type !== 'assistant') continue;
    const model = readModel(message);
    if (model) models.add(model);
    // Sets keep each name once, in the order in which it was first used.
    for (const { type, name } of listOf(message.content).filter(isRecord)) {
      if (type === 'tool_use' && textOf(name)) toolsUsed.add(textOf(name));
    }
  }

  const { thread, left } = takeThread(lines);
  return {
    messages: thread.flatMap(({ message }) => message ?? []),
    leftMessages: left.flatMap(({ message }) => message ?? []),
    metadata: { ...metadata, models: [...models], toolsUsed: [...toolsUsed] },
    pictures,
    lineIds: lines.flatMap(({ id }) => id ?? []),
  };
}

function takeThread(lines: Line[]): { thread: Line[]; left: Line[] } {
  // With no parent given as text there is no tree to follow, so all lines are taken in file order
  // and none counts as left.
  const hasTree = lines.some(({ parent }) => typeof parent === 'string');
  if (!hasTree) return { thread: lines, left: [] };
  return findThread(lines, { idOf: ({ id }) => id, parentOf: ({ parent }) => parent });
}

function createMetadata(sessionId: string): ClaudeCodeSessionMetadata {
  return {
    sessionId,
    models: [],
    toolsUsed: [],
    firstTimestamp: null,
    lastTimestamp: null,
    cwd: null,
    gitBranch: null,
    version: null,
  };
}

/**
 * The first value found stays for everything but `lastTimestamp`, which moves on with each line
 * that has a time. Lines at 10:00, without a time and at 10:05 give 10:00 and 10:05.
 */
function noteFacts(metadata: ClaudeCodeSessionMetadata, record: JsonRecord): void {
  const timestamp = textOf(record.timestamp) || null;
  metadata.firstTimestamp ??= timestamp;
  metadata.lastTimestamp = timestamp ?? metadata.lastTimestamp;
  metadata.cwd ??= textOf(record.cwd) || null;
  metadata.gitBranch ??= textOf(record.gitBranch) || null;
  metadata.version ??= textOf(record.version) || null;
}

/**
 * Undefined means that nothing was said: notes marked as meta, summaries of compaction, and lines
 * whose text comes out empty. `parseSession` still keeps such a line for its links.
 */
export function readMessage(record: JsonRecord): ClaudeCodeMessage | undefined {
  if (record.isMeta === true || record.isCompactSummary === true) return undefined;
  const message = recordOf(record.message);
  const timestamp = textOf(record.timestamp) || undefined;
  // Everything not from the assistant is read as the user's, which takes in queued attachments as
  // well as lines of type 'user'.
  if (record.type !== 'assistant') {
    const text = readUserWords(record);
    return text ? { role: 'user', text, timestamp } : undefined;
  }
  // Error messages stand under the assistant's type, so they must be sorted out by their model
  // here.
  if (!Array.isArray(message.content) || message.model === ERROR_MODEL) return undefined;
  const text = readTexts(message.content).filter(Boolean).join('\n').trim();
  return text ? { role: 'assistant', text, timestamp, model: readModel(message) } : undefined;
}

/** What the user typed while the model was at work stands among the attachments. */
function isQueuedMessage({ type, attachment }: JsonRecord): boolean {
  return type === 'attachment' && recordOf(attachment).type === 'queued_command';
}
