/*
 * Turns one conversation of the export into memories of the thread that was shown last, and keeps
 * the branches beside it for later. The texts of all messages are worked out first, in the order
 * of the list, because a changed file is told from what earlier messages wrote. Then findThread
 * divides the same records into thread and rest, and toMemory joins text, attachments and tags for
 * both. The records themselves are the keys to their texts, so a copy made between these steps
 * would find no text.
 */
import type { LeftOutNotes } from '#shared/imports/left-out.js';
import { isRecord, type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import { numberChat } from '#store/imports/numbered-chats.js';
import { findThread } from '../find-thread.js';
import type { ImportedMessageMemory } from '../importer-contract.js';
import { findTime } from './find-time.js';
import {
  extractAttachmentContext,
  extractEarlierText,
  extractMessageText,
  noteLeftOut,
} from './message-text.js';
import type { ClaudeProject } from './read-projects.js';
import type { WrittenFiles } from './written-files.js';

/**
 * `leftOut` belongs to the caller and is added to while the thread is read.
 */
type Context = {
  projects: ReadonlyMap<string, ClaudeProject>;
  includeProjectContext: boolean;
  leftOut: LeftOutNotes;
};

const FIRST_PARENT = '00000000-0000-4000-8000-000000000000';

/** What was said in the conversation that has this place in the export. */
export function readConversation(conversation: JsonRecord, place: number, context: Context) {
  const { uuid, id, name, title: olderName, project_uuid, project_id, created_at } = conversation;
  const conversationId = String(uuid || id || numberChat('claude', place));
  const givenTitle = textOf(name) || textOf(olderName);
  const title = givenTitle || `Claude Conversation ${place + 1}`;
  const project = context.projects.get(String(project_uuid || project_id));
  const introduction = project && context.includeProjectContext ? describeProject(project) : '';
  const listed = listMessages(conversation);
  const texts = readTexts(listed);
  const { thread, left } = findThread(listed, { idOf, parentOf });
  const messages: ImportedMessageMemory[] = [];
  let attachments = 0;

  for (const message of thread) {
    const memory = toMemory(message);
    if (!memory) continue;
    // Counts messages and not files: one message with three attachments adds 1.
    if (extractAttachmentContext(message)) attachments += 1;
    noteLeftOut(message, context.leftOut);
    messages.push(memory);
  }
  // Built only when it is called, from texts that are ready by then. Messages of other branches
  // add nothing to `leftOut` or to the count.
  const listLeft = () => left.flatMap((message) => toMemory(message) ?? []);
  // `isUsed` holds even when no message of the thread had anything to say and `messages` is empty.
  return { title, messages, listLeft, attachments, isUsed: thread.length > 0 };

  function toMemory(message: JsonRecord): ImportedMessageMemory | undefined {
    // Pasted text may be all that the user sent.
    const attached = extractAttachmentContext(message);
    // Attachments begin with a line break, so a message without words would otherwise start with
    // an empty line.
    const said = `${texts.get(message)}${attached}`.trimStart();
    if (!said) return undefined;
    const earlierText = extractEarlierText(message);
    const isUser = message.sender === 'human';
    return {
      timestamp: findTime(message.created_at, created_at),
      type: 'claude_conversation',
      content: isUser ? introduction + said : said,
      ...(earlierText !== undefined && { earlierContent: `${earlierText}${attached}`.trimStart() }),
      tags: [
        `speaker:${isUser ? 'user' : 'assistant'}`,
        'source:claude',
        `model:${textOf(message.model) || 'claude'}`,
        `conversation:${conversationId}`,
        `title:${title}`,
        ...(project ? [`claude_project:${project.name}`] : []),
        ...(listOf(message.attachments).length > 0 ? ['has:attachments'] : []),
        ...(listOf(message.files).length > 0 ? ['has:images'] : []),
      ],
      conversationId,
      conversationTitle: title,
      isTitleGiven: givenTitle !== '',
    };
  }
}

function listMessages({ chat_messages, messages }: JsonRecord): JsonRecord[] {
  return listOf(chat_messages ?? messages).filter(isRecord);
}

/** The text of each message. Their order is that of time, so that each comes after the one that it answers. */
function readTexts(messages: readonly JsonRecord[]): Map<JsonRecord, string> {
  const texts = new Map<JsonRecord, string>();
  const filesAfter = new Map<unknown, WrittenFiles>();
  let last: WrittenFiles = new Map();
  for (const message of messages) {
    const parent = parentOf(message);
    // Each message changes a copy, or two answers to the same question would see each other's
    // changes. A first message starts with no files, and one whose parent is not found goes on
    // from the message before it.
    const files: WrittenFiles = new Map(parent === null ? [] : (filesAfter.get(parent) ?? last));
    texts.set(message, extractMessageText(message, files));
    filesAfter.set(idOf(message), files);
    last = files;
  }
  return texts;
}

/**
 * An empty id becomes undefined, which findThread removes from its places, so that no message is
 * found by it.
 */
function idOf({ uuid }: JsonRecord): string | undefined {
  return textOf(uuid) || undefined;
}

/**
 * Null ends the walk of findThread and gives readTexts an empty start, while undefined makes both
 * turn to the message before.
 */
function parentOf({ parent_message_uuid }: JsonRecord): unknown {
  return parent_message_uuid === FIRST_PARENT ? null : parent_message_uuid;
}

/** Ends with an empty line, unless there is nothing to tell. */
function describeProject({ name, description, template }: ClaudeProject): string {
  const lines = [
    description && `[Project: ${name} - ${description}]\n`,
    template.trim() && `[Project Template: ${template}]\n`,
  ].filter(Boolean);
  return lines.length > 0 ? `${lines.join('')}\n` : '';
}
