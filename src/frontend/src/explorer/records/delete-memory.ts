import { sendJson } from '#lib/server/api.js';
import { confirm } from '#lib/window/confirm.js';
import { showToast } from '#lib/window/toast.js';
import type { ArchiveChange, MemoriesToDelete } from '#shared/memory/archived-memories.js';
import type { MemoryRecord } from '#shared/memory/memory-search.js';

/** Types that are found among the memories, but deleted on screens of their own. */
const ELSEWHERE =
  /^(?:keystone|notebook_page|ingested_document|document_|timeline_event|canvas_|attached_file|todo|idea|writing_piece|news_story)/;

export function isDeletable({ id, type }: MemoryRecord): boolean {
  return Boolean(id) && !ELSEWHERE.test(type);
}

/** Deletes a memory for good, once the user has agreed. Gives whether it is gone. */
export async function deleteMemory({ id }: MemoryRecord): Promise<boolean> {
  let deleted = 0;
  const isConfirmed = await confirm({
    title: 'Delete this memory?',
    message:
      'Every copy of it in your memory goes. A chat that still holds it keeps it until you delete that, too. This cannot be undone.',
    confirmLabel: 'Delete',
    isDestructive: true,
    async work() {
      const body: MemoriesToDelete = { ids: [id!], isForgetting: true };
      const answer = await sendJson<ArchiveChange>('POST', '/api/archived-memories/delete', body);
      deleted = answer.deleted ?? 0;
    },
  });
  if (isConfirmed) showToast(deleted > 0 ? 'The memory is deleted.' : 'The memory was gone already.');
  return isConfirmed;
}
