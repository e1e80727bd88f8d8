import { dirname, join } from 'node:path';
import { readIfPresent } from '#base/files/json-file.js';
import { rm } from '#base/files/rename-and-remove.js';
import { filterInSlices } from '#base/processes/work-slices.js';
import { listOf, recordOf } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { listNotedIn, notedInMark } from '#store/privacy/marked-record.js';
import { filterNotes, openSelfNotes } from './identity-notes.js';
import { openKeystoneFile } from './keystone-store.js';

/**
 * Takes out all that Lumora has noted about herself in these conversations, and what was made of it later: every model would
 * else go on being told what the user has deleted.
 */
export async function forgetNotedIn(
  conversations: ReadonlySet<string>,
  memoryManager: Pick<MemoryManager, 'baseMemoryPath' | 'forgetEntries' | 'getMemories'>,
): Promise<void> {
  const profileRoot = dirname(memoryManager.baseMemoryPath);
  const marks = new Set(Array.from(conversations, notedInMark));
  const isGone = (record: unknown) => listNotedIn(recordOf(record)).some((mark) => marks.has(mark));
  const isKept = (record: unknown) => !isGone(record);

  const selfNotes = openSelfNotes(profileRoot);
  if (Object.values(await selfNotes.read()).some((notes) => listOf(notes).some(isGone))) {
    await selfNotes.update((genera) => filterNotes(genera, isKept));
  }
  const keystoneFile = openKeystoneFile(profileRoot);
  if (Object.values(await keystoneFile.read()).some((list) => list.some(isGone))) {
    await keystoneFile.update(({ approved, pending, denied }) => ({
      approved: approved.filter(isKept),
      pending: pending.filter(isKept),
      denied: denied.filter(isKept),
    }));
  }
  const briefPath = join(profileRoot, 'lumora-identity-brief.json');
  const brief = await readIfPresent(briefPath);
  // The next night writes another one.
  if (brief && isGone(JSON.parse(brief))) await rm(briefPath);

  const copies = await filterInSlices(
    await memoryManager.getMemories({ withDeleted: true }),
    ({ type, tags }) => type === 'self_note' && Boolean(tags?.some((tag) => marks.has(tag))),
    { pauseMs: 0 },
  );
  if (copies.length > 0) await memoryManager.forgetEntries(copies.map(({ id }) => id));
}
