import { isModelKnown, nameModel } from '#lib/words/model-names.js';
import { readableText, withoutPictureNotes } from '#lib/words/readable-memory.js';
import { withoutProvenanceLine } from '#shared/chat/provenance-line.js';
import { nameAuthor, readActor } from '#shared/graph/message-author.js';
import { type ImportedPicture, listImportedPictures } from '#shared/imports/imported-picture.js';
import { isProjectDocument } from '#shared/imports/project-document.js';
import { arrangeSessions, isSessionSummary } from '#shared/imports/session-records.js';
import { toPlainText } from '#shared/markdown/plain-text.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { readTurn } from '#shared/memory/turn-text.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

export type ConversationTurn = {
  isUser: boolean;
  /** Who speaks, as the reader knows them. */
  speaker: string;
  /** Markdown, unless somebody has typed it. */
  content: string;
  isTyped?: boolean;
  /** The `content` as the find bar searches it. */
  plainText: string;
  pictures?: ImportedPicture[];
  timestamp?: string;
};

const UNKNOWN_ASKER = nameAuthor('unknown-ai');
const UNKNOWN_MODEL = 'Assistant';

/** The turns of a conversation file, one in each line or all in one record; null for any other text. */
export function readConversationTurns(text: string): ConversationTurn[] | null {
  return readLines(text) ?? readMessages(text);
}

function readLines(text: string): ConversationTurn[] | null {
  const lines = text.split('\n').filter((line) => line.trim());
  const records: JsonRecord[] = [];
  for (const line of lines) {
    const record = parse(line);
    if (!isRecord(record)) return null;
    records.push(record);
  }
  const turns = arrangeSessions(records).flatMap(splitWholeTurn).map(readMessage);
  return turns.length > 0 && turns.every((turn) => turn !== null) ? nameSenders(turns) : null;
}

/** Where an answer was sent on, only the answer itself tells which model has written it. */
export function nameSenders(turns: readonly ConversationTurn[]): ConversationTurn[] {
  const speakers = new Map<string, string>();
  return turns.map((turn) => {
    const said = turn.plainText.trim();
    if (!turn.isUser && turn.speaker !== UNKNOWN_MODEL) speakers.set(said, turn.speaker);
    const sender = turn.speaker === UNKNOWN_ASKER ? speakers.get(said) : undefined;
    return sender ? { ...turn, speaker: sender } : turn;
  });
}

/** The canvas keeps a question and its answer as one record, too. */
function splitWholeTurn(record: JsonRecord): JsonRecord[] {
  const turn = record.type === 'conversation' && readTurn(withoutProvenanceLine(textOf(record.content)));
  if (!turn) return [record];
  const say = (role: string, content: string) => ({ ...record, content, metadata: { messageRole: role } });
  return [say('user', turn.user), say('assistant', turn.assistant)];
}

/** Chats with the assistant are kept like this. */
function readMessages(text: string): ConversationTurn[] | null {
  const turns = listOf(recordOf(parse(text)).messages).map(readMessage);
  return turns.length > 0 && turns.every((turn) => turn !== null) ? turns : null;
}

function readMessage(record: unknown): ConversationTurn | null {
  if (!isRecord(record) || typeof record.content !== 'string') return null;
  if (isSessionSummary(record)) return beginSession(record, record.content);
  if (isProjectDocument(record)) return readDocument(record, record.content);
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
  const author = nameAuthor(readActor(tagValue(tags, 'actor:'))) ?? 'You';
  const pictures = listImportedPictures(data);
  const content = readableText(
    // The pictures themselves are shown.
    pictures.length > 0 ? withoutPictureNotes(record.content) : record.content,
  );
  return {
    isUser: role === 'user',
    speaker: role === 'user' ? author : model ? model[0]!.toUpperCase() + model.slice(1) : UNKNOWN_MODEL,
    ...readForm(content, role === 'user' && author === 'You'),
    ...(pictures.length > 0 && { pictures }),
    timestamp: textOf(record.timestamp) || undefined,
  };
}

/** What the user has typed stays as it is, unless it holds code or a note of the import. */
export function readForm(content: string, isByUser: boolean) {
  const isTyped = isByUser && !/^```|^\*\*[^*\n]+\*\*$/m.test(content);
  return isTyped ? { content, isTyped, plainText: content } : { content, plainText: toPlainText(content) };
}

/** The user has given it to a model, and wrote it themselves or got it from elsewhere. */
function readDocument({ timestamp }: JsonRecord, content: string): ConversationTurn {
  return {
    isUser: true,
    speaker: 'Document',
    content,
    plainText: toPlainText(content),
    timestamp: textOf(timestamp) || undefined,
  };
}

/** The user knows a session by what they asked first. The rest of its summary is for models. */
function beginSession({ timestamp }: JsonRecord, summary: string): ConversationTurn {
  const opening = /^Opening: (.*)$/m.exec(summary)?.[1] ?? 'Without a question';
  return {
    isUser: false,
    speaker: 'Session',
    content: `### ${opening}`,
    plainText: opening,
    timestamp: textOf(timestamp) || undefined,
  };
}

function parse(line: string): unknown {
  try {
    return JSON.parse(line);
  } catch {
    return null;
  }
}
