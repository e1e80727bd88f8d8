import { dirname, join } from 'node:path';
import { exists, removeFile } from '#base/files/json-file.js';
import { makeFolder } from '#base/files/make-folder.js';
import { moveFile } from '#base/files/move-file.js';
import type { StoreCore } from '../store-core.js';
import { DELETED_TAG, type StoredEntry } from './memory-entry.js';
import { conversationOf } from './search-indexes.js';

/** A chat with the assistant has a file of its own beside its memories, from which she and her panel read. */
const CHATS_FOLDER = join('Lumora', 'global-chats');
/** Backups leave such folders out. */
const RECOVERY_FOLDER = '.recovery';
const CHAT_TYPE = 'lumora_global_conversation';
const CHAT_ID = /^gc_\w+$/;

/** The chats with the assistant that these memories are of. */
export function listChats(entries: Iterable<StoredEntry>): Set<string> {
  const chats = new Set<string>();
  for (const entry of entries) {
    const id = entry.type === CHAT_TYPE ? conversationOf(entry) : undefined;
    if (id && CHAT_ID.test(id)) chats.add(id);
  }
  return chats;
}

/**
 * Has the files of chats follow what the user does with all that was said there: they lie aside for as long as that can come
 * back from the archive, and go with it.
 */
export async function settleChatFiles(core: StoreCore, chats: ReadonlySet<string>): Promise<void> {
  if (chats.size === 0) return;
  const folder = join(core.basePath, CHATS_FOLDER);
  /** Whether all that is left of a chat is deleted. */
  const remaining = new Map<string, boolean>();
  for (const entry of (await core.current()).find({ type: CHAT_TYPE })) {
    const id = conversationOf(entry) ?? '';
    if (chats.has(id)) remaining.set(id, isDeleted(entry) && remaining.get(id) !== false);
  }
  for (const id of chats) {
    const shown = join(folder, `${id}.json`);
    const aside = join(folder, RECOVERY_FOLDER, `${id}.json`);
    if (!remaining.has(id)) await removeFile(aside);
    else if (remaining.get(id)) await moveIfPresent(shown, aside);
    else await moveIfPresent(aside, shown);
  }
}

const isDeleted = ({ tags }: StoredEntry) => tags?.includes(DELETED_TAG) ?? false;

async function moveIfPresent(from: string, to: string): Promise<void> {
  if (!(await exists(from)) || (await exists(to))) return;
  await makeFolder(dirname(to));
  await moveFile(from, to);
}
