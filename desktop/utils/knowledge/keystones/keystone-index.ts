import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { listWithDefaults } from '#base/files/with-defaults.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { readAudienceFilter } from '#store/privacy/audience.js';
import type { Keystone, KeystoneLists } from './keystone.js';
import { followWords, type OldWords, tellOldWords } from './old-words.js';

export {
  moveToApproved,
  removeFromApproved,
  removeFromPending,
  upsertPending,
} from './change-keystones.js';
export { hydrateDefaults } from './keystone.js';
export { hashText, normalizeText } from './keystone-text.js';
export { migrateToGlobalOnly } from './migrate-to-global.js';
export { approveProposal, confirmKeystone, denyProposal } from './review-keystones.js';
export { getScopedLists } from './select-keystones.js';
export { supersedeKeystone } from './supersede-keystone.js';

/** This module as the route context hands it on. */
export type KeystoneIndexUtils = typeof import('./keystone-index.js');

/**
 * A missing index reads as an empty one. Programs outside are told of approved keystones only, as far as these
 * are shared: proposals may hold anything.
 */
export async function readIndex(baseDir: string): Promise<KeystoneLists> {
  const index = await openIndexFile(baseDir).read();
  const isTold = await readAudienceFilter(baseDir);
  return isTold ? { version: index.version, approved: index.approved?.filter(isTold) } : index;
}

/**
 * The way to change the index: reads it, lets `change` work on all of it and writes it, with no other change in between.
 * Answers what `change` answers; when that throws, nothing is written. `change` must not call this itself, which would
 * wait for its own end.
 *
 * `const added = await updateIndex(baseDir, (index) => upsertPending(index, proposal));`
 */
export async function updateIndex<Result>(
  baseDir: string,
  change: (index: KeystoneLists) => Result | Promise<Result>,
): Promise<Result> {
  let old: OldWords[] = [];
  const result = await openIndexFile(baseDir).edit(async (index) => {
    const findOldWords = followWords(baseDir, index);
    const answer = await change(index);
    old = findOldWords(index);
    return answer;
  });
  await tellOldWords(baseDir, old);
  return result;
}

/** Replaces the whole index, and with it whatever others have changed since it was read: see `updateIndex`. */
export async function writeIndexAtomic(baseDir: string, index: KeystoneLists): Promise<void> {
  await openIndexFile(baseDir).update(() => index);
}

function openIndexFile(baseDir: string) {
  return createJsonFile<KeystoneLists>({
    path: join(baseDir, 'Keystone', 'keystone_index.json'),
    parse: (value, isRescued) => ({
      ...parseLists(value),
      // From then on, what it lacks was deleted: of what the damage took, copies lie among the memories.
      ...(isRescued && { createdAt: new Date().toISOString() }),
    }),
    empty: () => ({
      version: 1,
      createdAt: new Date().toISOString(),
      pending: [],
      approved: [],
      deleted: [],
    }),
  });
}

function parseLists(value: unknown): KeystoneLists {
  if (!isRecord(value)) throw new Error('Not a keystone index');
  const lists = ['pending', 'approved', 'deleted']
    .filter((name) => value[name] !== undefined)
    .map((name) => [name, readRecords(value[name])]);
  return { ...value, ...Object.fromEntries(lists) };
}

function readRecords(list: unknown): Keystone[] {
  if (!Array.isArray(list)) throw new Error('Not a list of keystones');
  return listWithDefaults(list, { id: '', content: '' });
}
