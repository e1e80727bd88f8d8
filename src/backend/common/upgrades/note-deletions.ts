import { filterInSlices } from '#base/processes/work-slices.js';
import { listOf, textOf } from '#shared/values/unknown-values.js';
import { createDeletedImports } from '../imports/deleted-imports.js';
import { keepLearnedMarks } from '../privacy/keep-learned-marks.js';
import { ARCHIVED_TAG, DELETED_TAG, isDeleted } from '../records/memory-entry.js';
import type { StoreCore } from '../store-core.js';

/**
 * What the user has deleted lies in the archive, where earlier versions had nothing else know of it. The next import would
 * bring it back, and so would the messages of a turn that was deleted as a whole: they say the same, and had no mark of it.
 */
export async function noteDeletions(core: StoreCore): Promise<void> {
  const records = await core.read();
  const deleted = await filterInSlices(records.memories(), isDeleted);
  await createDeletedImports(core.basePath).rememberDeleted(deleted);
  await keepLearnedMarks(core, records, deleted);
  const unmarked = deleted.filter(({ tags }) => !tags?.includes(DELETED_TAG)).map(({ id }) => id);
  const ids = new Set(unmarked);
  for (const path of records.shardsWithIds(ids)) {
    await core.rewrite(path, (line) => {
      if (!ids.has(textOf(line.id))) return line;
      return { ...line, tags: [...new Set([...listOf(line.tags), ARCHIVED_TAG, DELETED_TAG])] };
    });
  }
}
