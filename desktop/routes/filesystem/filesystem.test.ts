/*
 * Exercises the `/fs` routes over HTTP against one running profile server and checks the results
 * on disk. The server, the project and its workspace are shared by all tests, and so are the files
 * they leave: `run.sh`, `excel.csv` and the `mobile-media` folder are made in one test and used in
 * later ones. The tests therefore have to run in the order in which they stand, and a single one
 * may fail when run alone.
 */
import { existsSync } from 'node:fs';
import { chmod, copyFile, mkdir, open, readFile, stat, symlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import sharp from 'sharp';
import { expect, test } from 'vitest';
import { buildZip } from '#base/archives/build-test-zip.js';
import { hashText } from '#shared/texts/hash-text.js';
import type { TextVersion } from '#shared/texts/text-versions.js';
import { buildTestPdf } from '../../utils/imports/documents/build-test-pdf.js';
import { startProfileServer } from '../projects/test-profile-server.js';

const api = await startProfileServer();
const { profileDir } = api;
const { body: project } = await api.post('/projects/create', { projectName: 'Atlas' });
const workspace = join(profileDir, 'projects', 'atlas');
const projectId: string = project.id;

const images = join(import.meta.dirname, '..', '..', 'utils', 'system', 'images');
const HEIC_PHOTO = join(images, 'fixtures', 'photo.heic');

/**
 * This folder is inside the profile but beside `projects`, so `../../outside` from the workspace
 * leads exactly here. The refusal tests need a real target: a path to nothing would fail even
 * without any check.
 */
const outside = join(profileDir, 'outside');
await mkdir(outside);
await writeFile(join(outside, 'secret.txt'), 'secret');

/**
 * The path is encoded so that backslashes, colons and slashes reach the server unchanged. `more`
 * is appended as it stands and has to bring its own `&`.
 */
const rawPath = (filePath: string, more = '', storage = projectId) =>
  `/fs/raw?projectId=${storage}&filePath=${encodeURIComponent(filePath)}${more}`;

test("the profile's own files exist once one is written", async () => {
  const read = (storage?: string) => api.post('/fs/read', { filePath: 'notes/a.txt', projectId: storage });
  // This has to come before any write to the profile's own files, because it expects that their
  // folder does not exist yet. The write below creates it, along with the `notes` folder.
  expect(await read()).toEqual({ status: 404, body: { error: 'Profile files directory not found' } });
  expect(await api.post('/fs/write', { filePath: 'notes/a.txt', content: 'Grüße' })).toEqual({
    status: 200,
    body: { success: true, message: 'File saved successfully' },
  });
  expect(await readFile(join(profileDir, 'files', 'notes', 'a.txt'), 'utf8')).toBe('Grüße');
  // A missing, an empty and the literal `profile` id all mean the profile's own files. The
  // comparison minds capitals: `Profile` is looked up as a project and not found.
  for (const storage of [undefined, '', 'profile']) expect((await read(storage)).body.content).toBe('Grüße');
  expect(await read('Profile')).toEqual({ status: 404, body: { error: 'Project not found' } });
});

test('of a PDF without words, models can look at the pages', async () => {
  const file = { projectId, filePath: 'scans/letter.pdf' };
  // One page more than the limit: 21 pages are counted, but only 20 pictures are made.
  const pages = Array.from({ length: 21 }, () => 'Ebb');
  await api.post('/fs/write-binary', { ...file, base64: buildTestPdf(pages).toString('base64') });
  const { body } = await api.post('/fs/pdf-pictures', file);
  expect(body).toMatchObject({ pageCount: 21, pictures: { length: 20 } });
  const { filePath, fileSize } = body.pictures[0];
  const picture = await readFile(join(workspace, filePath));
  expect(picture).toHaveLength(fileSize);
  // With a precision of -1, `closeTo` accepts a difference below 5, so the darkest pixel need not
  // be pure black. A blank page would fail here, as its minimum would be near 255.
  const { channels } = await sharp(picture).stats();
  // Black letters on white.
  expect(channels[0]).toMatchObject({ min: expect.closeTo(0, -1), max: 255 });
  // The user has now changed a generated picture. Asking for the pictures again must choose
  // another name for that page and leave the user's text alone.
  await api.post('/fs/write', { projectId, filePath, content: 'Mine' });
  expect((await api.post('/fs/pdf-pictures', file)).body.pictures[0].filePath).not.toBe(filePath);
  expect(await readFile(join(workspace, filePath), 'utf8')).toBe('Mine');
  // The name alone does not make a PDF: the file exists and ends in `.pdf`, yet its content gets
  // it refused with 415.
  await api.post('/fs/write', { projectId, filePath: 'no.pdf', content: 'Not found' });
  expect(await api.post('/fs/pdf-pictures', { projectId, filePath: 'no.pdf' })).toMatchObject({
    status: 415,
    body: { error: 'This is not a PDF file, or it is damaged' },
  });
});

test('a file is replaced as a whole: who reads the old one reads it to its end', async () => {
  const path = join(workspace, 'run.sh');
  await api.post('/fs/write', { projectId, filePath: 'run.sh', content: 'old' });
  // The new content arrives as a new file, so the mode has to be carried over. Without that, a
  // script would lose its right to be executed at the first save.
  await chmod(path, 0o755);
  // The handle is opened before the write and read after it. Writing into the same file in place
  // would cut it to nothing, and the reader would get an empty string instead of `old`.
  const reader = await open(path);
  await api.post('/fs/write', { projectId, filePath: 'run.sh', content: '' });
  expect(await reader.readFile('utf8')).toBe('old');
  await reader.close();
  expect(await readFile(path, 'utf8')).toBe('');
  // The mask drops the bits for the file type, which `mode` holds as well, and leaves the
  // permissions.
  expect((await stat(path)).mode & 0o777).toBe(0o755);
});

test('what two write into one file, the user and a model, is all there', async () => {
  const file = { projectId, filePath: 'plan.md' };
  const query = `?${new URLSearchParams(file)}`;
  // `base` is the hash of the text that the writer started from. Without it, the write goes
  // through whatever the file holds by then.
  const write = (content: string, base?: string) => api.post('/fs/write', { ...file, content, base });
  await write('One');
  await write('One, two', await hashText('One'));
  // This writer also started from `One`, but the file holds `One, two` by now. The hashes differ,
  // so the write is refused with 409 and the next line finds the first writer's text intact.
  expect(await write('One, three', await hashText('One'))).toMatchObject({ status: 409 });
  expect((await api.post('/fs/read', file)).body.content).toBe('One, two');
  // As models write.
  await write('A new plan');
  const { versions } = (await api.get(`/fs/versions${query}`)).body;
  // Only `One, two` was kept, because a write without `base` replaced it. `One` is not among the
  // versions: its successor came with the matching hash, so that writer knew the text it replaced.
  const texts = await Promise.all(
    versions.map(async ({ id }: TextVersion) => (await api.get(`/fs/versions${query}&id=${id}`)).body.text),
  );
  expect(texts).toEqual(['One, two']);
  // The id comes from the request and must not serve as a path: `../plan.md` is answered like an
  // unknown version.
  expect((await api.get(`/fs/versions${query}&id=../plan.md`)).status).toBe(404);
  // Deleting a file ends its history too. A new file of the same name starts with no versions
  // instead of inheriting those of the old one.
  await api.post('/fs/delete', file);
  await write('Another');
  expect((await api.get(`/fs/versions${query}`)).body).toEqual({ versions: [] });
});

// The link itself is in the workspace and its path has no `..` in it, so only resolving the link
// shows that it leads outside.
await symlink(outside, join(workspace, 'way-out'));
const PORTABLE = expect.stringContaining("wouldn't survive a move to a Windows machine");
const ABSOLUTE = 'Absolute, UNC, drive-relative, and device paths are not allowed';

// The rules are those of Windows on whatever system the tests run: a backslash separates folders,
// `C:secret.txt` counts as relative to a drive, and `nul.txt` or a colon in a name is refused. An
// absolute path is refused even when it names the workspace itself, and `.` because these routes
// want a file, not the root.
test.each([
  ['../../outside/secret.txt', 'Path traversal is not allowed'],
  ['a\\..\\..\\b', 'Path traversal is not allowed'],
  ['way-out/secret.txt', 'The canonical target escapes the containment root'],
  [join(outside, 'secret.txt'), ABSOLUTE],
  [join(workspace, 'way-out', 'secret.txt'), ABSOLUTE],
  [workspace, ABSOLUTE],
  ['\\\\server\\share', ABSOLUTE],
  ['C:secret.txt', ABSOLUTE],
  ['images/nul.txt', PORTABLE],
  ['ab:c', PORTABLE],
  ['.', 'The root itself requires explicit authorization'],
])('nothing reaches %j', async (filePath, error) => {
  // All five routes must give the same answer, so a route that skips the shared check shows up
  // here.
  const refusal = { status: 400, body: { error } };
  expect(await api.post('/fs/read', { projectId, filePath })).toEqual(refusal);
  expect(await api.post('/fs/write', { projectId, filePath, content: 'changed' })).toEqual(refusal);
  expect(await api.post('/fs/write-binary', { projectId, filePath, base64: 'AAAA' })).toEqual(refusal);
  expect(await api.post('/fs/delete', { projectId, filePath })).toEqual(refusal);
  expect(await api.get(rawPath(filePath))).toEqual(refusal);
  // The write above carried `changed`, so this would notice a route that answers with a refusal
  // but has written all the same.
  expect(await readFile(join(outside, 'secret.txt'), 'utf8')).toBe('secret');
});

// The three paths have different beginnings and share only their end, `projects/atlas/old.txt`.
// That end must be enough to find the file in today's workspace, even with the separators of
// another system.
test.each([
  join(workspace, 'old.txt'),
  // Where the profile was before it came from another computer.
  'C:\\Kestrelbay\\users\\ann_1\\projects\\atlas\\old.txt',
  '/home/users/ann/Kestrelbay/users/ann_1/projects/atlas/old.txt',
])('the absolute path of an early graph still leads to its file: %s', async (filePath) => {
  await writeFile(join(workspace, 'old.txt'), 'found');
  expect((await api.post('/fs/read', { projectId, filePath })).body).toEqual({ content: 'found' });
});

// Two contrasts are easy to miss. `book-club` is a well-formed id without a project and gives 404,
// while `a b` is refused for its form with 400. An empty `base64` counts as missing, whereas an
// empty `content` is a valid write, as the test with `run.sh` shows.
test.each([
  ['/fs/read', {}, 400, 'filePath is required'],
  ['/fs/read', { projectId, filePath: 'none.txt' }, 404, 'File not found: none.txt'],
  ['/fs/read', { projectId: 'book-club', filePath: 'a.png' }, 404, 'Project not found'],
  [
    '/fs/read',
    { projectId: 'a b', filePath: 'a' },
    400,
    'Identifier must be a safe Windows filename component',
  ],
  ['/fs/write', { projectId, filePath: 'a.txt' }, 400, 'content is required'],
  ['/fs/write-binary', { projectId, filePath: 'a.png', base64: '' }, 400, 'base64 content is required'],
  ['/fs/delete', { projectId, filePath: 'none.txt' }, 404, 'File not found'],
  ['/fs/read-docx', { projectId, filePath: 'run.sh' }, 400, 'File must be a .docx file'],
])('%s with %j answers %i', async (path, request, status, error) => {
  expect(await api.post(path, request)).toEqual({ status, body: { error } });
});

test('a folder is listed with what can be told of each entry', async () => {
  const folder = join(workspace, 'shelf');
  await mkdir(join(folder, 'sub'), { recursive: true });
  await writeFile(join(folder, 'empty.txt'), '');
  // Both this name, with its colon, and the link below are refused by the path policy. The list
  // must still name them, and must not fail because of them.
  await writeFile(join(folder, 'a:b'), 'x');
  await symlink(outside, join(folder, 'link'));
  const { body } = await api.get(`/fs/list?projectId=${projectId}&path=shelf`);
  // The order in which a folder is read is not fixed, so the entries are sorted before they are
  // compared.
  expect(body.items.sort()).toEqual([
    'a:b (Error accessing)',
    expect.stringMatching(/^empty\.txt \(File, 0 bytes, Modified: .+\)$/),
    'link (Error accessing)',
    expect.stringMatching(/^sub \(Directory, Modified: .+\)$/),
  ]);
  expect((await api.get(`/fs/list?projectId=${projectId}`)).body.items.length).toBeGreaterThan(1);
  expect(await api.get(`/fs/list?projectId=${projectId}&path=none`)).toEqual({
    status: 404,
    body: { error: `Directory not found: ${join(workspace, 'none')}` },
  });
  // `run.sh` comes from an earlier test. It exists but is a file, so the answer is 400 and not the
  // 404 of a missing folder.
  expect(await api.get(`/fs/list?projectId=${projectId}&path=run.sh`)).toMatchObject({ status: 400 });
  // No code folder is set.
  expect(await api.get('/fs/list')).toEqual({
    status: 400,
    body: { error: 'Containment root must be an absolute path' },
  });
});

test('a file opened as a page cannot run scripts', async () => {
  await writeFile(join(workspace, 'drawing.svg'), '<svg><script>alert(1)</script></svg>');
  await writeFile(join(workspace, 'page.html'), '<script>alert(1)</script>');
  // The SVG keeps its own type, which an image element needs to show it. HTML is sent as plain
  // bytes, so a browser does not render it as a page.
  for (const [name, type] of [
    ['drawing.svg', 'image/svg+xml'],
    ['page.html', 'application/octet-stream'],
  ]) {
    const { headers } = await api.request(rawPath(name!));
    expect(headers.get('content-type')).toBe(type);
    // `sandbox` without further words forbids scripts even when the SVG is opened by itself, and
    // `nosniff` keeps the browser from guessing HTML behind the neutral type.
    expect(headers.get('content-security-policy')).toBe('sandbox');
    expect(headers.get('x-content-type-options')).toBe('nosniff');
  }
});

test('an image is shown small on request, and as it is when it is small', async () => {
  const draw = (width: number) =>
    sharp({ create: { width, height: 90, channels: 3, background: 'teal' } })
      .png()
      .toBuffer();
  const base64 = (await draw(900)).toString('base64');
  const { body } = await api.post('/fs/write-binary', { projectId, filePath: 'images/wide.png', base64 });
  const path = join(workspace, 'images', 'wide.png');
  expect(body).toMatchObject({ success: true, path, filePath: 'images/wide.png', converted: false });
  expect(body.bytes).toBe((await stat(path)).size);
  await writeFile(join(workspace, 'images', 'small.png'), await draw(90));

  // Gives the declared type next to the format and width of the decoded bytes, so a header that
  // does not fit the image is noticed.
  const readSize = async (address: string) => {
    const response = await api.request(address);
    const { format, width } = await sharp(Buffer.from(await response.arrayBuffer())).metadata();
    return [response.headers.get('content-type'), format, width];
  };
  // The image of 900 pixels comes whole without the flag and as a JPEG of 512 with it. The one of
  // 90 is already smaller than that, so the flag changes neither its format nor its width.
  expect(await readSize(rawPath('images/wide.png'))).toEqual(['image/png', 'png', 900]);
  expect(await readSize(rawPath('images/wide.png', '&thumbnail=1'))).toEqual(['image/jpeg', 'jpeg', 512]);
  expect(await readSize(rawPath('images/small.png', '&thumbnail=1'))).toEqual(['image/png', 'png', 90]);
});

test('a file keeps its bytes, and is read in whatever encoding it has', async () => {
  // `latin1` writes one byte per character, here 0xD6 and 0x80. They are not valid UTF-8, and 0x80
  // is the euro sign only in Windows-1252, so the expected `€` shows which encoding the reader
  // settles on.
  const bytes = Buffer.from('Land;Preis\r\n\xd6sterreich;5 \x80\r\n', 'latin1');
  const file = { projectId, filePath: 'excel.csv' };
  await api.post('/fs/write-binary', { ...file, base64: bytes.toString('base64') });
  // The file on disk keeps the original bytes; decoding happens only when it is read.
  expect(await readFile(join(workspace, 'excel.csv'))).toEqual(bytes);
  expect((await api.post('/fs/read', file)).body.content).toBe('Land;Preis\r\nÖsterreich;5 €\r\n');
});

test('a PDF is read by its words, and only where they are asked for', async () => {
  await writeFile(join(workspace, 'plan.pdf'), buildTestPdf(['Tides']));
  const read = (filePath: string, encoding: string) =>
    api.post('/fs/read', { projectId, filePath, encoding });
  expect((await read('plan.pdf', 'words')).body).toEqual({ content: 'Tides' });
  // An editor would save what it was given.
  expect((await read('plan.pdf', 'utf8')).body.content).toMatch(/^%PDF-/);
  // For a file that is no PDF, `words` gives its ordinary text, decoded as above.
  expect((await read('excel.csv', 'words')).body.content).toMatch(/Österreich/);
  // A header with nothing after it: the file begins like a PDF but cannot be read as one.
  await writeFile(join(workspace, 'cut.pdf'), '%PDF-1.7');
  expect(await read('cut.pdf', 'words')).toEqual({
    status: 415,
    body: { error: 'This is not a PDF file, or it is damaged' },
  });
});

test('a photo that no browser shows is stored as JPEG', async () => {
  const base64 = await readFile(HEIC_PHOTO, 'base64');
  const { body } = await api.post('/fs/write-binary', { projectId, filePath: 'images/IMG.HEIC', base64 });
  // The stored name differs from the requested one, so a caller has to go on with the `filePath`
  // of the answer.
  expect(body).toMatchObject({ success: true, filePath: 'images/IMG.jpg', converted: true });
  expect(await sharp(body.path).metadata()).toMatchObject({ format: 'jpeg', width: 96 });

  const scan = await sharp({ create: { width: 9, height: 9, channels: 3, background: 'red' } })
    .tiff()
    .toBuffer();
  const scanned = { projectId, filePath: 'images/scan.tif', base64: scan.toString('base64') };
  expect((await api.post('/fs/write-binary', scanned)).body.filePath).toBe('images/scan.jpg');

  const damaged = { projectId, filePath: 'images/bad.heic', base64: 'AAAA' };
  expect(await api.post('/fs/write-binary', damaged)).toMatchObject({
    status: 400,
    body: { error: expect.stringMatching(/^HEIC conversion failed/) },
  });
  // A failed conversion must not leave a file under the new name.
  expect(existsSync(join(workspace, 'images', 'bad.jpg'))).toBe(false);
});

test('media folders can be looked at, not written to', async () => {
  // On this route `book-club` names a media folder, while `/fs/read` above took it for a project.
  expect(await api.get(rawPath('1/page.png', '', 'book-club'))).toEqual({
    status: 404,
    body: { error: 'Profile media directory not found' },
  });
  await mkdir(join(profileDir, 'mobile-media'));
  await writeFile(join(profileDir, 'mobile-media', 'a.txt'), 'synced');
  expect((await api.get(rawPath('a.txt', '', 'mobile-media'))).body).toBe('synced');
  expect(await api.get('/fs/locate?projectId=mobile-media&filePath=a.txt')).toEqual({
    status: 200,
    body: { absPath: join(profileDir, 'mobile-media', 'a.txt') },
  });
  expect((await api.get('/fs/status?projectId=mobile-media&filePath=a.txt')).body).toEqual({
    file: { bytes: 6, modifiedAt: expect.stringMatching(/^\d{4}-.*Z$/) },
  });
  // Asking for the status of a missing file is no error: the answer is 200 with `null`.
  expect((await api.get('/fs/status?projectId=mobile-media&filePath=b.txt')).body).toEqual({ file: null });
  const write = { projectId: 'mobile-media', filePath: 'a.txt', content: 'changed' };
  expect(await api.post('/fs/write', write)).toMatchObject({ status: 404 });
});

test('a photo of the phone is shown, also one of a kind that no browser knows', async () => {
  // HEIC content under a `.jpg` name: the server has to go by the bytes, since the name promises a
  // format that is not there.
  await copyFile(HEIC_PHOTO, join(profileDir, 'mobile-media', 'beach.jpg'));
  for (const size of ['', '&thumbnail=1']) {
    const shown = await api.request(rawPath('beach.jpg', size, 'mobile-media'));
    expect(shown.headers.get('content-type')).toBe('image/jpeg');
    const photo = sharp(await shown.arrayBuffer());
    // The photo is 96 pixels wide, below the thumbnail limit of 512, so both sizes expect the same
    // width.
    expect(await photo.metadata()).toMatchObject({ format: 'jpeg', width: 96 });
  }
});

test('a folder is neither served nor deleted', async () => {
  await mkdir(join(workspace, 'folder'));
  expect(await api.get(rawPath('folder'))).toEqual({ status: 500, body: '' });
  expect(await api.post('/fs/delete', { projectId, filePath: 'folder' })).toEqual({
    status: 400,
    body: { error: 'Cannot delete directories, only files' },
  });
  await writeFile(join(workspace, 'folder', 'a.txt'), '');
  expect(await api.post('/fs/delete', { projectId, filePath: 'folder/a.txt' })).toEqual({
    status: 200,
    body: { success: true, deleted: 'folder/a.txt' },
  });
  expect(existsSync(join(workspace, 'folder', 'a.txt'))).toBe(false);
});

const DOCUMENT = 'word/document.xml';

// In the first case, runs join without a space, two empty paragraphs leave one blank line, and
// `w:tabs` among the properties adds no tab while `w:tab` does. Entities are decoded once:
// `&amp;lt;` becomes `&lt;`, not `<`. In a table, tabs part the cells, line breaks the rows and
// spaces the paragraphs of a cell. A million `<` would stall a pattern that starts over at each of
// them. The last archive only claims to be huge, so its declared size must be enough to refuse it.
test.each([
  {
    title: 'keeps paragraphs, breaks and characters',
    part: {
      name: DOCUMENT,
      content:
        '<w:p><w:pPr><w:tabs/></w:pPr><w:r><w:t>One</w:t></w:r><w:r><w:t>Two</w:t></w:r></w:p><w:p/><w:p/>' +
        '<w:p w:id="1"><w:t>a &amp;lt; b &#38; &#x1F30A;</w:t><w:br/><w:tab/><w:t>c</w:t></w:p>',
    },
    text: 'OneTwo\n\na &lt; b & 🌊\n\tc',
  },
  {
    title: 'keeps the rows of a table together',
    part: {
      name: DOCUMENT,
      content:
        '<w:tbl><w:tr><w:tc><w:tcPr/><w:p>Port</w:p></w:tc><w:tc><w:p>High</w:p></w:tc></w:tr>' +
        '<w:tr><w:tc><w:p>Hull</w:p><w:p>UK</w:p></w:tc><w:tc><w:p>12</w:p></w:tc></w:tr></w:tbl><w:p>End</w:p>',
    },
    text: 'Port\tHigh\nHull UK\t12\n\nEnd',
  },
  {
    title: 'does not hang at a malformed document',
    part: { name: DOCUMENT, content: '<'.repeat(1_000_000) },
    text: expect.any(String),
  },
  {
    title: 'is missing in an archive of another kind',
    part: { name: 'word/styles.xml' },
    status: 415,
    error: 'word/document.xml not found in .docx file',
  },
  {
    title: 'is not read when it would fill the memory',
    part: { name: DOCUMENT, content: 'a', claims: { uncompressedSize: 2_000_000_000 } },
    status: 400,
    error: 'The document is too large to read.',
  },
])('the text of a Word document $title', async ({ part, text, status = 200, error }) => {
  // The extension in capitals is deliberate: `.DOCX` must be accepted too. Each case overwrites
  // the same file.
  await writeFile(join(workspace, 'letter.DOCX'), buildZip([part]));
  const answer = await api.post('/fs/read-docx', { projectId, filePath: 'letter.DOCX' });
  expect(answer).toEqual({ status, body: error ? { error } : { success: true, content: text, text } });
});
