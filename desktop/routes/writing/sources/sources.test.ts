/*
 * Tests the routes that bring texts in (web pages, uploads, library documents, sitemaps) and the
 * one that publishes a draft to the notebook. One test server is shared by all of them. Outside
 * sites are imitated by `web`, which maps a path to a function that gives the answer, and is
 * emptied before each test. Library documents, pieces and notebook pages are not cleared here, so
 * the tests rely on the ids they create.
 */
import { gzipSync } from 'node:zlib';
import { beforeEach, expect, test } from 'vitest';
import { buildZip } from '#base/archives/build-test-zip.js';
import { buildTestPdf } from '../../../utils/imports/documents/build-test-pdf.js';
import { storeDocument } from '../../../utils/knowledge/ingested-documents/library-files.js';
import { startWriting } from '../writing-test-server.js';

const writing = await startWriting();
const { createPiece, post, patch, request, web } = writing;

const HTML = { 'content-type': 'text/html; charset=utf-8' };
/**
 * 78 characters with the blank at its end: enough for a source, which needs 20, but too short for
 * a sample, which needs 100.
 */
const LINE = 'The boats come back with the evening tide, and the harbour fills with voices. ';

async function upload(path: string, name: string, content: Buffer | string) {
  const form = new FormData();
  // The field must be called `file`, the name under which the upload parser looks for it.
  form.set('file', new File([content as BlobPart], name));
  const response = await request(path, { method: 'POST', body: form });
  return { status: response.status, body: await response.json() };
}

beforeEach(() => {
  // The keys are deleted one by one because `web` is the server's own object, which the tests only
  // borrow.
  for (const path of Object.keys(web)) delete web[path];
});

test('a web page shows how somebody writes, without its menus', async () => {
  const menu = '<nav><a href="/">Home</a><a href="/shop">Shop</a></nav>';
  // Twenty lines make 1,560 characters, well over the minimum, so the menu is the only thing that
  // has to go.
  const page = `<title>Tides</title>${menu}<article><h1>Tides</h1><p>${LINE.repeat(20)}</p></article>`;
  web['/post'] = () => ({ headers: { ...HTML, 'content-encoding': 'gzip' }, body: gzipSync(page) });
  // The blanks around the address are trimmed, but its capitals come back unchanged in
  // `sourceUrl`.
  const { body } = await post('/content/tone-profiles/parse-url', { url: ' HTTPS://blog.org/post ' });
  expect(body).toMatchObject({ title: 'Tides', sourceUrl: 'HTTPS://blog.org/post' });
  expect(body.content).toContain('evening tide');
  expect(body.content).not.toContain('Shop');
});

// Each row gives the address, what `/x` answers, and the expected status and body. `/missing` is
// never set up and therefore answers 404, which the route reports as 502. A body without a content
// type is refused, unlike for a sitemap, and the long one is a single byte over 5 MiB.
test.each([
  ['ftp://a.org/', {}, 400, { error: 'url must start with http:// or https://' }],
  ['https://127.0.0.1/', {}, 400, { code: 'DESTINATION_BLOCKED' }],
  ['https://a.org/missing', {}, 502, { error: expect.stringContaining('HTTP 404') }],
  ['https://a.org/x', { body: LINE }, 415, {}],
  ['https://a.org/x', { headers: HTML, body: '<p>Hi</p>' }, 422, {}],
  ['https://a.org/x', { headers: HTML, body: 'x'.repeat(5 * 2 ** 20 + 1) }, 413, { code: 'BODY_TOO_LARGE' }],
])('%s with %.50j gives no sample', async (url, answer, status, body) => {
  web['/x'] = () => ({ body: '', ...answer });
  expect(await post('/content/tone-profiles/parse-url', { url })).toMatchObject({ status, body });
});

/**
 * The smallest archive that the Word reader accepts here: one entry, `word/document.xml`, with one
 * paragraph.
 */
const WORD = buildZip([{ name: 'word/document.xml', content: `<w:p><w:t>${LINE}</w:t></w:p>` }]);

// The bytes of "käse.txt" are Latin-1 and not valid UTF-8, yet the umlaut has to survive. Two rows
// lie just past a limit: 100,001 characters are cut and flagged, while 10 MiB and one byte are
// refused by the upload parser. "no archive" and "x" show that a fitting extension does not make
// up for the wrong content.
test.each<[string, string | Buffer, number, object]>([
  ['Notes.MD', `${LINE}\r\nmore`, 200, { title: 'Notes', content: `${LINE}\nmore`, truncated: false }],
  [
    'käse.txt',
    Buffer.from(`K\xE4se, ${LINE}`, 'latin1'),
    200,
    { title: 'käse', content: `Käse, ${LINE.trim()}` },
  ],
  ['long.txt', 'x'.repeat(100_001), 200, { truncated: true, originalLength: 100_001 }],
  ['a.docx', WORD, 200, { title: 'a', content: LINE.trim(), filename: 'a.docx' }],
  ['a.docx', 'no archive', 415, { error: expect.stringContaining('document.xml') }],
  ['a.pdf', buildTestPdf([LINE]), 200, { content: LINE.trim() }],
  ['scan.pdf', buildTestPdf(['']), 422, { error: expect.stringContaining('OCR') }],
  [
    'a.pdf',
    'x',
    415,
    { error: expect.stringMatching(/^Failed to extract text from PDF: This is not a PDF/) },
  ],
  ['a.rtf', LINE, 415, { error: 'Unsupported file type. Use .txt, .md, .docx, or .pdf.' }],
  ['a.txt', 'short', 422, {}],
  ['a.txt', 'x'.repeat(10 * 2 ** 20 + 1), 413, { error: 'File exceeds the upload size limit.' }],
])('%s as a source is answered %3$i', async (name, content, status, body) => {
  expect(await upload('/content/sources/from-file', name, content)).toMatchObject({ status, body });
});

// The same Word file is accepted as a source but refused as a sample.
test('only plain texts are samples', async () => {
  const path = '/content/tone-profiles/parse-document';
  // Two lines, trimmed, are 155 characters and pass the minimum of 100.
  const sample = LINE.repeat(2).trim();
  // The title keeps its extension here, whereas a source made from a file loses it.
  expect((await upload(path, 'a.md', sample)).body).toEqual({
    title: 'a.md',
    filename: 'a.md',
    content: sample,
  });
  expect(await upload(path, 'a.docx', WORD)).toMatchObject({ status: 415 });
  // One character below the minimum.
  expect(await upload(path, 'a.txt', 'x'.repeat(99))).toMatchObject({ status: 422 });
});

test('a document of the library becomes a source', async () => {
  // Without an argument the id is `undefined`, which JSON leaves out, so the request arrives
  // without the field.
  const take = (documentId?: string) => post('/content/sources/from-ingested', { documentId });
  expect(await take()).toMatchObject({ status: 400 });
  // Nothing is stored yet, so the answer speaks of the empty library and not of the id.
  expect(await take('a')).toMatchObject({
    status: 404,
    body: { error: expect.stringMatching(/^No ingested/) },
  });
  const store = (id: string, safeFilename: string, fullText: string) =>
    storeDocument(
      writing.memoryPath,
      { id, safeFilename, sourceName: `${id}.pdf`, title: `Käse ${id}`, wordCount: id.length } as never,
      { content: { fullText } },
    );
  // The umlaut in the file name checks that such names are found again, and the leading blank that
  // the text is trimmed.
  await store('a', 'Käse-a', ` ${LINE}`);
  await store('empty', 'empty', ' ');
  // The stored entry has no `documentType`; JSON drops the undefined value, so `toEqual` holds
  // without it.
  expect((await take('a')).body).toEqual({
    success: true,
    source: { type: 'text', label: 'Käse a', content: LINE.trim(), sourceUrl: null },
    meta: {
      id: 'a',
      sourceName: 'a.pdf',
      wordCount: 1,
      truncated: false,
      originalLength: LINE.trim().length,
    },
  });
  expect(await take('empty')).toMatchObject({ status: 422 });
  expect((await take('b')).body.error).toBe('Document not found (id: b)');
});

test('the pages of a site are kept with the piece', async () => {
  const { id } = await createPiece({ sitemapUrl: 'https://mine.org/sitemap.xml' });
  const refresh = () => post(`/content/pieces/${id}/refresh-sitemap`);
  // `index % 600` lists each address twice: 1,200 entries hold 600 distinct pages, of which 500
  // are kept.
  const pages = Array.from({ length: 1200 }, (_, index) => `<loc>https://mine.org/page-${index % 600}</loc>`);
  web['/sitemap.xml'] = () => ({ body: `<urlset>${pages.join('')}</urlset>` });
  const { body } = await refresh();
  expect(body).toMatchObject({ totalDiscovered: 600, stored: 500 });
  const { sitemapPages, sitemapLastFetchedAt } = await writing.readPiece(id);
  expect(sitemapPages).toHaveLength(500);
  expect(sitemapPages[1]).toEqual({ url: 'https://mine.org/page-1', title: 'Page 1' });
  expect(sitemapLastFetchedAt).toBeTruthy();

  // An index, an empty list, a wrong content type and a refused fetch, in this order.
  for (const [answer, status] of [
    [{ body: '<sitemapindex><loc>https://mine.org/a.xml</loc></sitemapindex>' }, 422],
    [{ body: '<urlset/>' }, 422],
    [{ body: '', headers: HTML }, 415],
    [{ body: '', status: 403 }, 502],
  ] as const) {
    web['/sitemap.xml'] = () => answer;
    expect(await refresh()).toMatchObject({ status });
  }
  // None of the four failed refreshes may have touched the pages of the first one.
  expect((await writing.readPiece(id)).sitemapPages).toHaveLength(500);
});

test('pages of a site that the piece has left meanwhile are not kept', async () => {
  const { id } = await createPiece({ sitemapUrl: 'https://mine.org/sitemap.xml' });
  let change: Promise<unknown> | undefined;
  // The address is changed while the sitemap is being fetched, and `waitFor` gets that change so
  // that it is done before the answer arrives.
  web['/sitemap.xml'] = () => {
    change = patch(`/content/pieces/${id}`, { sitemapUrl: 'https://other.org/sitemap.xml' });
    return { body: '<loc>https://mine.org/a</loc>', waitFor: change };
  };
  expect(await post(`/content/pieces/${id}/refresh-sitemap`)).toMatchObject({ status: 409 });
  expect((await writing.readPiece(id)).sitemapPages).toEqual([]);
});

test('each publishing makes a page of its own in the notebook', async () => {
  const { id } = await createPiece({ draft: 'They come and go.' });
  const publish = (domain?: string) => post(`/content/pieces/${id}/publish-to-notebook`, { domain });
  // The piece has no title and the domain is blank, so both fallbacks are used: "Untitled blog"
  // with the day, and "Writing".
  const first = (await publish(' ')).body;
  expect(first.page.title).toBe(`Untitled blog — ${new Date().toLocaleDateString()}`);
  await patch(`/content/pieces/${id}`, { title: 'Tides' });
  const second = (await publish('Sea')).body;
  // After two publishings the piece points to the later page.
  expect(second.piece.publishedNotebookPageId).toBe(second.page.id);
  const pages = await writing.notebookManager.listPages('anna');
  // Both pages must exist, in whatever order they are listed; the second has not replaced the
  // first.
  expect(pages.map(({ title, breadcrumb }) => [breadcrumb.domain, title])).toEqual(
    expect.arrayContaining([
      ['Writing', first.page.title],
      ['Sea', 'Tides'],
    ]),
  );
  // The draft has no headline, so nothing is cut from its start.
  expect(await writing.notebookManager.getPage('anna', second.page.id)).toMatchObject({
    content: 'They come and go.',
  });
});
