/*
 * Runs the picture sweep against a real temporary profile folder, with a clock that the tests move
 * by hand. `openProfile` writes the given files and hands back functions to rewrite a text, to
 * sweep after some time and to list the pictures that are left. The table pairs a picture with a
 * text that names it in one particular way and takes each pair through the same timeline, while
 * the last test makes reading fail. The order of the sweeps matters, because each one builds on
 * the times that earlier ones stored in the profile.
 */
import fs from 'node:fs';
import { mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { DAY_MS, HOUR_MS } from '#shared/values/durations.js';
import { sweepPictures } from './picture-sweep.js';

async function openProfile(files: Record<string, string>) {
  const profileDir = await mkdtemp(join(tmpdir(), 'sweep-'));
  onTestFinished(() => rm(profileDir, { recursive: true }));
  const clock = createTestClock(Date.UTC(2026, 5, 1));
  const write = async (path: string, content: string) => {
    await mkdir(dirname(join(profileDir, path)), { recursive: true });
    await writeFile(join(profileDir, path), content);
  };
  for (const [path, content] of Object.entries(files)) await write(path, content);
  return {
    profileDir,
    write,
    // Time moves on first, so `sweepAfter(0)` sweeps at the present moment and the hours of
    // successive calls add up.
    async sweepAfter(ms: number) {
      await clock.advance(ms);
      await sweepPictures(profileDir, { clock });
    },
    async listPictures() {
      const entries = await readdir(profileDir, { recursive: true, withFileTypes: true });
      const names = entries.filter((entry) => entry.isFile()).map(({ name }) => name);
      // Texts and the sweep's own `unused-pictures.json` are left out by their extensions. Sorting
      // makes the result independent of the order in which the file system lists names.
      return names.filter((name) => /\.(?:jpe?g|png|mp4|vnd)$/i.test(name)).sort();
    },
  };
}

/**
 * The parameters are encoded once more here: `images/my%20boat.png` goes into the address as
 * `images%2Fmy%2520boat.png`.
 */
const address = (path: string, projectId = 'profile') =>
  `/api/fs/raw?${new URLSearchParams({ filePath: path, projectId })}`;

// Each row holds the words for the title, the path of the picture, the path of the text and the
// text that names the picture.
test.each([
  ['a page', 'files/images/notebook_1_a.png', 'notebooks/content/p.html', address('images/notebook_1_a.png')],
  [
    'an earlier text of a page',
    'files/images/notebook_1_a.png',
    'notebooks/versions/p/2026.txt',
    `<img src="${address('images/notebook_1_a.png').replace('&', '&amp;')}">`,
  ],
  [
    'a node of a canvas',
    'files/images/writing-1-a.png',
    'memories/K/source/g.json',
    '{"filePath": "images/writing-1-a.png"}',
  ],
  [
    'a page, of a deleted project',
    'files/kept-pictures/p1/images/2026/May/spring (1).PNG',
    'page.html',
    address('images/2026/May/spring (1).PNG', 'p1'),
  ],
  [
    'a Markdown text, of a deleted project',
    'files/kept-pictures/p1/images/Frühling 2.png',
    'a.md',
    `![](/api/fs/raw?filePath=images/${encodeURIComponent('Fru\u0308hling 2.png')}&projectId=p1)`,
  ],
  [
    'a page, under a long name in another script',
    `files/kept-pictures/p1/images/${'潮'.repeat(80)}.png`,
    'page.html',
    address(`images/${'潮'.repeat(80)}.png`, 'p1'),
  ],
  [
    'a page, under the name that a browser gave it',
    'files/kept-pictures/p1/images/my%20boat.png',
    'page.html',
    address('images/my%20boat.png', 'p1'),
  ],
  [
    'a damaged text that lies aside',
    'files/images/writing-1-a.png',
    'content-writing/pieces/p.json.damaged-2026-05-01T10-00-00-000Z',
    '{"draft": "images/writing-1-a.png',
  ],
  [
    'an imported message',
    'imported-media/chatgpt/file_01.png',
    'memories/a.jsonl',
    JSON.stringify({ data: { imageRefs: [{ id: 'sediment://file_01' }] } }),
  ],
  [
    'an imported message, by its file',
    'imported-media/gemini/sea chart.png',
    'memories/a.jsonl',
    JSON.stringify({ data: { imageRefs: [{ filename: 'sea chart.png' }] } }),
  ],
  [
    'a copied passage',
    'imported-media/chatgpt/file_01.png',
    'a.html',
    '<img src="/api/converter/picture?source=chatgpt&amp;name=file_01">',
  ],
  ['a post', 'profile/imported-media/twitter/77-x.mp4', 'memories/a.jsonl', '{"tags":["tweet_id:77"]}'],
])('a picture goes a day after it was last named by %s', async (_what, picture, path, text) => {
  // Besides the picture of the row there are three files that no text names and that must stay all
  // the same: a small one under `.thumbs`, one with an ordinary name and a `.vnd`.
  const { write, sweepAfter, listPictures } = await openProfile({
    [picture]: 'picture',
    [`${dirname(picture)}/.thumbs/small.jpg`]: 'of another one',
    'files/images/holiday.png': 'of the user',
    'files/images/notebook_1_icon.vnd': 'of a page',
    [path]: text,
  });
  await sweepAfter(0);
  // Two days pass while the text still names the picture, so age alone must not remove it.
  await sweepAfter(2 * DAY_MS);
  await write(path, 'Nothing');
  // The day is counted from this sweep, the first to find the picture unnamed, and not from the
  // change of the text.
  await sweepAfter(0);
  // Cut there and pasted again, it begins anew.
  await sweepAfter(23 * HOUR_MS);
  await write(path, text);
  // This is 24 hours after the first count began. The picture is named again, so the sweep drops
  // its stored time instead of removing it.
  await sweepAfter(HOUR_MS);
  await write(path, 'Nothing');
  await sweepAfter(0);
  await sweepAfter(23 * HOUR_MS);
  // Only 23 hours of the second count have passed, though 47 since the first began. The picture
  // and the three others make four.
  expect(await listPictures()).toHaveLength(4);
  // Exactly one day is enough, since a picture stays only while its time is less than `DAY_MS`.
  await sweepAfter(HOUR_MS);
  expect(await listPictures()).toEqual(['holiday.png', 'notebook_1_icon.vnd', 'small.jpg']);
});

test('while a text cannot be read, no picture goes', async () => {
  const { sweepAfter, listPictures } = await openProfile({
    'files/images/notebook_1_a.png': 'picture',
    'notebooks/content/p.html': 'Nothing',
  });
  // Stores the time since when the picture is unnamed; without it the next sweep would have
  // nothing that is due.
  await sweepAfter(0);
  const reading = vi.spyOn(fs, 'readFileSync').mockImplementation(() => {
    throw new Error('EBUSY');
  });
  // Named imports of built-in modules do not follow a change to the `fs` object until this call.
  // It is needed again after the mock is restored, or the failing function would stay in place.
  syncBuiltinESMExports();
  await sweepAfter(DAY_MS);
  reading.mockRestore();
  syncBuiltinESMExports();
  expect(await listPictures()).toHaveLength(1);
  // No further time is needed: the failed sweep left the stored time as it was, so the picture is
  // already a day old.
  await sweepAfter(0);
  expect(await listPictures()).toEqual([]);
});
