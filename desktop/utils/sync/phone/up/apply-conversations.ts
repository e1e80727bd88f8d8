import { appendJsonLines } from '#base/files/json-lines.js';
import { cutText } from '#shared/texts/cut-text.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { readTurn } from '#store/exchanges/turn-text.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { findPhoneChats } from '../phone-chats-folder.js';
import {
  type Applier,
  applyEach,
  mayPass,
  type PhoneRecords,
  RecordConflict,
  readText,
  requireShortId,
} from './apply-each.js';

const DOMAIN = 'conversations';
const PHONE_TAG = 'source:kestrelbay-mobile';
const MAX_CONTENT_LENGTH = 20_000;

type Options = {
  memoryPath: string;
  memoryManager: Pick<MemoryManager, 'findRepeatedKeystones' | 'getMemory' | 'invalidateTypeCounts'>;
};

/** Chats of the phone become memories like any other. */
export function createConversationApplier({ memoryPath, memoryManager }: Options): Applier {
  return async function applyConversations(changes) {
    const groups = new Map<string, Map<string, JsonRecord>>();
    const seen = new Set<string>();
    const { failures: unread } = await applyEach(changes, { domain: DOMAIN, apply: sortIn });

    let written = 0;
    let failures = unread;
    for (const [title, entries] of groups) {
      const isWritten = await writeGroup(title, entries, changes);
      if (isWritten) written += entries.size;
      else failures += entries.size;
    }
    return { written, failures };

    async function sortIn(entry: JsonRecord): Promise<boolean> {
      const id = requireShortId(entry.id);
      if (!id || seen.has(id) || changes.applied.has(DOMAIN, id)) return false;
      seen.add(id);
      const stored = await memoryManager.getMemory(id);
      // The store shows only the first record of an id, so this one could hide a memory of the desktop's own.
      if (stored && !stored.tags?.includes(PHONE_TAG)) throw new RecordConflict('id-in-use');
      if (stored) {
        // A crash came before the id was remembered.
        await changes.applied.remember([{ domain: DOMAIN, id }]);
        return false;
      }
      const title = readText(entry.conversationTitle);
      groups.set(title, (groups.get(title) ?? new Map<string, JsonRecord>()).set(id, entry));
      return true;
    }
  };

  async function writeGroup(
    title: string,
    entries: Map<string, JsonRecord>,
    { device, applied }: PhoneRecords,
  ): Promise<boolean> {
    try {
      const path = await findPhoneChats(memoryPath, title, device.deviceId);
      const lines = await Promise.all(
        Array.from(entries, ([id, entry]) => toMarkedMemory(id, entry, device.deviceId)),
      );
      await appendJsonLines(path, lines, { isFlushed: true });
      memoryManager.invalidateTypeCounts(path);
      await applied.remember(lines.map(({ id }) => ({ domain: DOMAIN, id })));
      return true;
    } catch (error) {
      if (mayPass(error)) return false;
      throw error;
    }
  }

  /** The phone's assistant knows the private keystones too. */
  async function toMarkedMemory(id: string, entry: JsonRecord, deviceId: string) {
    const memory = toMemory(id, entry, deviceId);
    const { user: question, assistant: answer } = readTurn(memory.content) ?? { assistant: memory.content };
    const madeFrom = await memoryManager.findRepeatedKeystones({ question: question ?? '', answer });
    return madeFrom.length > 0 ? { ...memory, data: { madeFrom } } : memory;
  }
}

function toMemory(id: string, entry: JsonRecord, deviceId: string) {
  const { provider, model, projectId, conversationId, conversationTitle } = entry;
  return {
    id,
    timestamp: readTime(entry.timestamp),
    type: 'conversation',
    content: cutText(readText(entry.content), MAX_CONTENT_LENGTH),
    tags: [
      PHONE_TAG,
      `actor:mobile-${deviceId}`,
      ...(provider ? [`provider:${provider}`] : []),
      ...(model ? [`model:${model}`] : []),
      ...(readText(projectId) ? [`project:${readText(projectId)}`] : []),
      'conversation',
      ...(conversationTitle ? [`title:${conversationTitle}`] : []),
    ],
    projectId: readText(projectId) || 'global',
    conversationId: conversationId || undefined,
    conversationTitle: conversationTitle || undefined,
    metadata: { syncedFrom: deviceId },
  };
}

/** Memories are sorted by their times as texts. */
function readTime(time: unknown): string {
  const date = new Date(typeof time === 'number' ? time : readText(time));
  return (Number.isNaN(date.getTime()) ? new Date() : date).toISOString();
}
