import { readdir } from 'node:fs/promises';
import { basename, dirname, join, resolve } from 'node:path';
import { exists, readIfPresent, removeFile } from '#base/files/json-file.js';
import { parseJson } from '#base/files/parse-json.js';
import { createWorkQueue, fileQueue } from '#base/files/work-queue.js';
import { writeJson } from '#base/files/write-atomic.js';
import { groupExchanges, withMessages } from '#shared/lumora/chat-exchanges.js';
import type { OverlayConversation, OverlayMessage } from '#shared/lumora/lumora-chat.js';
import { nameExchange } from '#shared/lumora/lumora-chat.js';
import { turnOf } from '#shared/memory/turn-tag.js';
import { listOf, recordOf } from '#shared/values/unknown-values.js';
import { createExchangeIndex } from '../exchanges/exchange-index.js';
import type { StoreCore } from '../store-core.js';
import { storeLog } from '../store-log.js';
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
 * Has the files of chats follow what the user has done with what was said there: each exchange lies aside for as long as it
 * can come back from the archive, and goes with its memories.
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
    if (!said.some(isDeleted) && !(await exists(aside))) continue;
    // The assistant may be writing there.
    await fileQueue
      .run(resolve(shown), () => settleChat({ shown, aside }, said, core.hasUnreadable()))
      // A damaged one waits to be mended, and for the next start.
      .catch((error) => storeLog.warn('Not settling a chat that cannot be read:', error));
  }
}

async function settleChat(
  paths: Record<'shown' | 'aside', string>,
  said: readonly StoredEntry[],
  hasUnreadable: boolean,
): Promise<void> {
  const [chat, former] = [await readChat(paths.shown), await readChat(paths.aside)];
  const isGone = createDeletionCheck(said);
  const shown = groupExchanges(chat?.messages ?? []);
  const known = new Set(chat?.messages.map(nameExchange));
  const aside = groupExchanges(former?.messages ?? []).filter(([first]) => !known.has(nameExchange(first!)));
  // What no memory tells of any more was deleted for good, unless its memories cannot be read just now.
  const mayComeBack = (exchange: OverlayMessage[]) => isGone(exchange) ?? hasUnreadable;
  if (!shown.some(isGone) && aside.every(mayComeBack)) return;
  const places = {
    shown: [...shown.filter((each) => !isGone(each)), ...aside.filter((each) => isGone(each) === false)],
    aside: [...shown.filter(isGone), ...aside.filter(mayComeBack)],
  };
  // For a moment, what moves is in both files rather than in none.
  const isBack = places.shown.length > shown.length;
  for (const place of isBack ? (['shown', 'aside'] as const) : (['aside', 'shown'] as const)) {
    const messages = places[place].flat().sort((a, b) => a.timestamp.localeCompare(b.timestamp));
    if (messages.length === 0) await removeFile(paths[place]);
    else await writeJson(paths[place], withMessages((chat ?? former)!, messages));
  }
}

/** Null where there is none. */
async function readChat(path: string): Promise<OverlayConversation | null> {
  const text = await readIfPresent(path);
  if (text === null) return null;
  const chat = recordOf(parseJson(text));
  // Only this application writes them.
  return { ...chat, messages: listOf(chat.messages) } as OverlayConversation;
}

/** Of a memory of a chat, what `nameExchange` tells of the message. */
export const nameRemembered = (entry: StoredEntry) =>
  nameExchange({ turnId: turnOf(entry), timestamp: entry.timestamp });

/** Tells whether the user has deleted an exchange; undefined where no memory tells of it. */
function createDeletionCheck(said: readonly StoredEntry[]) {
  const states = new Map<string, boolean>();
  for (const entry of said) {
    const name = nameRemembered(entry);
    states.set(name, isDeleted(entry) && states.get(name) !== false);
  }
  return (exchange: readonly OverlayMessage[]): boolean | undefined => {
    const known = exchange.flatMap((message) => states.get(nameExchange(message)) ?? []);
    return known.length > 0 ? known.every(Boolean) : undefined;
  };
}

/** The same for all chats, after an end of the application that came between their memories and their files. */
export async function settleAllChatFiles(core: StoreCore): Promise<void> {
  const folder = join(core.basePath, CHATS_FOLDER);
  const folders = [folder, join(folder, RECOVERY_FOLDER)];
  const names = await Promise.all(folders.map((each) => readdir(each).catch(() => [])));
  const ids = names.flat().map((name) => basename(name, '.json'));
  await settleChatFiles(core, new Set(ids.filter((id) => CHAT_ID.test(id))));
}
