import { tagValue } from '#shared/memory/tag-value.js';
import { moveToApproved, upsertPending } from './change-keystones.js';
import type { KeystoneLists } from './keystone.js';
import { type AggregateItem, openKeystoneAggregate } from './keystone-aggregate.js';
import { readIndex, updateIndex } from './keystone-index.js';
import { hashText } from './keystone-text.js';

/** Takes over the keystones of older versions, once, into an index that has none. */
export async function importAggregate(baseDir: string): Promise<void> {
  if (!isUnused(await readIndex(baseDir))) return;
  const { pending, approved } = await openKeystoneAggregate(baseDir).read();
  if (pending.length + approved.length === 0) return;
  await updateIndex(baseDir, (index) => {
    if (!isUnused(index)) return;
    // The newest stand first in both files, and each goes to the front.
    for (const item of pending.toReversed()) propose(index, item);
    for (const item of approved.toReversed()) {
      propose(index, item);
      moveToApproved(index, { hash: hashText(item.content) });
    }
    index.isAggregateImported = true;
  });
}

function isUnused({ pending = [], approved = [], isAggregateImported }: KeystoneLists): boolean {
  return pending.length + approved.length === 0 && !isAggregateImported;
}

function propose(index: KeystoneLists, { content, tags }: AggregateItem): void {
  if (content.trim()) upsertPending(index, { content, category: tagValue(tags, 'category:')?.split(':')[0] });
}
