/*
 * Sends archives, PDFs and a folder of Markdown files through the OneNote routes and looks at what
 * lands in the profile folder. Shell scripts play the part of the exporter. The server, its
 * settings and its folders are shared by all the tests, which therefore lean on their order: an
 * exporter that one test sets stays set until another changes it.
 */
import { chmod, mkdir, readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { buildZip } from '#base/archives/build-test-zip.js';
import { startTestServer } from '../../server/test-server.js';
import { getNotebookName } from '../../utils/imports/onenote/onenote-folders.js';

const api = await startTestServer();
const memories = join(api.profileDir, 'memories');
const uploads = join(memories, 'external', 'onenote');

/**
 * Appends each file under the same field name, which is how a form carries several files at once.
 */
async function upload(path: string, field: string, files: [name: string, content: Buffer | string][]) {
  const form = new FormData();
  for (const [name, content] of files) {
    form.append(field, new Blob([new Uint8Array(Buffer.from(content as string))]), name);
  }
  const response = await api.request(path, { method: 'POST', body: form });
  return { status: response.status, body: await response.json() };
}

/**
 * Four entries: a folder, a page, a file of another kind, and a path that climbs out of the target
 * folder.
 */
const NOTEBOOK = buildZip([
  { name: 'Boats/' },
  { name: 'Boats/Canoe.one', content: 'page' },
  { name: 'Boats/notes.txt', content: 'more' },
  { name: '../outside.one', content: 'evil' },
]);

// Without their ending these names are "My Notes", "../x", ".", ".." and nothing. No result may
// contain a slash or be a dot name, as it becomes a folder; where nothing usable is left,
// "OneNote" takes its place.
test.each([
  ['My Notes.ZIP', 'My Notes'],
  ['../x.zip', '__x'],
  ['..zip', 'OneNote'],
  ['...zip', '_'],
  ['.zip', 'OneNote'],
])('an archive named %j holds the notebook %j', (archive, notebook) => {
  expect(getNotebookName(archive)).toBe(notebook);
});

test('a notebook is unpacked beside the memories, and nowhere else', async () => {
  const { status, body } = await upload('/import-onenote-zip', 'zip', [['Boathouse.zip', NOTEBOOK]]);
  const folder = join(uploads, 'Boathouse');
  // The total of 4 counts every entry of the archive. Only Canoe.one and notes.txt are extracted,
  // and of these only the .one file is indexed as a page.
  expect({ status, body }).toEqual({
    status: 200,
    body: {
      indexed: 1,
      total: 4,
      notebook: 'Boathouse',
      extractedPath: folder,
      extractedFiles: 2,
      markdownPath: null,
    },
  });
  expect(await readFile(join(folder, 'Boats', 'Canoe.one'), 'utf8')).toBe('page');
  // The archive is kept next to its folder. The exact list holds because no earlier test has put
  // anything here.
  expect((await readdir(uploads)).sort()).toEqual(['Boathouse', 'Boathouse.zip']);
  const [month = ''] = await readdir(join(memories, 'global'));
  const index = JSON.parse(await readFile(join(memories, 'global', month), 'utf8'));
  expect(index).toMatchObject({ type: 'onenote_index', tags: ['source:onenote', 'format:zip', 'index'] });
  expect(JSON.parse(index.content)).toMatchObject({ totalFiles: 4, pageFiles: ['Boats/Canoe.one'] });
  // What the upload left under its temporary name.
  expect((await readdir(api.profileDir)).filter((name) => name.endsWith('.tmp'))).toEqual([]);
});

test('the pages that an exporter writes are remembered', async () => {
  const exporter = join(api.host.dataRoot, 'exporter');
  // Writes to a relative path, so the pages are found only if the exporter is started inside its
  // output folder. The ending in capitals checks that .MD counts as Markdown too.
  await writeFile(exporter, '#!/bin/sh\nmkdir Boats; echo "Green, five metres" > Boats/Canoe.MD\n');
  await chmod(exporter, 0o755);
  await api.host.settings.saveSettings({ onenoteAutoConvert: true, onenoteMdExporterPath: exporter });
  const { body } = await upload('/import-onenote-zip', 'zip', [['Boathouse.zip', NOTEBOOK]]);
  expect(body.markdownPath).toBe(join(memories, 'external', 'onenote_md', 'Boathouse'));
  const pages = join(memories, 'Notes', 'Imported', 'OneNote');
  // The memory need not be on disk when the upload is answered, hence the retries. Until a page
  // matches, the name is empty and reading the folder itself fails, which counts as one more
  // failed try.
  await vi.waitFor(async () => {
    const [page = ''] = (await readdir(pages, { recursive: true })).filter((name) => /canoe/i.test(name));
    const memory = JSON.parse(await readFile(join(pages, page), 'utf8'));
    expect(memory).toMatchObject({
      content: 'Green, five metres\n',
      tags: ['source:onenote', 'converted:markdown', 'source_document:Boathouse', 'path:Boats/Canoe.MD'],
    });
  });
});

// An exit code other than 0 is a failure, and a clean exit without any file is told apart from it.
// With exec, sleep takes the place of the shell, so a stop reaches it directly and leaves no child
// behind.
test.each([
  ['exit 3', 'failed'],
  ['exit 0', 'no-pages'],
  ['exec sleep 600', 'stopped'],
])('an exporter that does %j is told of', async (script, conversionProblem) => {
  const exporter = join(api.host.dataRoot, 'poor-exporter');
  await writeFile(exporter, `#!/bin/sh\n${script}\n`);
  await chmod(exporter, 0o755);
  await api.host.settings.saveSettings({ onenoteAutoConvert: true, onenoteMdExporterPath: exporter });
  // Not awaited yet: the sleeping exporter holds the answer back until the stop below is sent.
  const answer = upload('/import-onenote-zip', 'zip', [[`${conversionProblem}.zip`, NOTEBOOK]]);
  if (conversionProblem === 'stopped') {
    // The output folder is the sign that the conversion has got under way; a stop sent before that
    // could come too early.
    const folder = join(memories, 'external', 'onenote_md', 'stopped');
    await vi.waitFor(() => readdir(folder));
    await api.post('/errands/notebook-exporter/stop');
  }
  // In all three cases the unpacked notebook survives the failed conversion.
  expect((await answer).body).toMatchObject({ conversionProblem, extractedFiles: 2 });
});

test('of several PDFs, one that cannot be kept is told, and the others are there', async () => {
  // A folder already bears the name that the second PDF needs, so that file cannot be moved into
  // place.
  await mkdir(join(uploads, 'bad.pdf'), { recursive: true });
  const pdfs: [string, string][] = ['a.pdf', 'bad.pdf', 'b.pdf'].map((name) => [name, '%PDF-']);
  const { body } = await upload('/import-onenote-pdfs', 'files', pdfs);
  expect(body).toEqual({
    imported: 2,
    total: 3,
    results: ['a.pdf', 'b.pdf'].map((file) => ({ file, ok: true, id: expect.any(String) })),
    errors: [{ file: 'bad.pdf', error: expect.any(String) }],
  });
  expect(await readFile(join(uploads, 'b.pdf'), 'utf8')).toBe('%PDF-');
  // Only two entries: the PDF that could not be kept has not reached the library either.
  expect((await api.get('/list-ingested-documents')).body.documents).toMatchObject([
    { sourceName: 'a.pdf', documentType: 'onenote_pdf', userTags: ['source:onenote', 'format:pdf'] },
    { sourceName: 'b.pdf' },
  ]);
});

// The first takes the plain name, the second differs in content and gets eight hex digits added,
// and the third equals the first and adds nothing.
test('two PDFs of one name are both kept, and the same one only once', async () => {
  const texts = ['%PDF-1', '%PDF-2', '%PDF-1'];
  await upload(
    '/import-onenote-pdfs',
    'files',
    texts.map((text): [string, string] => ['Notes.pdf', text]),
  );
  const names = (await readdir(uploads)).filter((name) => name.startsWith('Notes')).sort();
  expect(names).toEqual([expect.stringMatching(/^Notes-[\da-f]{8}\.pdf$/), 'Notes.pdf']);
});

test('two notebooks of one name are both kept, also when they come at once', async () => {
  // Earlier tests left an exporter switched on, which would otherwise run for these uploads too.
  await api.host.settings.saveSettings({ onenoteAutoConvert: false });
  const archives = ['mine', 'yours'].map((content) => buildZip([{ name: 'Quick Notes.one', content }]));
  const send = (archive: Buffer) => upload('/import-onenote-zip', 'zip', [['Shared.zip', archive]]);
  const answers = await Promise.all(archives.map(send));
  // The second archive once more, now on its own: it must lead to a folder with the same notes
  // without adding another copy.
  answers.push(await send(archives[1]!));
  const readNotes = ({ body }: { body: { extractedPath: string } }) =>
    readFile(join(body.extractedPath, 'Quick Notes.one'), 'utf8');
  expect(await Promise.all(answers.map(readNotes))).toEqual(['mine', 'yours', 'yours']);
  // Two archives and two folders for three uploads.
  expect((await readdir(uploads)).filter((name) => name.startsWith('Shared'))).toHaveLength(4);
});

test('a folder of Markdown files becomes pages of the notebook, told step by step', async () => {
  const root = join(api.host.dataRoot, 'Exports', 'Boathouse');
  await mkdir(join(root, 'Boats'), { recursive: true });
  await writeFile(join(root, 'Boats', 'Canoe.md'), 'Green, five metres');
  // The blanks around the path show that it is trimmed before use.
  const { body } = await api.post('/onenote/index-markdown-folder', { root: ` ${root} ` });
  // Each event is a "data: " line followed by an empty line, so splitting at the empty lines
  // yields one JSON text per event.
  const events = body.split('\n\n').filter(Boolean);
  const [first, ...others] = events.map((event: string) => JSON.parse(event.replace('data: ', '')));
  expect(first).toEqual({ type: 'discovery-start' });
  expect(others.at(-1)).toMatchObject({ type: 'done', count: 1, errors: [] });
});

// These come as plain JSON answers, also from the route that otherwise streams events, since it
// checks the path before the stream begins.
test.each([
  ['/import-onenote-pdfs', {}, 400, 'No PDF files uploaded'],
  ['/import-onenote-zip', {}, 400, 'No ZIP uploaded'],
  ['/onenote/index-markdown-folder', { root: ' ' }, 400, 'root path required'],
  ['/onenote/index-markdown-folder', { root: '/no/such/folder' }, 400, 'path does not exist'],
])('%s refuses %j', async (path, body, status, error) => {
  expect(await api.post(path, body)).toEqual({ status, body: { error } });
});

// The upload is accepted by its route but cannot be read as an archive, and its name must not
// remain among the kept ones.
test('what is no archive leaves nothing behind', async () => {
  const { status } = await upload('/import-onenote-zip', 'zip', [['broken.zip', 'PK?']]);
  expect(status).toBe(500);
  expect(await readdir(uploads)).not.toContain('broken.zip');
});
