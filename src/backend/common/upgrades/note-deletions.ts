import { filterInSlices } from '#base/processes/work-slices.js';
import { createDeletedImports } from '../imports/deleted-imports.js';
import { listChats, settleChatFiles } from '../records/deleted-chats.js';
import { DELETED_TAG } from '../records/memory-entry.js';
import type { StoreCore } from '../store-core.js';

/**
 * What the user has deleted lies in the archive, where earlier versions had nothing else know of it: no backup has it, so that
 * in a profile made of one, the next import would bring it back, and the assistant went on reading her deleted chats.
 */
export async function noteDeletions(core: StoreCore): Promise<void> {
  const deletedImports = createDeletedImports(core.basePath);
  const noted = new Set((await deletedImports.read()).map(({ id }) => id));
  const deleted = await filterInSlices((await core.read()).memories(), ({ tags }) =>
    tags?.includes(DELETED_TAG),
  );
  await deletedImports.rememberDeleted(deleted.filter(({ id }) => !noted.has(id)));
  await settleChatFiles(core, listChats(deleted));
}
