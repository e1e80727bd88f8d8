import { stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { listNames } from '#base/files/list-names.js';
import { listImportedPictures } from '#shared/imports/imported-picture.js';
import { isLeftVersion } from '#shared/imports/left-version.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { addToGroup } from '#shared/values/group-by.js';
import {
  createDeletedImports,
  type MessageMark,
  markMessage,
  markMessageOf,
  secondOf,
} from '#store/imports/deleted-imports.js';
import { readChatNumber } from '#store/imports/numbered-chats.js';
import { isDeleted, type StoredEntry } from '#store/records/memory-entry.js';
import { readShard } from '#store/shards/shard-reader.js';
import { withoutFileNames } from './attached-files.js';
import type { ImportedMessageMemory } from './importer-contract.js';

export type ConversationFiles = {
  /** Every file in the folder. */
  paths: Set<string>;
  /** The file of each conversation, by its id. */
  byConversation: Map<string, string>;
};

export type Message = Pick<
  ImportedMessageMemory,
  'content' | 'earlierContent' | 'timestamp' | 'tags' | 'data'
>;

/** What an earlier import has brought. */
export type KnownMessage = {
  second: number | null;
  /** Missing where nothing is left of it, since the user has deleted it for good. */
  stored?: { id: string; file: string };
  isDeleted: boolean;
  isLeft: boolean;
  hasPictures: boolean;
  /** An earlier version has stored less of it. */
  isShortened?: true;
};

/** All that a message says which only shows pictures. */
const PICTURES_ALONE = /^(?:\[Image[^\]\n]*\]\s*)+$/;

/**
 * What the folder that `path` lies in holds when an import begins, and what the user has deleted of it. Tells `noteStored`
 * of every record in it, and of its file.
 */
export async function readKnownMessages(
  path: string,
  { baseMemoryPath }: { baseMemoryPath: string },
  noteStored: (record: StoredEntry, file: string) => void,
) {
  const folder = dirname(path);
  /** By a digest of the text and its conversation: the texts themselves would fill the memory. */
  const messages = new Map<string, KnownMessage[]>();
  /** When something was said last in each conversation, in seconds. */
  const ends = new Map<string, number>();
  /** Who spoke when in each conversation, as far as it was imported. */
  const turns = new Map<string, { second: number; speaker?: string }[]>();
  /** The pictures that each conversation shows. */
  const pictures = new Map<string, Set<string>>();
  const files: ConversationFiles = { paths: new Set(), byConversation: new Map() };
  const deleted = await createDeletedImports(baseMemoryPath).read();
  let earlyNumber = 0;
  const goneIds = new Set(deleted.map(({ id }) => id));

  for (const name of (await listNames(folder)).sort()) {
    if (!name.endsWith('.jsonl')) continue;
    const file = join(folder, name);
    files.paths.add(file);
    // What cannot be read must not keep the user from importing.
    await readMessages(file).catch(() => {});
  }

  const lastEnd = [...ends.values()].reduce((latest, end) => Math.max(latest, end), 0);
  /** When that was said of which nothing is left. */
  const goneSeconds = new Set<number | null>();
  for (const { id, digest, second } of deleted) {
    if (goneIds.has(id)) {
      goneSeconds.add(second);
      addToGroup(messages, digest, { second, isDeleted: true, isLeft: false, hasPictures: false });
    }
  }

  async function readMessages(file: string): Promise<void> {
    const { records = [] } = (await readShard(file, undefined)) ?? {};
    // What a power cut has left of a new file: its name is as good as free.
    if (records.length === 0 && (await stat(file)).size === 0) files.paths.delete(file);
    for (const record of records) {
      noteStored(record, file);
      const conversationId = tagValue(record.tags, 'conversation:') ?? '';
      if (!files.byConversation.has(conversationId)) files.byConversation.set(conversationId, file);
      const { digest, second } = markMessage(record);
      if (second !== null && second > (ends.get(conversationId) ?? 0)) ends.set(conversationId, second);
      if (second !== null && !isLeftVersion(record)) {
        addToGroup(turns, conversationId, { second, speaker: tagValue(record.tags, 'speaker:') });
      }
      if (!isDeleted(record) && !isLeftVersion(record)) {
        for (const { name } of listImportedPictures(record.data)) {
          const shown = pictures.get(conversationId) ?? new Set();
          pictures.set(conversationId, shown.add(name));
        }
      }
      addToGroup(messages, digest, {
        second,
        stored: { id: record.id, file },
        isDeleted: isDeleted(record),
        isLeft: isLeftVersion(record),
        hasPictures: record.data?.imageRefs !== undefined,
      });
      // What lies in the archive, or has come back from there, answers for itself already.
      goneIds.delete(record.id);
    }
  }

  /**
   * What is known of a message. Each stored one answers for a single message, so that two equal ones are both kept, also when
   * an import was stopped between them.
   */
  function take(message: Message): KnownMessage | undefined {
    const words = withoutFileNames(message.content);
    const found =
      find(message) ?? (words === message.content ? undefined : find({ ...message, content: words }));
    return found ?? findShortened(message) ?? findDrawn(message);
  }

  function findShortened({ earlierContent, ...message }: Message): KnownMessage | undefined {
    const known = earlierContent ? find({ ...message, content: earlierContent }) : undefined;
    return known && { ...known, isShortened: true };
  }

  /** Today's exports tell a drawn picture with the answer, and older ones in a message of its own. */
  function findDrawn({ content, tags, data }: Message): KnownMessage | undefined {
    const isDrawn = tags.includes('speaker:tool') && PICTURES_ALONE.test(content);
    const shown = listImportedPictures(data);
    const conversationId = tagValue(tags, 'conversation:') ?? '';
    if (!isDrawn || shown.length === 0 || !shown.every(({ name }) => hasPicture(conversationId, name))) {
      return undefined;
    }
    return { second: null, isDeleted: false, isLeft: false, hasPictures: true };
  }

  function hasPicture(conversationId: string, name: string): boolean {
    return pictures.get(conversationId)?.has(name) ?? false;
  }

  function find(message: Message): KnownMessage | undefined {
    const mark = markMessage(message);
    return takeMarked(message, mark) ?? findEarlyMark(message, mark);
  }

  function takeMarked(message: Message, { digest, second }: MessageMark): KnownMessage | undefined {
    const known = messages.get(digest) ?? [];
    // Without a time in the export, the stored one has that of its import.
    const place =
      message.timestamp === undefined ? known.length - 1 : known.findIndex((each) => each.second === second);
    return place < 0 ? undefined : known.splice(place, 1)[0];
  }

  /** Marks of earlier versions hold the number that a chat without an id had. Chats come in the order of their numbers. */
  function findEarlyMark(message: Message, { second }: MessageMark): KnownMessage | undefined {
    const chat = readChatNumber(tagValue(message.tags, 'conversation:') ?? '');
    if (!chat || !goneSeconds.has(second)) return undefined;
    // Of each number that was ever given, a message or the mark of one is there.
    const numbers = files.byConversation.size + deleted.length;
    for (let step = 0; step < numbers; step += 1) {
      const number = (earlyNumber + step) % numbers;
      const found = takeMarked(message, markMessageOf(`${chat.name}${number}`, message));
      if (!found) continue;
      earlyNumber = number;
      return found;
    }
    return undefined;
  }

  /** Whether an export of before the last import tells these messages of a conversation, in which more was said since. */
  function isOutdated(conversationId: string, told: readonly Message[]): boolean {
    const end = ends.get(conversationId);
    return end !== undefined && !told.some(({ timestamp }) => secondOf(timestamp) >= end);
  }

  function findNextSpeaker(conversationId: string, second: number): string | undefined {
    const later = (turns.get(conversationId) ?? []).filter((turn) => turn.second > second);
    return later.sort((a, b) => a.second - b.second)[0]?.speaker;
  }

  /** Whether an export that tells these messages was made after the last one that was imported, or is the same. */
  function isCurrent(told: readonly Message[]): boolean {
    return told.some(({ timestamp }) => secondOf(timestamp) >= lastEnd);
  }

  return { files, take, hasPicture, isOutdated, isCurrent, findNextSpeaker };
}
