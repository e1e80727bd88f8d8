/*
 * Runs the source routes against real folders in the system's temporary folder. openSources writes
 * the given files, sets their times so that the order of a listing is known, and starts a server
 * on them; the tests then list folders and open files by HTTP. They cover what is listed and how
 * it is described, which headers go with a file's content, and that paths and links leading out of
 * the memory folder find nothing.
 */
import { appendFile, mkdir, mkdtemp, rm, symlink, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { startTestServer } from '../../../server/test-server.js';
import { createMemorySourceRoutes } from './memory-sources.js';

/**
 * Each call of openSources adds its folder here, to be removed after the last test.
 */
const folders: string[] = [];
afterAll(() => Promise.all(folders.map((folder) => rm(folder, { recursive: true }))));

/** Paths under the memory folder; of several files the one listed first is the newest. */
async function openSources(files: Record<string, string>) {
  const root = await mkdtemp(join(tmpdir(), 'sources-'));
  folders.push(root);
  // The memory folder lies one level below the root, so that a test can put files beside it,
  // outside of what may be shown.
  const memoryPath = join(root, 'memories');
  for (const [place, [path, text]] of Object.entries(files).entries()) {
    await mkdir(dirname(join(memoryPath, path)), { recursive: true });
    await writeFile(join(memoryPath, path), text);
    // Seconds below zero roll back into the minute before: place 0 gets 12:00:00, place 1 gets
    // 11:59:59.
    const time = new Date(Date.UTC(2026, 4, 15, 12, 0, -place));
    // This has to follow the writing, which sets the time to that of the clock.
    await utimes(join(memoryPath, path), time, time);
  }
  const resolvedPaths = { memoryPath, projectsPath: '', codebasePath: '' };
  const api = await startTestServer(createMemorySourceRoutes({ resolvedPaths, debugLog() {} }));
  return {
    ...api,
    root,
    memoryPath,
    listFiles: async (folder: string) => (await api.get(`/memory-sources/${folder}/files`)).body.files,
    // The encoding keeps a name with slashes in one piece, as a single parameter of the route.
    open: (folder: string, name: string) =>
      api.request(`/memory-sources/${folder}/content/${encodeURIComponent(name)}`),
  };
}

test('conversations from the phone have a subfolder of their own; the files of the store are hidden', async () => {
  const { get, listFiles, memoryPath } = await openSources({
    'Kestrelbay/conversations/tides__mobile-1234.jsonl': '{}',
    'Kestrelbay/conversations/tides__g1.jsonl': '{}',
    'Kestrelbay/readme.txt': '',
    'Claude Code/imported/deep/below.jsonl': '{}',
    'vectors/a.jsonl': '',
    'web-cache/a': '',
    'proj_1/a.jsonl': '',
    'Notes/a.md': '',
    '.scratchpad/backend@3488faee0844f85d/repository.txt': '',
    'loose.txt': '',
  });
  const { body } = await get('/memory-sources');
  expect(body.sources).toHaveLength(2);
  // The sources may come in any order. As arrayContaining would let further ones pass, the length
  // is checked as well. The count of 3 is two conversations and the readme, with the phone's
  // conversation counted once; below.jsonl lies a level too deep to count.
  expect(body.sources).toEqual(
    expect.arrayContaining([
      {
        name: 'Kestrelbay',
        path: join(memoryPath, 'Kestrelbay'),
        subfolders: ['conversations', 'mobile'],
        fileCount: 3,
      },
      { name: 'Claude Code', path: join(memoryPath, 'Claude Code'), subfolders: ['imported'], fileCount: 0 },
    ]),
  );
  // Both subfolders show the same folder on disk, split by the names of the files.
  expect(await listFiles('Kestrelbay/mobile')).toMatchObject([{ name: 'tides__mobile-1234.jsonl' }]);
  expect(await listFiles('Kestrelbay/conversations')).toMatchObject([{ name: 'tides__g1.jsonl' }]);
});

test('a file is described by what it holds, newest first', async () => {
  const said = '2016-12-01T10:00:00.000Z';
  // Eleven files give nine entries below: of the empty and the deleted conversation only one is
  // listed, and the file in the deeper folder is not. In long.jsonl the title comes after 1.4 MB
  // of text on the same line, and must still be found.
  const { listFiles, memoryPath } = await openSources({
    'Claude/imported/high_and-low.jsonl': '{"conversationTitle": "Tides"}\n\n{"id": "b"}\n',
    'Claude/imported/other_talk.jsonl': JSON.stringify({
      timestamp: said,
      content: '{"timestamp":"2026-01-01"}',
    }),
    'Claude/imported/torn_talk.jsonl': '{"id": "a',
    'Claude/imported/long.jsonl': `\n${JSON.stringify({ text: 'é'.repeat(700_000), title: 'Gales' })}\n{"timestamp": "${said}"}\n`,
    'Claude/imported/empty.jsonl': '',
    // All that a deletion leaves.
    'Claude/imported/deleted.jsonl': '\n',
    'Claude/imported/my_graph.json': '{"nodes": [1, 2]}',
    'Claude/imported/torn_graph.json': '{"nodes": [1,',
    'Claude/imported/gc_1.json': '{"title": "The ferry", "messages": [{"role": "user", "content": "When?"}]}',
    'Claude/imported/photo.png': 'png',
    'Claude/imported/deeper/hidden.json': '{}',
  });
  // Some archives keep no times.
  await utimes(join(memoryPath, 'Claude/imported/photo.png'), 0, 0);
  // The photo's time is now 0, which must put it last without leaving it out.
  const files = await listFiles('Claude/imported');
  // The size takes in all 44 bytes, with the blank line; the count of messages leaves that line
  // out.
  expect(files[0]).toEqual({
    name: 'high_and-low.jsonl',
    path: join(memoryPath, 'Claude/imported/high_and-low.jsonl'),
    size: 44,
    modified: '2026-05-15T12:00:00.000Z',
    type: 'conversation',
    title: 'Tides',
    messageCount: 2,
  });
  // The time of "other talk" is that of the entry itself, not the one written inside its content.
  expect(files.map(({ path, size, modified, name, ...details }: Record<string, unknown>) => details)).toEqual(
    [
      { type: 'conversation', title: 'Tides', messageCount: 2 },
      { type: 'conversation', title: 'other talk', messageCount: 1, lastTimestamp: said },
      { type: 'conversation', title: 'torn talk' },
      { type: 'conversation', title: 'Gales', messageCount: 2, lastTimestamp: said },
      { type: 'conversation' },
      { type: 'graph', title: 'my graph', nodeCount: 2, edgeCount: 0 },
      { type: 'graph', title: 'torn graph' },
      { type: 'conversation', title: 'The ferry', messageCount: 1 },
      { type: 'unknown', title: 'photo.png' },
    ],
  );
});

test('a list that is asked for again tells what has changed meanwhile', async () => {
  const folder = 'Claude/imported';
  const { listFiles, memoryPath } = await openSources({
    [`${folder}/tides.jsonl`]: '{}\n',
    [`${folder}/gales.jsonl`]: '{}\n',
  });
  const first = await listFiles(folder);
  // This answer can draw on the list kept from the first, and must not differ from it.
  expect(await listFiles(folder)).toEqual(first);
  // Appending gives the file the time of the clock, which is to move it ahead of tides; the entry
  // for tides stays as it was.
  await appendFile(join(memoryPath, folder, 'gales.jsonl'), '{}\n');
  expect(await listFiles(folder)).toMatchObject([{ name: 'gales.jsonl', messageCount: 2 }, first[0]]);
  // With one name fewer the kept batch no longer fits, so the rest is described anew.
  await rm(join(memoryPath, folder, 'tides.jsonl'));
  expect(await listFiles(folder)).toMatchObject([{ name: 'gales.jsonl' }]);
  await rm(join(memoryPath, folder, 'gales.jsonl'));
  expect(await listFiles(folder)).toEqual([]);
});

test('notes from OneNote are listed through their folders, and open by their paths', async () => {
  // The limits of depth differ: below Notes a file is found under five folders but not under six,
  // below external under three but not under four.
  const { listFiles, open, memoryPath } = await openSources({
    'Notes/Imported/OneNote/1/2/3/4/5/last.md': 'last',
    'Notes/Imported/OneNote/1/2/3/4/5/6/beyond.md': 'beyond',
    'Notes/Imported/OneNote/Sails.JSONL': '{}',
    'external/onenote/run-2/a/b/c/last.png': 'png',
    'external/onenote/run-2/a/b/c/d/beyond.png': 'png',
    'external/onenote/run-1/old.md': 'old',
  });
  // Of several runs only the newest is listed. The folder's time is set last, since creating a
  // file in it would change it again.
  const time = new Date(0);
  await utimes(join(memoryPath, 'external/onenote/run-1'), time, time);
  expect(await listFiles('Notes/OneNote')).toMatchObject([
    { name: '1/2/3/4/5/last.md', title: 'last.md', type: 'unknown' },
    { name: 'Sails.JSONL', title: 'Sails.JSONL', type: 'conversation' },
  ]);
  expect(await listFiles('External/OneNote')).toMatchObject([{ name: 'a/b/c/last.png', type: 'unknown' }]);
  expect(await (await open('Notes/OneNote', '1/2/3/4/5/last.md')).text()).toBe('last');
  // The folder is written in another case than in the listing above, and the path with
  // backslashes; both must lead to the same file.
  expect((await open('external/OneNote', 'a\\b\\c\\last.png')).headers.get('content-type')).toBe('image/png');
});

/**
 * If this script ran, it would ask for the settings. It is sent unchanged, so it is the headers
 * that must keep it from running.
 */
const PAGE = '<script>fetch("/api/settings")</script>';

// The endings in capitals check that case does not matter. A script file goes out as plain text,
// whole JSON is indented, and torn JSON is shown as it stands.
test.each([
  ['page.HTML', PAGE, 'text/html; charset=utf-8', PAGE],
  ['drawing.svg', PAGE, 'image/svg+xml', PAGE],
  ['script.js', PAGE, 'text/plain; charset=utf-8', PAGE],
  ['graph.JSON', '{"a":[1]}', 'text/plain; charset=utf-8', '{\n  "a": [\n    1\n  ]\n}'],
  ['torn.json', '{"a":', 'text/plain; charset=utf-8', '{"a":'],
  ['Tides: high or low?.txt', 'low', 'text/plain; charset=utf-8', 'low'],
])(
  '%s is shown, and cannot run scripts with the rights of the interface',
  async (name, text, type, shown) => {
    const { open } = await openSources({ [`Claude/imported/${name}`]: text });
    const response = await open('Claude/imported', name);
    expect(await response.text()).toBe(shown);
    // A bare 'sandbox' allows no scripts and gives the page an origin of its own; 'nosniff' keeps
    // the browser from taking plain text for a page.
    expect(Object.fromEntries(response.headers)).toMatchObject({
      'content-type': type,
      'x-content-type-options': 'nosniff',
      'content-security-policy': 'sandbox',
    });
  },
);

test('nothing outside of the memory folder is shown, and nothing that is missing', async () => {
  const { open, listFiles, root, memoryPath } = await openSources({ 'Claude/imported/a.txt': 'a' });
  // This file really exists, so a 404 for it comes from the check of the path and not from its
  // absence.
  await writeFile(join(root, 'settings.json'), '{}');
  await symlink(root, join(memoryPath, 'Claude', 'link'));
  await symlink(join(root, 'settings.json'), join(memoryPath, 'Claude/imported/link.json'));
  const missing = { error: 'File not found' };
  // The ways out are tried in turn: steps upward with either slash, an absolute path, an encoded
  // slash in the name of the source, a linked folder and a linked file. The last two names are
  // simply missing, one of them below a file as if that were a folder.
  for (const [folder, name] of [
    ['Claude/imported', '../../../settings.json'],
    ['Claude/imported', '..\\..\\..\\settings.json'],
    ['Claude/imported', join(root, 'settings.json')],
    ['..%2F../memories', 'settings.json'],
    ['Claude/link', 'settings.json'],
    ['Claude/imported', 'link.json'],
    ['Claude/imported', 'b.txt'],
    ['Claude/imported', 'a.txt/b.txt'],
  ] as const) {
    const response = await open(folder, name);
    // The name is compared too, so that a failure tells which case it was.
    expect([name, response.status, await response.json()]).toEqual([name, 404, missing]);
  }
  // A listing answers such folders with an empty list, where opening a file gives a 404.
  expect(await listFiles('Claude/link')).toEqual([]);
  expect(await listFiles('..%2F../x')).toEqual([]);
});

test('a folder in place of a file is a failure, and no memories are no failure', async () => {
  // Here "a" exists but is a folder, so the check for existence passes and the reading fails.
  const { get } = await openSources({ 'Claude/imported/a/b.txt': 'b' });
  expect(await get('/memory-sources/Claude/imported/content/a')).toEqual({
    status: 500,
    body: { error: 'Failed to fetch file content', details: expect.stringContaining('EISDIR') },
  });
  // Without files openSources does not even create the memory folder.
  const empty = await openSources({});
  expect(await empty.get('/memory-sources')).toEqual({ status: 200, body: { sources: [] } });
  expect(await empty.listFiles('Kestrelbay/conversations')).toEqual([]);
});
