/*
 * Turns the chat entries of a changeset into memories, appended as JSON lines to the phone's file
 * for their title. Each entry is first checked, hashed and sorted into a group by title; then each
 * group is written in one go, and its ids are remembered only afterwards. Entries that arrived
 * before are recognised and skipped, so a phone may send the same changeset again after a failure.
 * The groups and the seen ids last for one call.
 */
import { appendJsonLines } from '#base/files/json-lines.js';
import { readTurn } from '#shared/memory/turn-text.js';
import { cutText } from '#shared/texts/cut-text.js';
import { hashText } from '#shared/texts/hash-text.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { idOnDesktop } from '../applied-records.js';
import { findPhoneChats } from '../phone-chats-folder.js';
import {
  type Applier,
  applyEach,
  mayPass,
  type PhoneRecords,
  RecordConflict,
  readId,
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

/** What was said, with the phone's own id and the hash of its text. */
type Turn = { entry: JsonRecord; id: string; textHash: string };

/** Chats of the phone become memories like any other. */
export function createConversationApplier({ memoryPath, memoryManager }: Options): Applier {
  return async function applyConversations(changes) {
    const { deviceId } = changes.device;
    /** By their titles, and then by the ids of their memories. */
    const groups = new Map<string, Map<string, Turn>>();
    // Nothing is written until all entries are sorted, so neither the store nor the records know
    // the ids of this changeset yet. Without this set, an id that comes twice would be taken in
    // twice.
    const seen = new Set<string>();
    const { failures: unread } = await applyEach(changes, { domain: DOMAIN, apply: sortIn });

    let written = 0;
    let failures = unread;
    // A group counts as a whole: two entries refused above and a failed group of five make seven
    // failures.
    for (const [title, entries] of groups) {
      const isWritten = await writeGroup(title, entries, changes);
      if (isWritten) written += entries.size;
      else failures += entries.size;
    }
    return { written, failures };

    async function sortIn(entry: JsonRecord): Promise<boolean> {
      const id = requireShortId(entry.id);
      const content = readContent(entry);
      const textHash = await hashText(content);
      if (!id || seen.has(id)) return false;
      const isStored = () => isFrom(deviceId, id, content);
      if (await changes.applied.findArrived(DOMAIN, id, { deviceId, textHash }, isStored)) return false;
      seen.add(id);
      const memoryId = await findFreeId(id, content);
      if (!memoryId) {
        // A crash came before the id was remembered.
        await changes.applied.remember([{ domain: DOMAIN, id, deviceId, textHash }]);
        return false;
      }
      const title = readId(entry.conversationTitle);
      const turns = groups.get(title) ?? new Map<string, Turn>();
      groups.set(title, turns.set(memoryId, { entry, id, textHash }));
      return true;
    }

    /**
     * The store shows only the first record of an id, so what another phone calls the same gets an id of its own. Null where
     * this text is stored already.
     */
    async function findFreeId(id: string, content: string): Promise<string | null> {
      const isTaken = changes.applied.has(DOMAIN, id);
      // The phone's own id is tried first, unless the records know it already, and then one made
      // from the id and the device. A candidate that holds another phone text leads on to the
      // next; if both are held, the entry is refused.
      for (const memoryId of [...(isTaken ? [] : [id]), idOnDesktop(id, deviceId)]) {
        const stored = await memoryManager.getMemory(memoryId);
        if (!stored) return memoryId;
        // A memory of the desktop's own.
        if (!stored.tags?.includes(PHONE_TAG)) break;
        if (stored.content === content) return null;
      }
      throw new RecordConflict('id-in-use');
    }
  };

  /** Also true where the user has deleted it. */
  async function isFrom(deviceId: string, id: string, content: string): Promise<boolean> {
    // The text may differ from what the phone sends now, as long as the tag names this same phone.
    const stored = await memoryManager.getMemory(id);
    return !stored || stored.content === content || Boolean(stored.tags?.includes(phoneTag(deviceId)));
  }

  async function writeGroup(
    title: string,
    turns: Map<string, Turn>,
    { device: { deviceId }, applied }: PhoneRecords,
  ): Promise<boolean> {
    try {
      const path = await findPhoneChats(memoryPath, title, deviceId);
      const lines = await Promise.all(
        Array.from(turns, ([memoryId, turn]) => toMarkedMemory(memoryId, turn, deviceId)),
      );
      // The lines go before the ids. After a crash in between, `findFreeId` meets the same text in
      // the store and the id is remembered then. In the other order a turn could be noted as
      // arrived without ever being written.
      await appendJsonLines(path, lines, { isFlushed: true });
      memoryManager.invalidateTypeCounts(path);
      await applied.remember(
        Array.from(turns.values(), ({ id, textHash }) => ({ domain: DOMAIN, id, deviceId, textHash })),
      );
      return true;
    } catch (error) {
      // An error that may pass fails only this group, and the next ones are still tried. Any other
      // ends the whole run.
      if (mayPass(error)) return false;
      throw error;
    }
  }

  /** The phone's assistant knows the private keystones too. */
  async function toMarkedMemory(memoryId: string, turn: Turn, deviceId: string) {
    const memory = toMemory(memoryId, turn, deviceId);
    // Text that cannot be split into question and answer is searched whole, as an answer with an
    // empty question.
    const { user: question, assistant: answer } = readTurn(memory.content) ?? { assistant: memory.content };
    const madeFrom = await memoryManager.findRepeatedKeystones({ question: question ?? '', answer });
    return madeFrom.length > 0 ? { ...memory, data: { madeFrom } } : memory;
  }
}

/**
 * Written into the tags and looked for by `isFrom`: in another form, memories stored earlier would
 * no longer be known as this phone's.
 */
const phoneTag = (deviceId: string) => `actor:mobile-${deviceId}`;

/**
 * Cuts before anything else uses the text, so the hash, the comparison with the store and the
 * memory itself agree on long texts.
 */
function readContent({ content }: JsonRecord): string {
  return cutText(readText(content), MAX_CONTENT_LENGTH);
}

/**
 * `phoneId` is kept only where the memory had to take another id than the phone gave it.
 */
function toMemory(memoryId: string, { entry, id }: Turn, deviceId: string) {
  const [provider, model, projectId] = [readId(entry.provider), readId(entry.model), readId(entry.projectId)];
  const [conversationId, conversationTitle] = [readId(entry.conversationId), readId(entry.conversationTitle)];
  return {
    id: memoryId,
    timestamp: readTime(entry.timestamp),
    type: 'conversation',
    content: readContent(entry),
    tags: [
      PHONE_TAG,
      phoneTag(deviceId),
      ...(provider ? [`provider:${provider}`] : []),
      ...(model ? [`model:${model}`] : []),
      ...(projectId ? [`project:${projectId}`] : []),
      'conversation',
      ...(conversationTitle ? [`title:${conversationTitle}`] : []),
    ],
    projectId: projectId || 'global',
    conversationId: conversationId || undefined,
    conversationTitle: conversationTitle || undefined,
    metadata: { syncedFrom: deviceId, ...(id !== memoryId && { phoneId: id }) },
  };
}

/** Memories are sorted by their times as texts. */
function readTime(time: unknown): string {
  // Numbers count as milliseconds, and a time that cannot be read becomes the present.
  // `toISOString` brings all to UTC in one form, 10:00+02:00 becoming 08:00Z, so that sorting as
  // text follows the time.
  const date = new Date(typeof time === 'number' ? time : readId(time));
  return (Number.isNaN(date.getTime()) ? new Date() : date).toISOString();
}
