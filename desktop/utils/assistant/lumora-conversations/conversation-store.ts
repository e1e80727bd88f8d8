import { randomBytes } from 'node:crypto';
import { existsSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { type Clock, systemClock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import { createJsonFile } from '#base/files/json-file.js';
import { listIds } from '#base/files/list-ids.js';
import { createWorkQueue } from '#base/files/work-queue.js';
import { explainDiskFailure } from '#shared/application/disk-failure.js';
import { withMessages } from '#shared/lumora/chat-exchanges.js';
import {
  type OverlayConversation,
  type OverlayConversationSummary,
  withoutForgotten,
} from '#shared/lumora/lumora-chat.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { surveyFiles } from '../../system/file-surveys/answer-survey.js';
import { createKnownFiles } from '../../system/file-surveys/known-files.js';
import { readStoredConversation } from './read-conversation.js';
import { CHAT_FILE_ENDING, type SummarizedChat, summarizeChat } from './summarize-chats.js';

export type ConversationStore = ReturnType<typeof createConversationStore>;

type StoreOptions = {
  /** Empty when no profile is open: then nothing is found and nothing is kept. */
  memoryPath: string;
  debugLog: DebugLog;
  clock?: Clock;
  /** Has open windows ask again for what they show from the addresses that begin so. */
  reloadAnswers?(...beginnings: string[]): void;
};

/** Answers null where nothing is to change. */
type Change<Stored = OverlayConversation> = (stored: Stored) => OverlayConversation | null;

const CONVERSATION_ID = /^gc_\w+$/;
const DISK_RETRY_MS = 60_000;

/** The conversations with the assistant that opens over every screen, each in a file of its own. */
export function createConversationStore({
  memoryPath,
  debugLog,
  clock = systemClock,
  reloadAnswers,
}: StoreOptions) {
  const folder = memoryPath && join(dirname(memoryPath), 'memories', 'Lumora', 'global-chats');

  /** Those that the disk did not take, as they are by now. They are kept once it does. */
  const unsaved = new Map<string, OverlayConversation>();
  /** By conversation, the exchanges that the user has deleted: open panels show them still. */
  const forgotten = new Map<string, string[]>();
  const changes = createWorkQueue();
  const summarizeKnown = createKnownFiles((paths) => surveyFiles('assistantChats', paths));

  const pathOf = (id: string) => join(folder, id + CHAT_FILE_ENDING);
  const openFile = (id: string) =>
    createJsonFile<OverlayConversation | null>({
      path: pathOf(id),
      parse(value, isRescued) {
        if (!isRecord(value)) throw new Error('Not a conversation');
        const conversation = readStoredConversation(id, value);
        if (isRescued && conversation.messages.length === 0)
          throw new Error('Nothing is left of what was said');
        return conversation;
      },
      empty: () => null,
      staysWhenLost: true,
    });

  /** Where the conversations lie, for a search through all of them. */
  async function getGlobalChatsDir(): Promise<string | null> {
    if (!folder) return null;
    await mkdir(folder, { recursive: true }).catch(() => debugLog('[lumora-global] mkdir failed'));
    return folder;
  }

  /**
   * Newest first, with `text` those in which it was said. What cannot be read is left out, and stays where it is. Rejects when
   * nobody can tell which there are.
   */
  async function listConversations(text = ''): Promise<OverlayConversationSummary[]> {
    const dir = await getGlobalChatsDir();
    if (!dir) return [];
    const ids = await listIds(dir, isConversationId);
    const paths = ids.map(pathOf);
    const listed = text
      ? await surveyFiles('assistantChats', paths, text)
      : // The panel asks for the list after each answer.
        await summarizeKnown(paths);
    const summaries = new Map(ids.map((id, number) => [id, listed[number]!]));
    for (const [id, conversation] of unsaved) summaries.set(id, summarizeChat(conversation, text));
    for (const [id, summary] of summaries) {
      if (summary === 'damaged') summaries.set(id, await summarizeRescued(id, text));
    }
    return [...summaries.values()]
      .filter((summary) => typeof summary !== 'string')
      .sort((a, b) => timeOf(b).localeCompare(timeOf(a)));
  }

  async function summarizeRescued(id: string, text: string): Promise<SummarizedChat> {
    const conversation = await readConversation(id).catch(() => null);
    return conversation ? summarizeChat(conversation, text) : 'damaged';
  }

  /**
   * Null also for what is no id of a conversation. Rejects when the file is there but cannot be read: the next question would
   * begin a chat of its own, and what the user has deleted elsewhere would stay in this one.
   */
  async function readConversation(id: unknown): Promise<OverlayConversation | null> {
    if (!folder || !isConversationId(id)) return null;
    const waiting = unsaved.get(id);
    if (waiting) return waiting;
    return openFile(id).read();
  }

  /** Tells one that cannot be read now from one that was deleted. */
  const hasFile = (id: string) => Boolean(folder) && isConversationId(id) && existsSync(pathOf(id));

  /** It has no file until it is saved. */
  function startConversation(currentView?: string): OverlayConversation {
    const now = clock.now();
    const timestamp = new Date(now).toISOString();
    return {
      id: `gc_${now}_${randomBytes(4).toString('hex')}`,
      title: null,
      createdAt: timestamp,
      updatedAt: timestamp,
      messages: [],
      viewsVisited: currentView ? [currentView] : [],
    };
  }

  /** Rejects when it could not be written. Where the disk is to blame, it is tried again until there is room. */
  async function saveNewConversation(conversation: OverlayConversation): Promise<void> {
    if (folder) await changes.run(conversation.id, () => write(conversation.id, () => conversation));
  }

  /**
   * The same for one that has a file: `change` sees it as it is at that moment. Null when it was deleted, since it must not
   * come back, and when `change` answers so.
   */
  async function changeConversation(id: string, change: Change): Promise<OverlayConversation | null> {
    if (!folder || !isConversationId(id)) return null;
    return changes.run(id, () => write(id, (stored) => stored && change(stored)));
  }

  /** Takes these out of a conversation, by `nameExchange`. Answers what is left; one of which nothing is left goes. */
  async function forgetExchanges(id: string, names: readonly string[]): Promise<OverlayConversation | null> {
    forgotten.set(id, [...listForgotten(id), ...names]);
    return changes.run(id, async () => {
      const left = await write(
        id,
        (stored) => stored && withMessages(stored, withoutForgotten(stored.messages, names)),
      );
      if (left?.messages.length !== 0) return left;
      await remove(id);
      return null;
    });
  }

  /** The exchanges that were taken out of a conversation. */
  const listForgotten = (id: string): string[] => forgotten.get(id) ?? [];

  async function write(
    id: string,
    change: Change<OverlayConversation | null>,
  ): Promise<OverlayConversation | null> {
    let changed: OverlayConversation | null = null;
    try {
      const written = await openFile(id).update((stored) => {
        changed = change(unsaved.get(id) ?? stored);
        return changed;
      });
      if (!written) return null;
      unsaved.delete(id);
      reloadAnswers?.(addressOf(id));
      return written;
    } catch (error) {
      if (changed && error instanceof Error && explainDiskFailure(error)) {
        if (!unsaved.has(id)) saveLater(id);
        unsaved.set(id, changed);
      }
      throw error;
    }
  }

  function saveLater(id: string): void {
    clock.after(DISK_RETRY_MS, () =>
      changes.run(id, async () => {
        const waiting = unsaved.get(id);
        if (!waiting) return;
        await write(id, () => waiting).catch(() => debugLog('[lumora-global] save failed'));
        if (unsaved.has(id)) saveLater(id);
      }),
    );
  }

  /** Answers false when there is none. */
  async function deleteConversation(id: string): Promise<boolean> {
    return isConversationId(id) && changes.run(id, () => remove(id));
  }

  async function remove(id: string): Promise<boolean> {
    const wasUnsaved = unsaved.delete(id);
    const wasThere = (await openFile(id).remove()) || wasUnsaved;
    // Another window may show it still.
    reloadAnswers?.(addressOf(id));
    return wasThere;
  }

  return {
    getGlobalChatsDir,
    listConversations,
    readConversation,
    hasFile,
    startConversation,
    saveNewConversation,
    changeConversation,
    forgetExchanges,
    listForgotten,
    deleteConversation,
  };
}

const addressOf = (id: string) => `/api/lumora-global/conversations/${id}`;

/** It becomes the name of a file, and may come from anywhere. */
function isConversationId(id: unknown): id is string {
  return typeof id === 'string' && CONVERSATION_ID.test(id);
}

function timeOf({ updatedAt, createdAt }: OverlayConversationSummary): string {
  return updatedAt || createdAt;
}
