import { isRecord, listOf, recordOf, textOf } from '../../../../shared/unknown-values.js';
import { toPlainText } from '../../lib/markdown/plain-text.js';
import { isModelKnown, nameModel } from '../../lib/model-names.js';
import { readableText } from '../../lib/readable-memory.js';
import { tagValue } from '../records/memory-record.js';

export type ConversationTurn = {
  isUser: boolean;
  /** Who speaks, as the reader knows them. */
  speaker: string;
  /** Markdown. */
  content: string;
  /** The same as the find bar searches it. */
  plainText: string;
  timestamp?: string;
};

/** The turns of a conversation file, one in each line or all in one record; null for any other text. */
export function readConversationTurns(text: string): ConversationTurn[] | null {
  return readLines(text) ?? readMessages(text);
}

function readLines(text: string): ConversationTurn[] | null {
  const turns: ConversationTurn[] = [];
  for (const line of text.split('\n')) {
    if (!line.trim()) continue;
    const turn = readTurn(parse(line));
    if (!turn) return null;
    turns.push(turn);
  }
  return turns.length > 0 ? turns : null;
}

/** Chats with the assistant are kept like this. */
function readMessages(text: string): ConversationTurn[] | null {
  const turns = listOf(recordOf(parse(text)).messages).map(readTurn);
  return turns.length > 0 && turns.every((turn) => turn !== null) ? turns : null;
}

function readTurn(record: unknown): ConversationTurn | null {
  if (!isRecord(record) || typeof record.content !== 'string') return null;
  const tags = listOf(record.tags);
  const metadata = recordOf(record.metadata);
  const data = recordOf(record.data);
  const role =
    textOf(metadata.messageRole) ||
    tagValue(tags, 'speaker:') ||
    tagValue(tags, 'role:') ||
    textOf(data.role) ||
    textOf(record.role);
  const modelId = textOf(metadata.model) || tagValue(tags, 'model:') || textOf(data.model);
  const model = isModelKnown(modelId) ? nameModel(modelId) : '';
  const content = readableText(record.content);
  return {
    isUser: role === 'user',
    speaker: role === 'user' ? 'You' : model ? model[0]!.toUpperCase() + model.slice(1) : 'Assistant',
    content,
    plainText: toPlainText(content),
    timestamp: textOf(record.timestamp) || undefined,
  };
}

function parse(line: string): unknown {
  try {
    return JSON.parse(line);
  } catch {
    return null;
  }
}
