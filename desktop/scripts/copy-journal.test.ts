/*
 * Runs `copyJournal` on small profiles in temporary folders and judges it by the lines it prints
 * and the files it leaves. `openProfiles` plants the files and returns `run` and `read` over the
 * same folder, so a test can copy twice and compare. The tests cover a copy and its repetition, a
 * copy while a second notebook manager writes to the target, and input that must stop the copy
 * before it writes.
 */
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { resolveWithinRoot } from '#base/paths/path-policy.js';
import { copyJournal } from './copy-journal.js';

const root = await mkdtemp(join(tmpdir(), 'journal-'));
afterAll(() => rm(root, { recursive: true }));

async function openProfiles(files: Record<string, unknown>) {
  const usersRoot = await mkdtemp(join(root, 'users-'));
  // A string pattern replaces the first slash alone: 'old/content/a.html' becomes
  // 'old/notebooks/content/a.html'.
  const locate = (path: string) => join(usersRoot, path.replace('/', '/notebooks/'));
  for (const [path, content] of Object.entries(files)) {
    await mkdir(dirname(locate(path)), { recursive: true });
    // Strings go to disk unchanged, which serves both for page texts and for lists with broken
    // JSON.
    await writeFile(locate(path), typeof content === 'string' ? content : JSON.stringify(content));
  }
  return {
    usersRoot,
    async run() {
      const lines: string[] = [];
      await copyJournal({ sourceId: 'old', targetId: 'me', usersRoot }, (line) => lines.push(line));
      return lines;
    },
    read: (path: string) => readFile(locate(path), 'utf8'),
  };
}

const page = (id: string, domain = 'Journal') => ({
  id,
  title: id,
  breadcrumb: { identity: 'old', domain },
  mood: 'calm',
});

test('the journal is copied once, and nothing else', async () => {
  // Of the four source pages `a` and `d` count: `b` spells its domain in lower case and `c` has no
  // breadcrumb. Just `a` has a text, hence one missing file, yet the record of `d` is copied all
  // the same.
  const { run, read } = await openProfiles({
    'old/pages.json': [page('a'), page('b', 'journal'), { id: 'c' }, page('d')],
    'old/content/a.html': 'Dear diary',
    'me/pages.json': [page('x', 'Sea')],
  });
  expect(await run()).toEqual([
    'Source old: 2 Journal pages found.',
    'Created Journal domain in me.',
    'Done. Copied 2, skipped 0 (already present), 1 content file(s) missing.',
    'Originals in old are untouched.',
  ]);
  const copied = await read('me/pages.json');
  expect(JSON.parse(copied).map(({ id }: { id: string }) => id)).toEqual(['x', 'a', 'd']);
  expect(JSON.parse(copied)[1]).toMatchObject({
    ...page('a'),
    breadcrumb: { identity: 'me', domain: 'Journal' },
  });
  // The target began without a list of domains; Sea appears in it because page `x` names that
  // domain.
  expect(JSON.parse(await read('me/domains.json'))).toMatchObject([
    { name: 'Sea' },
    { name: 'Journal', profileId: 'me' },
  ]);
  expect(await read('me/content/a.html')).toBe('Dear diary');
  // Nothing is missing this time, since `d` is already in the target and its text is not looked
  // for again.
  expect(await run()).toContain('Done. Copied 0, skipped 2 (already present), 0 content file(s) missing.');
  expect(await read('me/pages.json')).toBe(copied);
});

test('what the application writes meanwhile stays', async () => {
  // Two hundred pages keep the copy busy long enough for the other writer to get in between.
  const entries = Array.from({ length: 200 }, (_, number) => page(`a${number}`));
  const texts = Object.fromEntries(entries.map(({ id }) => [`old/content/${id}.html`, 'Dear diary']));
  const { run, read, usersRoot } = await openProfiles({
    'old/pages.json': entries,
    'me/pages.json': [],
    ...texts,
  });
  // A process of its own has its own modules.
  vi.resetModules();
  // Imported after the reset, the manager shares no module state with the `copyJournal` loaded
  // above, so the two can meet only through the files.
  const { createNotebookManager } = await import('../utils/knowledge/notebook/notebook-manager.js');
  const application = createNotebookManager({
    runtimeProfileRegistry: { resolveSelection: (id) => resolveWithinRoot(usersRoot, id), list: () => [] },
    getActiveDataRoot: () => usersRoot,
  });
  let isCopied = false;
  // `finally` ends the loop below after a failed copy too; the error then surfaces at `await
  // copying`.
  const copying = run().finally(() => {
    isCopied = true;
  });
  let written = 0;
  while (!isCopied) await application.createPage('me', 'Sea', null, `Page ${written++}`);
  await copying;
  // Shows that the two writers did overlap; with hardly a page written meanwhile, the counts below
  // would prove little.
  expect(written).toBeGreaterThan(5);
  expect(await application.listPages('me')).toHaveLength(200 + written);
  // The count is checked twice: first as the application sees its pages, then in the list on disk
  // after it has written its index files.
  await application.writeIndexFiles();
  expect(JSON.parse(await read('me/pages.json'))).toHaveLength(200 + written);
});

test.each([
  [{}, 'Source pages index not found'],
  [{ 'old/pages.json': '[{', 'me/pages.json': [] }, 'cannot be read'],
  [{ 'old/pages.json': [page('a')], 'me/pages.json': '[{"id": "mine"' }, 'cannot be read'],
  [{ 'old/pages.json': [page('a')] }, 'There is no profile me'],
  [{ 'old/pages.json': [page('../../secret')], 'me/pages.json': [] }, 'Invalid notebook page id'],
])('with %j nothing is written', async (files, message) => {
  const { run, read } = await openProfiles(files);
  await expect(run()).rejects.toThrow(message);
  // No case plants this file, so its absence shows that the run ended before the target's domains
  // were written.
  await expect(read('me/domains.json')).rejects.toThrow('ENOENT');
});
