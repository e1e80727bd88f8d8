/*
 * Checks through a running test server that damaged files are reported to the user in words that
 * lead to them, while everything still readable stays available. Both tests share one server and
 * its profile folder, so notices from the first are still there in the second.
 */
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestServer } from '../../../server/test-server.js';

const api = await startTestServer();

async function readNotices(): Promise<string[]> {
  const { body } = await api.get('/notifications');
  return body.notifications.map(({ message }: { message: string }) => message);
}

test('whose list of projects is damaged learns where it lies', async () => {
  // Cut off in the middle of the second entry, as by a write that broke off.
  await writeFile(join(api.profileDir, 'projects_index.json'), '{"projects": [{"id": "a", "na');
  // The request makes the server read the file, so it has to come before the notices are read.
  expect((await api.get('/projects/list')).body).toEqual([]);
  const [notice] = await readNotices();
  expect(notice).toMatch(/^Your list of projects could not be read in full/);
  // Takes everything from the profile folder to the end of the message as a path, so the message
  // must end with it, without even a full stop.
  expect(await readFile(notice!.slice(notice!.indexOf(api.profileDir)), 'utf8')).toContain('"id": "a"');
});

test('one unreadable memory file hides no other, and is told of once', async () => {
  const append = (graphId: string, text: string) =>
    api.post('/transcripts/append', { graphId, lines: [text] });
  const search = async () => {
    const { body } = await api.get('/memory-search?q=leaves&mode=substring&collapse=0');
    return body.map(({ content }: { content: string }) => content).sort();
  };
  const { body } = await append('ferry', 'The ferry leaves at nine');
  await append('train', 'The train leaves at ten');
  expect(await search()).toHaveLength(2);
  // Nobody can read a folder as a file, not even an administrator.
  await rm(body.filePath);
  await mkdir(body.filePath);
  await append('train', 'It leaves at eight on Sundays');
  for (let turn = 0; turn < 2; turn += 1) {
    expect(await search()).toEqual(
      expect.arrayContaining(['It leaves at eight on Sundays', 'The train leaves at ten']),
    );
  }
  // Filtered by path, since other notices may be in the list; both searches together may add only
  // one.
  expect((await readNotices()).filter((notice) => notice.includes(body.filePath))).toHaveLength(1);
});
