import { readdir } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { exists, removeFile } from '#base/files/json-file.js';
import { makeFolder } from '#base/files/make-folder.js';
import { moveFile } from '#base/files/move-file.js';
import { createWorkQueue } from '#base/files/work-queue.js';
import { createExchangeIndex } from '../exchanges/exchange-index.js';
import type { StoreCore } from '../store-core.js';
import { isDeleted, type StoredEntry } from './memory-entry.js';
import { conversationOf } from './search-indexes.js';

/** A chat with the assistant has a file of its own beside its memories, from which she and her panel read. */
const CHATS_FOLDER = join('Lumora', 'global-chats');
const RECOVERY_FOLDER = '.recovery';
/** Where their memories lie. Each file is called as its chat began. */
export const CHAT_SHARDS_FOLDER = join('Lumora-global', 'imported');
const CHAT_TYPE = 'lumora_global_conversation';
const CHAT_ID = /^gc_\w+$/;

/** Who changes the memories of a chat last also settles last. */
const changes = createWorkQueue();

/** No import would fill such a file again: without a line, it does nothing but tell what was deleted. */
export const isChatShard = (path: string) => dirname(path).endsWith(CHAT_SHARDS_FOLDER);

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
 * Has the files of chats follow what the user has done with all that was said there: they lie aside for as long as that can
 * come back from the archive, and go with it.
 */
export async function settleChatFiles(core: StoreCore, chats: ReadonlySet<string>): Promise<void> {
  if (chats.size > 0) await changes.run(core.basePath, () => settle(core, chats));
}

async function settle(core: StoreCore, chats: ReadonlySet<string>): Promise<void> {
  const folder = join(core.basePath, CHATS_FOLDER);
  const conversations = (await core.grouped()).indexBy(createExchangeIndex);
  for (const id of chats) {
    const shown = join(folder, `${id}.json`);
    const aside = join(folder, RECOVERY_FOLDER, `${id}.json`);
    const said = conversations.get(id).filter(({ type }) => type === CHAT_TYPE);
    if (said.length === 0) await removeFile(aside);
    else if (said.every(isDeleted)) await moveIfPresent(shown, aside);
    else await moveIfPresent(aside, shown);
  }
}

/** The same for all chats, after an end of the application that came between their memories and their files. */
export async function settleAllChatFiles(core: StoreCore): Promise<void> {
  const folder = join(core.basePath, CHATS_FOLDER);
  const folders = [folder, join(folder, RECOVERY_FOLDER)];
  const names = await Promise.all(folders.map((each) => readdir(each).catch(() => [])));
  const ids = names.flat().map((name) => basename(name, '.json'));
  const conversations = (await core.grouped()).indexBy(createExchangeIndex);
  // What was said there may lie in a file that cannot be read just now.
  const isKnown = (id: string) => !core.hasUnreadable() || conversations.get(id).length > 0;
  await settleChatFiles(core, new Set(ids.filter((id) => CHAT_ID.test(id) && isKnown(id))));
}

async function moveIfPresent(from: string, to: string): Promise<void> {
  if (!(await exists(from)) || (await exists(to))) return;
  await makeFolder(dirname(to));
  await moveFile(from, to);
}
