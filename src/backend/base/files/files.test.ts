import { Dirent } from 'node:fs';
import { mkdir, mkdtemp, open, readdir, readFile, rm, symlink, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { fillDisk } from '#desktop/testing/fill-disk.js';
import { renameAsOnWindows } from '#desktop/testing/rename-as-on-windows.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { findStats } from './find-stats.js';
import { createJsonFile } from './json-file.js';
import { appendJsonLine, parseJsonLines } from './json-lines.js';
import { removeLeftovers } from './leftovers.js';
import { listNames } from './list-names.js';
import { readFolder, readFolderSync } from './read-folder.js';
import { onSetAside, wasSetAside } from './set-aside.js';
import { listWithDefaults } from './with-defaults.js';
import { writeFileAtomic } from './write-atomic.js';

const folder = await mkdtemp(join(tmpdir(), 'files-'));
afterAll(() => rm(folder, { recursive: true }));

function readList(value: unknown): number[] {
  if (!Array.isArray(value)) throw new Error('not a list');
  return value;
}

/**
 * Each call makes a new object for the same path. Nothing is remembered between them but what is
 * on the disk and what is kept by path, such as the queue of changes.
 */
const listFile = (name: string) =>
  createJsonFile({ path: join(folder, name), parse: readList, empty: () => [] });

test('changes that start together all arrive', async () => {
  const file = listFile('together.json');
  // All five start before one has written. The queue runs them in turn, so each reads the list
  // that the one before has left; side by side, they would all add to an empty list and the last
  // would win.
  await Promise.all([1, 2, 3, 4, 5].map((number) => file.update((list) => [...list, number])));
  expect(await listFile('together.json').read()).toEqual([1, 2, 3, 4, 5]);
});

/** What has been told of damaged files since. */
function listen() {
  const told: { path: string; keptPath: string; isRescued: boolean }[] = [];
  onSetAside((file) => told.push(file));
  return told;
}

test.each([
  ['read', () => listFile('damaged.json').read(), [1, 2]],
  ['changed', () => listFile('damaged.json').update((list) => [...list, 3]), [1, 2, 3]],
  ['read at once', () => listFile('damaged.json').readNow(), [1, 2]],
])('when a damaged file is %s, what is left stays, and its owner is told once', async (_use, use, left) => {
  const path = join(folder, 'damaged.json');
  await writeFile(path, '[1, 2,');
  const told = listen();
  expect(await use()).toEqual(left);
  // Three readers come at once, and after `readNow` the mending it has started may still be under
  // way. Each looks again when its turn comes, so whoever is second finds a whole file and tells
  // nobody.
  await Promise.all([1, 2, 3].map(() => listFile('damaged.json').read()));
  expect(await listFile('damaged.json').read()).toEqual(left);
  expect(told).toMatchObject([{ path, isRescued: true }]);
  expect(await readFile(told[0]!.keptPath, 'utf8')).toBe('[1, 2,');
});

test.each([
  [null, 'missing', false],
  ['[]', 'whole', false],
  // As some editors of Windows save it.
  ['\uFEFF[]\r\n', 'whole', false],
  ['[1, 2,', 'rescued', true],
  ['', 'lost', true],
])('a reader can tell that a file with %j is %s, also later', async (text, state, mayLackEntries) => {
  const file = listFile(`${state}.json`);
  if (text !== null) await writeFile(file.path, text);
  // This has to come before `read`, which mends the file: a rescued one would then pass for whole.
  expect((await file.inspect()).state).toBe(state);
  await file.read();
  expect(await wasSetAside(file.path)).toBe(mayLackEntries);
});

test('what cannot be read at all is set aside or, where nobody could write it again, left alone', async () => {
  // The first file, `lost0.json`, may be replaced; the second, `lost1.json`, stays when lost.
  const [replaceable, precious] = [{}, { staysWhenLost: true }].map((options, number) =>
    createJsonFile({
      path: join(folder, `lost${number}.json`),
      parse: readList,
      empty: () => [],
      ...options,
    }),
  );
  for (const file of [replaceable!, precious!]) {
    await writeFile(file.path, '[\0\0\0');
    expect(await file.inspect()).toEqual({ value: [], state: 'lost' });
    expect(await file.read()).toEqual([]);
  }
  expect(await replaceable!.update(() => [1])).toEqual([1]);
  // The refusal comes before the change is run, since the value here is an empty list and not
  // null.
  await expect(precious!.update(() => [1])).rejects.toThrow('lost1.json is damaged and was left as it is');
  expect(await readFile(precious!.path, 'utf8')).toBe('[\0\0\0');
  // Else it would outlive what the user deletes.
  await replaceable!.remove();
  expect((await readdir(folder)).filter((name) => name.startsWith('lost0'))).toEqual([]);
});

test('a full disk costs neither a file nor what is left of one', async () => {
  const whole = listFile('whole.json');
  const damaged = listFile('torn.json');
  await whole.update(() => [1]);
  await writeFile(damaged.path, '[1, 2,');
  const told = listen();
  const names = await readdir(folder);
  const makeRoom = await fillDisk();
  // The new text goes to a file beside the old one first, so a failed write leaves `[1]` in place.
  await expect(whole.update(() => [2])).rejects.toThrow('ENOSPC');
  await expect(damaged.update(() => [2])).rejects.toThrow('ENOSPC');
  // The readers cannot mend the file either, but they still get what was rescued. Both fail to
  // mend it, and yet the owner is told once, with the file's own path as the one that was kept.
  expect([await whole.read(), await damaged.read(), await damaged.read()]).toEqual([[1], [1, 2], [1, 2]]);
  expect(await readdir(folder)).toEqual(names);
  expect(told).toEqual([{ path: damaged.path, keptPath: damaged.path, isRescued: false }]);
  makeRoom();
  expect(await damaged.update((list) => [...list, 3])).toEqual([1, 2, 3]);
});

test('a file that cannot be read is never replaced', async () => {
  const file = listFile('endless.json');
  // A link to itself: nobody can read it, and anybody could replace it.
  await symlink(file.path, file.path);
  // Only ENOENT counts as missing. If ELOOP did too, the change would start from an empty list and
  // put a new file in place of the link.
  await expect(file.update((list) => list)).rejects.toThrow('ELOOP');
});

test('a line cut short by a crash costs no later line', async () => {
  const path = join(folder, 'log.jsonl');
  await writeFile(path, '{"number":1}\n{"numb');
  // The text ends in `b` and not in a line break, so one is written first. The torn piece becomes
  // a line of its own, which the parser passes over, and 2 and 3 stay whole.
  await Promise.all([2, 3].map((number) => appendJsonLine(path, { number })));
  expect(parseJsonLines(await readFile(path, 'utf8'))).toEqual([{ number: 1 }, { number: 2 }, { number: 3 }]);
});

test('a write through a link reaches the file behind it, however long its name', async () => {
  // Common file systems take names of up to 255 bytes, so a temporary name made by adding to this
  // one would be refused.
  const target = join(folder, 'x'.repeat(255));
  await writeFile(target, 'old');
  await symlink(target, join(folder, 'link.txt'));
  await writeFileAtomic(join(folder, 'link.txt'), 'new');
  expect(await readFile(target, 'utf8')).toBe('new');
});

test('what a crash left half written is removed, and nothing else', async () => {
  const memories = join(folder, 'crashed', 'memories');
  await mkdir(memories, { recursive: true });
  const leftovers = ['.kestrelbay-0123456789ab.tmp', 'trip.json.tmp-1798700793635-8a3402'];
  const others = ['a.jsonl', 'measurements.202601021530.tmp', 'trip.json.tmp-old'];
  for (const name of [...leftovers, ...others]) {
    await writeFile(join(memories, name), 'private');
    // `utimes` takes seconds. The old date makes these files count as left behind; the one written
    // below keeps its fresh date and must stay.
    await utimes(join(memories, name), 1_700_000_000, 1_700_000_000);
  }
  // Still being written.
  await writeFile(join(memories, '.kestrelbay-ba9876543210.tmp'), '');
  await removeLeftovers(join(folder, 'crashed'));
  // `others` is spelled in sorted order, and a name added to it must keep to that.
  expect((await readdir(memories)).sort()).toEqual(['.kestrelbay-ba9876543210.tmp', ...others]);
});

test('files and folders that OneDrive keeps are no links, though Windows says so', async () => {
  const kept = join(folder, 'onedrive');
  await mkdir(join(kept, 'sub'), { recursive: true });
  await writeFile(join(kept, 'a.txt'), '');
  await symlink('a.txt', join(kept, 'link'));
  // From here each entry claims to be a link and neither file nor folder, so the readers have to
  // find the kind in another way. The real link must still come out as neither.
  for (const name of ['isFile', 'isDirectory', 'isSymbolicLink'] as const)
    vi.spyOn(Dirent.prototype, name).mockReturnValue(name === 'isSymbolicLink');
  for (const entries of [await readFolder(kept), readFolderSync(kept)]) {
    const kinds = entries.map((entry) => [entry.name, entry.isFile(), entry.isDirectory()]);
    expect(kinds.sort()).toEqual([
      ['a.txt', true, false],
      ['link', false, false],
      ['sub', false, true],
    ]);
  }
  vi.restoreAllMocks();
});

test('what a Mac puts beside files passes for none of them', async () => {
  const stick = join(folder, 'stick');
  await mkdir(stick);
  // `.env` shows that a leading dot alone does not hide a file.
  for (const name of ['2026-03.jsonl', '._2026-03.jsonl', '.DS_Store', '.env'])
    await writeFile(join(stick, name), '');
  const shown = ['.env', '2026-03.jsonl'];
  expect((await listNames(stick)).sort()).toEqual(shown);
  for (const entries of [await readFolder(stick), readFolderSync(stick)])
    expect(entries.map(({ name }) => name).sort()).toEqual(shown);
});

test('a file that cannot be examined does not keep a list from the others', async () => {
  const loop = join(folder, 'loop');
  await symlink(loop, loop);
  // `throwIfNoEntry` covers missing files only; for a link to itself `statSync` still throws.
  expect(findStats(loop)).toBeUndefined();
});

test('what older versions have left out of a record is there, and what nobody knows stays', () => {
  const defaults = { id: '', title: 'Untitled', tags: [] as string[], endedAt: null as string | null };
  const records = listWithDefaults(
    ['torn', { id: 'a', title: null, tags: 'x', endedAt: '2026' }, { title: 'Tea', later: 1 }],
    defaults,
  );
  expect(records).toEqual([
    { id: 'a', title: 'Untitled', tags: [], endedAt: '2026' },
    { id: 'entry_2', title: 'Tea', tags: [], endedAt: null, later: 1 },
  ]);
  // The record's list must be a copy, or this would change the default of every later record.
  records[0]?.tags.push('new');
  expect(defaults.tags).toEqual([]);
});

test('a save waits for those who have the file open, and names it when they keep it', async () => {
  renameAsOnWindows();
  const file = listFile('read.json');
  // The second and third save replace a file that was just read, which works only if the reading
  // has closed it.
  for (const number of [1, 2, 3]) await file.update((list) => [...list, number]);
  expect([file.readNow(), await file.read()]).toEqual([
    [1, 2, 3],
    [1, 2, 3],
  ]);

  const reader = await open(file.path);
  const saved = file.update(() => [4]);
  // The temporary file shows that the save has got as far as replacing the old one, which the open
  // reader holds up. Names in subfolders, such as those of the crash test, are not seen here.
  await vi.waitFor(async () =>
    expect((await readdir(folder)).some((name) => name.endsWith('.tmp'))).toBe(true),
  );
  await reader.close();
  expect(await saved).toEqual([4]);

  const scanner = await open(file.path);
  // This handle stays open until the save gives up, and the rejection is turned into its message.
  const refusal = await file.update(() => [5]).catch(errorMessage);
  await scanner.close();
  expect(refusal).toMatch(/^Another program may have .*read\.json open/);
  expect(await file.read()).toEqual([4]);
});
