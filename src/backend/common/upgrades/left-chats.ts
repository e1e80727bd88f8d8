import { filterInSlices } from '#base/processes/work-slices.js';
import { listChatFiles, listChats } from '../records/deleted-chats.js';
import type { MemoryEditor } from '../records/memory-editor.js';
import { ARCHIVED_TAG, DELETED_TAG, isDeleted } from '../records/memory-entry.js';
import type { StoreCore } from '../store-core.js';

export type LeftChatsOptions = { core: StoreCore; addTagsBatch: MemoryEditor['addTagsBatch'] };

/**
 * Where the user deleted a chat with the assistant, earlier versions removed its file alone, and models went on hearing of it.
 * What was said there goes to the archive: should its file be missing for another reason, it can come back.
 */
export async function archiveLeftChats({ core, addTagsBatch }: LeftChatsOptions): Promise<void> {
  const kept = new Set(await listChatFiles(core));
  // A folder without any chat may not have come along from another computer.
  if (kept.size === 0) return;
  const left = await filterInSlices((await core.read()).memories(), (entry) => {
    const [chat] = listChats([entry]);
    return chat !== undefined && !kept.has(chat) && !isDeleted(entry);
  });
  await addTagsBatch(left.flatMap(({ id }) => [ARCHIVED_TAG, DELETED_TAG].map((tag) => ({ id, tag }))));
}
