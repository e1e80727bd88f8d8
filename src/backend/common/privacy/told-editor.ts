import type { MemoryEditor, TagChange } from '../records/memory-editor.js';
import { isOutside } from './audience.js';
import type { ToldCore } from './told-records.js';

/**
 * Lets programs outside change only the memories that they may hear of: the others are not there. And nobody changes any before
 * all are where they belong.
 */
export function createToldEditor(
  editor: MemoryEditor,
  core: ToldCore,
  arePlaced: Promise<unknown>,
): MemoryEditor {
  async function pick<Item>(items: Item[], idOf: (item: Item) => string): Promise<Item[]> {
    await arePlaced;
    if (!isOutside()) return items;
    const records = await core.current();
    return items.filter((item) => records.get(idOf(item)));
  }

  const pickIds = (ids: string[]) => pick(ids, (id) => id);
  const pickChanges = (changes: TagChange[]) => pick(changes, ({ id }) => id);
  const isThere = async (id: string) => (await pickIds([id])).length > 0;

  return {
    addTag: async (id, tag) => (await isThere(id)) && editor.addTag(id, tag),
    removeTag: async (id, tag) => (await isThere(id)) && editor.removeTag(id, tag),
    replaceMemory: async (id, change) => (await isThere(id)) && editor.replaceMemory(id, change),
    addTagsBatch: async (changes) => editor.addTagsBatch(await pickChanges(changes)),
    removeTagsBatch: async (changes) => editor.removeTagsBatch(await pickChanges(changes)),
    deleteEntriesBatch: async (ids) => editor.deleteEntriesBatch(await pickIds(ids)),
    forgetEntries: async (ids, options) => editor.forgetEntries(await pickIds(ids), options),
  };
}
