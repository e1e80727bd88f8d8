/*
 * Checks the keystone index through the exports of its module. Tests of storage go through real
 * files in a temporary folder; the others hand the plain object `index` to functions that change
 * it in place, and then look at its lists. Both `baseDir` and `index` are renewed before each
 * test, so no test may build on what another left behind.
 */
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test } from 'vitest';
import type { Keystone, KeystoneLists } from './keystone.js';
import * as keystones from './keystone-index.js';

const { readIndex, updateIndex, upsertPending, moveToApproved, supersedeKeystone } = keystones;

const folders: string[] = [];
let baseDir: string;
let index: KeystoneLists;

beforeEach(async () => {
  baseDir = await mkdtemp(join(tmpdir(), 'keystones-'));
  folders.push(baseDir);
  // Without any list, so that the functions under test have to create those that they fill.
  index = {};
});
// `baseDir` knows only the latest folder, hence the list of all of them.
afterAll(() => Promise.all(folders.map((folder) => rm(folder, { recursive: true }))));

const contents = (list: Keystone[] = []) => list.map(({ content }) => content);

/** Adds approved keystones; the last one ends up first. */
function approve(...records: Partial<Keystone>[]): Keystone[] {
  for (const record of records) {
    // The id doubles as content, so that records with different ids are not refused as already
    // known.
    const { id } = upsertPending(index, { content: record.id })!;
    moveToApproved(index, { id });
    // Approving puts a keystone first, so place 0 is the one just moved. Fields given as
    // `undefined` overwrite too, which makes a record look like an older one.
    Object.assign(index.approved![0]!, record);
  }
  return index.approved!;
}

test('writers that start together lose nothing of each other', async () => {
  const facts = Array.from({ length: 8 }, (_, number) => `fact ${number}`);
  // All eight start before any has written. If their rounds of reading and writing overlapped, the
  // last to write would wipe out the others.
  const added = await Promise.all(
    facts.map((content) => updateIndex(baseDir, (current) => upsertPending(current, { content }))),
  );
  expect(contents(added as Keystone[])).toEqual(facts);
  // Sorted because the list has the newest first, while `facts` counts upwards.
  expect(contents((await readIndex(baseDir)).pending).sort()).toEqual(facts);
});

test('a cut-off index keeps its whole keystones, and is itself set aside', async () => {
  const folder = join(baseDir, 'Keystone');
  const path = join(folder, 'keystone_index.json');
  await updateIndex(baseDir, (current) => {
    for (const content of ['Sails', 'Likes tea']) upsertPending(current, { content });
  });
  // The newest stands first, so "Likes tea" precedes "Sails" in the file. The cut takes the rest
  // of the older record and every closing bracket after it.
  const torn = (await readFile(path, 'utf8')).replace(/Sails.*/s, '');
  await writeFile(path, torn);
  // This reading must come before the folder is listed, since it is what sets the damaged file
  // aside.
  expect(contents((await readIndex(baseDir)).pending)).toEqual(['Likes tea']);
  const kept = (await readdir(folder)).find((name) => name.includes('.damaged-'));
  expect(await readFile(join(folder, kept!), 'utf8')).toBe(torn);
});

test('an index that cannot be read is never replaced, and a failed change writes nothing', async () => {
  // A folder in the place of the file makes reading fail with EISDIR, whereas a missing file would
  // pass for an empty index.
  await mkdir(join(baseDir, 'Keystone', 'keystone_index.json'), { recursive: true });
  await expect(keystones.writeIndexAtomic(baseDir, index)).rejects.toThrow('EISDIR');
  const failing = updateIndex(join(baseDir, 'other'), () => {
    throw new Error('no');
  });
  await expect(failing).rejects.toThrow('no');
  // Not even the folder `other` was made, because the change threw before anything was written.
  expect(await readdir(baseDir)).toEqual(['Keystone']);
});

// Covers curly quotes, line breaks, wide spaces and invisible characters. In the last row the
// joiner has to go before "e" and its accent can become one letter.
test.each([
  ['I said \u201Cyes\u201D,\r\n  it\u2019s  so\u3000', 'I said "yes", it\'s so'],
  ['zero\u200Bwidth\uFEFF', 'zerowidth'],
  ['cafe\u200D\u0301', 'caf\u00E9'],
])('%j is the keystone %j', (typed, stored) => {
  expect(upsertPending(index, { content: typed })).toMatchObject({ content: stored });
  expect(upsertPending(index, { content: stored })).toBeNull();
  expect(keystones.hashText(typed)).toBe(keystones.hashText(stored));
});

test('a proposal is global and keeps to its ranges; what is known is not proposed again', () => {
  const proposal = {
    content: 'Likes tea',
    category: 'Preference',
    scope: 'project',
    confidence: 7,
    importance: Number.NaN,
    evidence: 'none',
  };
  // Each odd value meets its own rule: 7 is cut to 1, NaN gives way to 0.7, and evidence that is a
  // mere string is left out.
  const added = upsertPending(index, proposal)!;
  expect(added).toMatchObject({
    category: 'preference',
    scope: 'global',
    projectId: null,
    confidence: 1,
    importance: 0.7,
    status: 'active',
    version: 1,
  });
  expect(added).not.toHaveProperty('evidence');
  moveToApproved(index, { hash: added.hash });
  supersedeKeystone(index, { oldId: added.id, newContent: 'Likes coffee' });
  // The replaced text still stands among the approved ones, so it counts as known, whatever its
  // spacing.
  expect(upsertPending(index, { content: ' Likes  tea' })).toBeNull();
});

test('approving vouches for a keystone, and a duplicate only leaves the waiting list', () => {
  const first = upsertPending(index, { content: 'Ada', id: 'a' })!;
  // Pushed by hand, since `upsertPending` would refuse a content that is already waiting.
  index.pending!.push({ ...first, id: 'b' });
  expect(moveToApproved(index, { id: 'unknown' })).toBeNull();
  expect(moveToApproved(index, { id: 'a' })).toBe(first);
  expect(index.approved).toMatchObject([{ id: 'a', confidence: 1, importance: 1 }]);
  // The duplicate is answered as if approved, yet `approved` keeps only "a".
  expect(moveToApproved(index, { id: 'b' })).toMatchObject({ id: 'b' });
  expect(index).toMatchObject({ pending: [], approved: [{ id: 'a' }] });
});

test('a full list drops its oldest keystones', () => {
  index.pending = Array.from({ length: 10_000 }, (_, id) => ({ id: `${id}`, content: `${id}` }));
  upsertPending(index, { content: 'newest' });
  expect(index.pending).toHaveLength(10_000);
  expect(index.pending[0]!.content).toBe('newest');
  // Ids run from 0 to 9999 with the oldest last: one more in front pushes out 9999 and leaves 9998
  // at the end.
  expect(index.pending.at(-1)!.id).toBe('9998');
});

test('only what the selector means is removed', () => {
  const { removeFromApproved, removeFromPending } = keystones;
  // The timeline writes records without hash and scope.
  index.approved = [
    { id: 'a', content: 'moved', eventDate: '2019' },
    { id: 'b', hash: 'h', content: 'x' },
    { id: 'c', hash: 'h', content: 'x' },
    { id: 'd', hash: 'h', content: 'x', scope: 'project', projectId: 'p' },
  ];
  index.pending = [{ id: 'e', content: 'y' }];
  // An empty selector matches nothing, rather than everything.
  expect(removeFromPending(index, {})).toBe(false);
  expect(removeFromApproved(index, { id: 'b', scope: 'project', projectId: 'p' })).toBe(false);
  expect(removeFromApproved(index, { id: 'a' })).toBe(true);
  // The shared hash takes "c" along with "b", but "d" has the same hash and stays, as it belongs
  // to a project.
  expect(removeFromApproved(index, { id: 'b', hash: 'h', deleteAllDuplicates: true })).toBe(true);
  expect(index.approved.map(({ id }) => id)).toEqual(['d']);
  expect(keystones.getScopedLists(index, 'GLOBAL')).toEqual({ pending: index.pending, approved: [] });
  expect(keystones.getScopedLists(index, 'project', 'p').approved).toHaveLength(1);
});

test('a replaced keystone points to its successor, whose version follows', () => {
  const [old] = approve({ id: 'a', version: undefined });
  // A keystone cannot succeed itself, and an unknown one cannot be replaced; both leave the old
  // one active.
  expect(supersedeKeystone(index, { oldId: 'a', newId: 'a' })).toBeNull();
  expect(supersedeKeystone(index, { oldId: 'unknown', newContent: 'x' })).toBeNull();
  expect(old).toMatchObject({ status: 'active' });

  const made = supersedeKeystone(index, { oldId: 'a', newContent: ' now  this ', newCategory: 'Rule' })!;
  expect(made.old).toMatchObject({ status: 'superseded', supersededBy: made.new!.id });
  expect(made.new).toMatchObject({
    content: 'now this',
    category: 'rule',
    version: 2,
    source: 'user_stated',
  });
  expect(index.approved).toEqual([made.new, old]);

  const named = upsertPending(index, { content: 'later' })!;
  expect(supersedeKeystone(index, { oldId: made.new!.id, newId: named.id })!.new).toBe(named);
  expect(named.version).toBe(3);
  // "a" was replaced before and is now pointed elsewhere. The id of a successor that cannot be
  // found is still noted, with `new` as null.
  const lost = supersedeKeystone(index, { oldId: 'a', newId: 'gone' });
  expect(lost).toMatchObject({ old: { supersededBy: 'gone' }, new: null });
});

test('keystones of projects become global once', () => {
  index = {
    pending: [
      { id: 'a', content: 'a', scope: 'project' },
      { id: 'b', content: 'b' },
    ],
    approved: [{ id: 'c', content: 'c', projectId: 'p' }],
  };
  // `removed` counts the proposal "a", `cleaned` the approved "c", for which a `projectId` without
  // a scope is enough.
  expect(keystones.migrateToGlobalOnly(index)).toEqual({ index, removed: 1, cleaned: 1 });
  expect(index).toMatchObject({
    pending: [{ id: 'b' }],
    approved: [{ id: 'c', scope: 'global', projectId: null }],
    deleted: [{ id: 'a', list: 'pending', deletedReason: 'project-scope-removed' }],
  });
  expect(keystones.migrateToGlobalOnly(index)).toMatchObject({ removed: 0, cleaned: 0 });
});

test('an older record counts as vetted by the user', () => {
  // An empty source takes the default, but a confidence of 0 is a value and must survive.
  const record = { id: 'a', content: 'a', source: '', confidence: 0, createdAt: '2020-01-01T00:00:00.000Z' };
  expect(keystones.hydrateDefaults(record)).toMatchObject({
    source: 'user_stated',
    confidence: 0,
    status: 'active',
    lastConfirmedAt: record.createdAt,
    eventDate: null,
  });
});
