/*
 * Checks how documents enter the library, what is stored of them, and how they are found, hidden,
 * renamed, deleted and restored, all through a running test server with a fake model provider.
 * Settings and provider are reset before each test, but the library is not emptied. Documents
 * therefore pile up from test to test: the first test has to run while there are none, and later
 * ones look at the end of the list or search by a name of their own.
 */
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { buildZip } from '#base/archives/build-test-zip.js';
import { startTestServer } from '../../server/test-server.js';
import { startFakeProvider } from '../../testing/fake-provider.js';
import { buildTestPdf } from '../../utils/imports/documents/build-test-pdf.js';

const provider = await startFakeProvider();
afterAll(provider.stop);
// Set before the server starts, so code that reads it at the start also meets the fake provider.
vi.stubEnv('OPENAI_BASE_URL', provider.baseUrls.openai);
const api = await startTestServer();
const library = join(api.profileDir, 'memories', 'ingested-documents');
const indexFile = join(library, 'documents_index.json');

// A test that needs the model saves its own key first. Without the reset, that key and the replies
// would carry over into the next test.
beforeEach(async () => {
  await api.host.settings.saveSettings({ openaiApiKey: '', redactPII: false });
  provider.reset();
});

/**
 * Three words over two lines with a Windows line end; the word counts below rest on this.
 */
const NOTE = { content: 'Ropes\r\nand nets', sourceName: 'My Report.final.txt', contentNature: 'reference' };
/**
 * Fields replace those of NOTE. One set to undefined vanishes from the JSON, which is how a
 * missing field is tested.
 */
const addNote = (fields: object = {}) => api.post('/ingest-document', { ...NOTE, ...fields });

/**
 * Sends a file as a browser form would. No content type is set by hand, since fetch has to add the
 * boundary of the form itself.
 */
async function upload(path: string, name: string, content: Buffer | string, fields: object = {}) {
  const form = new FormData();
  for (const [key, value] of Object.entries(fields)) form.append(key, value);
  // The cast just picks one signature of Buffer.from, which takes texts and buffers alike.
  form.append('file', new Blob([new Uint8Array(Buffer.from(content as string))]), name);
  const response = await api.request(path, { method: 'POST', body: form });
  return { status: response.status, body: await response.json() };
}

/**
 * Reads the files on disk, not the answers of the server, so the tests see what was really stored.
 * The returned read opens the file that belongs to an entry of the index.
 */
async function readLibrary() {
  const { documents } = JSON.parse(await readFile(indexFile, 'utf8'));
  const read = async ({ safeFilename }: { safeFilename: string }) =>
    JSON.parse(await readFile(join(library, `${safeFilename}.json`), 'utf8'));
  return { documents, read };
}

test('before the first document the library is empty', async () => {
  expect(await api.get('/list-ingested-documents')).toMatchObject({
    status: 200,
    body: { success: true, documents: [], totalDocuments: 0, indexVersion: '1.0.0' },
  });
  // An unknown name is no error; it gives an empty list of chunks.
  expect((await api.post('/get-document-chunks', { sourceName: 'x' })).body.chunks).toEqual([]);
});

test('a document is kept whole, with what a model makes of its beginning', async () => {
  await api.host.settings.saveSettings({ openaiApiKey: 'sk-test', redactPII: true });
  // The summary has an empty line inside, and the tags have stray spaces and a comma at the end.
  // Two tags and both paragraphs must come out of it.
  provider.reply('SUMMARY:\nAll about ropes.\n\nAnd nets.\n\nTAGS:\n sea, knots ,');
  // One address and 24,000 times the word make the 24,001 words expected below.
  const content = `anna@example.org ${'rope '.repeat(24_000)}`;
  const { status, body } = await addNote({ content, tags: ['boat'], documentSummary: 'Mine' });
  expect({ status, body }).toMatchObject({
    status: 201,
    body: {
      message: "Document 'My Report.final.txt' ingested successfully with layered approach.",
      wordCount: 24_001,
      aiTagsGenerated: 2,
      aiSummaryGenerated: true,
      entriesCreated: 1,
      safeFilename: `MyReport.final-${body.documentId}`,
    },
  });
  const [request] = provider.requests;
  expect(request).toMatchObject({ provider: 'openai', model: 'gpt-5.6-luna' });
  const sent = JSON.stringify(request!.body);
  // What leaves for the provider has the address replaced, though the stored text keeps it.
  expect(sent).toContain('[EMAIL 1]');
  // At most 10,000 of the 24,000 repetitions may be sent, so the model sees a beginning and not
  // the whole.
  expect(sent.match(/rope /g)!.length).toBeLessThan(10_001);

  const { documents, read } = await readLibrary();
  expect(documents[0]).toMatchObject({
    title: 'My Report.final',
    userTags: ['boat'],
    aiGeneratedTags: ['sea', 'knots'],
    aiSummary: 'All about ropes.\n\nAnd nets.',
    projectId: null,
    documentPath: `memories/ingested-documents/${body.safeFilename}.json`,
  });
  // The full text is stored as it came, with the address and without any cut.
  expect((await read(documents[0])).content).toMatchObject({ fullText: content, structure: 'single_piece' });
  expect(JSON.stringify((await api.get('/usage/list')).body)).toContain('document-ingestion-analysis');

  const { body: layers } = await api.post('/get-document-chunks', { sourceName: 'My Report.final' });
  // The user's summary carries the user's tags, the model's summary carries the model's, and the
  // original carries both.
  expect(layers.chunks.map(({ type, tags }: { type: string; tags: string[] }) => [type, tags])).toEqual([
    ['document_summary', ['boat']],
    ['document_ai_summary', ['sea', 'knots']],
    ['document_original', ['boat', 'sea', 'knots']],
  ]);
  // The snippet is the first 200 characters followed by three dots, while fullContent stays whole.
  expect(layers.chunks[2]).toMatchObject({
    fullContent: content,
    contentSnippet: `${content.slice(0, 200)}...`,
  });
});

test('a document that is added again takes its earlier place, and nothing is lost', async () => {
  const { body: first } = await addNote({ sourceName: 'a/b:c.txt' });
  await addNote({ sourceName: 'other.txt' });
  const { body: second } = await addNote({ sourceName: 'a/b:c.txt' });
  // Two different texts under one name arrive at the same time. Both must be listed, so neither
  // update of the index may overwrite the other.
  await Promise.all(['one two', 'one two three'].map((content) => addNote({ content, sourceName: 'd.txt' })));
  // The dot in this name starts no file ending, so the title has to stay complete.
  await addNote({ sourceName: "George A. Romero's films" });
  const { documents } = await readLibrary();
  // The repeated document stands before other.txt, although its second copy was added later.
  expect(documents.slice(-5)).toMatchObject([
    { id: second.documentId, title: 'a/b:c', wordCount: 3, aiSummary: '', aiGeneratedTags: [] },
    { sourceName: 'other.txt' },
    { sourceName: 'd.txt' },
    { sourceName: 'd.txt' },
    { title: "George A. Romero's films" },
  ]);
  // Slash and colon cannot stay in a file name, so 'a/b:c.txt' becomes 'abc' followed by the id.
  expect(first.safeFilename).toBe(`abc-${first.documentId}`);
  // The file of the first copy is still there after the second was added.
  expect(await readdir(library)).toContain(`${first.safeFilename}.json`);

  const read = (body: object) => api.post('/get-document-chunks', { sourceName: 'd', ...body });
  // Neither document has a summary, so each of the two gives a single chunk.
  expect((await read({})).body.chunks).toHaveLength(2);
  // The phrase is trimmed, and upper or lower case makes no difference.
  expect((await read({ chunkQuery: ' THREE ' })).body.chunks).toMatchObject([
    { fullContent: 'one two three' },
  ]);
  // No chunk holds this word, so all are returned instead of none.
  expect((await read({ chunkQuery: 'four' })).body.chunks).toHaveLength(2);
  expect((await read({ maxChunks: 1 })).body.chunks).toHaveLength(1);
  // Half a chunk is rounded down to 0, and the answer is empty.
  expect((await read({ maxChunks: 0.5 })).body.chunks).toHaveLength(0);
  // A limit given as text is ignored in favour of the default.
  expect((await read({ maxChunks: '1' })).body.chunks).toHaveLength(2);
});

test('a provider that is slow holds no document back, and its summary is added when it comes', async () => {
  await api.host.settings.saveSettings({ openaiApiKey: 'sk-test' });
  // The provider keeps its reply back until answer is called, so the document has to be stored
  // without it.
  const answer = provider.hold('SUMMARY:\nLate but good.\n\nTAGS:\nsea');
  const { status, body } = await addNote({ sourceName: 'slow.txt' });
  expect({ status, body }).toMatchObject({ status: 201, body: { aiSummaryGenerated: false } });
  const find = async () => (await readLibrary()).documents.at(-1);
  expect(await find()).toMatchObject({ id: body.documentId, aiSummary: '' });
  answer();
  // The summary arrives after the request was answered, so the index is read repeatedly until it
  // is there.
  await expect
    .poll(find)
    .toMatchObject({ id: body.documentId, aiSummary: 'Late but good.', aiGeneratedTags: ['sea'] });
});

// The two texts differ in a single character, the hour. The same text in a project counts as
// another document, while the fourth call repeats the second, so three remain.
test('only the same text is the same document', async () => {
  const add = (content: string, fields = {}) => addNote({ content, sourceName: '議事録.txt', ...fields });
  const { id: projectId } = (await api.post('/projects/create', { projectName: 'Harbour' })).body;
  await add('会議は三時に始まります。');
  await add('会議は五時に始まります。');
  await add('会議は三時に始まります。', { projectId });
  await add('会議は五時に始まります。');
  const { chunks } = (await api.post('/get-document-chunks', { sourceName: '議事録.txt' })).body;
  expect(chunks.map(({ fullContent }: { fullContent: string }) => fullContent)).toEqual([
    '会議は三時に始まります。',
    '会議は五時に始まります。',
    '会議は三時に始まります。',
  ]);
});

test('the same file from a Mac, which writes its name in another form, is the same document', async () => {
  // Both names look alike, but the first has Ü as one character and the second has U followed by a
  // combining mark. They must be treated as the same name.
  const names = ['Übung', 'U\u0308bung'].map((name) => `${name}.txt`);
  for (const name of names) await upload('/ingest-document', name, 'Knots', { contentNature: 'reference' });
  const { documents } = (await api.get(`/list-ingested-documents?q=${encodeURIComponent('Übung')}`)).body;
  expect(documents).toMatchObject([{ sourceName: 'Übung.txt' }]);
});

test('a damaged list of documents is neither replaced nor taken for an empty one', async () => {
  const intact = await readFile(indexFile, 'utf8');
  // Cut after 100 characters, the index is no longer valid JSON. Taking it for an empty list would
  // lose the documents listed so far.
  await writeFile(indexFile, intact.slice(0, 100));
  expect(await addNote()).toEqual({
    status: 500,
    body: { error: expect.stringMatching(/^Document ingestion failed: .*damaged/) },
  });
  expect(await readFile(indexFile, 'utf8')).toBe(intact.slice(0, 100));
  // The tests that follow share this library, so the intact index is put back.
  await writeFile(indexFile, intact);
});

/**
 * The entity may be decoded once and no further: '&amp;lt;' turns into '&lt;' and not into '<'.
 * That makes three words.
 */
const WORD = buildZip([{ name: 'word/document.xml', content: '<w:p><w:t>Dear Ann &amp;lt;</w:t></w:p>' }]);

test('files arrive with their words, whatever wrote them', async () => {
  const tags = 'a, b, a';
  expect(await upload('/ingest-word', 'Grüße.docx', WORD, { tags })).toMatchObject({
    status: 201,
    body: { message: "Word document 'Grüße.docx' ingested successfully", wordCount: 3 },
  });
  // A .doc can hold RTF instead of the binary format. String.raw keeps the backslashes, and the
  // escape 'e4 stands for ä.
  expect(await upload('/ingest-word', 'old.doc', String.raw`{\rtf1 Sch\'e4kel\par}`)).toMatchObject({
    body: { wordCount: 1 },
  });
  expect(await upload('/ingest-pdf', 'plan.pdf', buildTestPdf(['Two', 'pages']), { tags })).toMatchObject({
    status: 200,
    body: { success: true, message: 'PDF ingested successfully', wordCount: 2 },
  });
  // These single bytes are no valid UTF-8. Read as Windows-1252, 0x96 is a dash and 0x80 the euro
  // sign, as the expected text shows.
  const text = Buffer.from('Sch\xE4kel \x96 7 \x80', 'latin1');
  expect(await upload('/ingest-document', 'list.txt', text, { contentNature: 'x', tags })).toMatchObject({
    status: 201,
  });

  const { documents, read } = await readLibrary();
  const added = documents.slice(-4);
  // The Word route keeps the repeated tag, while the PDF route drops it and adds one for the
  // format.
  expect(added).toMatchObject([
    { sourceName: 'Grüße.docx', userTags: ['a', 'b', 'a'], contentNature: 'professional' },
    { documentType: 'document', originalTimestamp: null },
    {
      userTags: ['a', 'b', 'format:pdf'],
      userSummary: 'Imported PDF document',
      contentNature: 'reference',
      originalTimestamp: expect.any(String),
    },
    { sourceName: 'list.txt' },
  ]);
  const texts = await Promise.all(
    added.map(async (document: { safeFilename: string }) => (await read(document)).content.fullText),
  );
  // The pages of the PDF are joined by an empty line.
  expect(texts).toEqual(['Dear Ann &lt;', 'Schäkel', 'Two\n\npages', 'Schäkel – 7 €']);
});

// The second case breaks two rules at once and gets the message about the content, which fixes the
// order of the checks.
test.each([
  [{ content: '' }, 'Document content (string) is required.'],
  [{ content: 5, sourceName: '' }, 'Document content (string) is required.'],
  [{ sourceName: undefined }, 'Source name (string) is required.'],
  [{ contentNature: 5 }, 'Content nature (string) is required.'],
])('a document with %j is refused', async (fields, error) => {
  expect(await addNote(fields)).toEqual({ status: 400, body: { error } });
});

// A wrong file ending in the Word route gives 400; content that yields no usable text gives 415.
test.each([
  ['/ingest-word', 'notes.txt', 'x', 400, 'Unsupported file type. Use .docx or .doc'],
  [
    '/ingest-word',
    'sheet.docx',
    buildZip([{ name: 'xl/workbook.xml' }]),
    415,
    'Failed to extract .docx: word/document.xml not found in .docx',
  ],
  ['/ingest-word', 'x.docx', 'x', 415, /^Failed to extract \.docx: ./],
  [
    '/ingest-word',
    'old.doc',
    Buffer.from('d0cf11e0a1b11ae1', 'hex'),
    415,
    'Legacy .doc (binary) not supported yet. Please save as .docx and retry.',
  ],
  ['/ingest-pdf', 'scan.pdf', buildTestPdf(['']), 415, 'Failed to extract text from PDF (empty result)'],
  ['/ingest-pdf', 'x.pdf', 'x', 415, /^Failed to extract PDF: This is not a PDF file/],
  ['/ingest-document', 'x.png', Buffer.from('89504e470d0a1a0a00', 'hex'), 415, /no text/],
  ['/ingest-document', 'sheet.xlsx', buildZip([{ name: 'xl/workbook.xml' }]), 415, /^Spreadsheets.*CSV/],
])('%s refuses %s', async (path, name, content, status, error) => {
  // A text has to match exactly, while a pattern is used where just part of the message is fixed.
  const told = typeof error === 'string' ? error : expect.stringMatching(error);
  expect(await upload(path, name, content)).toEqual({ status, body: { error: told } });
});

test('what a document says is found by the words of a question, and forgotten with it', async () => {
  // The sentence has 42 characters, so the rule sits behind 8,400 characters of other text, with
  // as many after it. Looking at the beginning alone would miss it.
  const filler = 'The council met and spoke of many things. '.repeat(200);
  const rule = 'Dogs may swim at the northern jetty after sunset.';
  const content = `${filler}${rule} ${filler}`;
  const find = async (question: string) =>
    (await api.get(`/memory-search?q=${encodeURIComponent(question)}`)).body.filter(
      ({ type }: { type: string }) => type === 'ingested_document',
    );
  expect(await find('Where may dogs swim?')).toEqual([]);
  await addNote({ sourceName: 'Byelaws.txt', content });
  expect(await find('Where may dogs swim?')).toMatchObject([
    { content: expect.stringContaining(rule), data: { sourceName: 'Byelaws.txt' } },
  ]);
  // Sharing a common word such as "may" with the document is not enough for a hit.
  expect(await find('Where may horses graze?')).toEqual([]);
  // As after a backup was restored.
  const { documents, ...index } = JSON.parse(await readFile(indexFile, 'utf8'));
  // The file of the document stays and just its entry goes. The search has to follow the index and
  // forget the passages it had found before.
  await writeFile(indexFile, JSON.stringify({ ...index, documents: documents.slice(0, -1) }));
  expect(await find('Where may dogs swim?')).toEqual([]);
});

test('a document of a private project is shown to no program outside', async () => {
  const { id: projectId } = (await api.post('/projects/create', { projectName: 'Surgery' })).body;
  await addNote({ sourceName: 'Diagnosis.txt', projectId, content: 'A murmur of the heart' });
  // The project turns private after the document was added, so this has to take effect on what is
  // already in the library.
  await api.patch(`/projects/${projectId}`, { isPrivate: true });
  // This header marks the caller as a program from outside; the requests without it below stand
  // for the application.
  const headers = { 'x-kestrelbay-actor': 'external-ai', 'content-type': 'application/json' };
  const body = JSON.stringify({ sourceName: 'Diagnosis.txt' });
  for (const query of ['', '?q=murmur']) {
    const list = await api.request(`/list-ingested-documents${query}`, { headers });
    expect(await list.text()).not.toContain('Diagnosis');
  }
  const chunks = await api.request('/get-document-chunks', { method: 'POST', headers, body });
  // The answer looks like that for an unknown name, so it does not reveal that the document
  // exists.
  expect(await chunks.json()).toEqual({ success: true, chunks: [] });
  for (const query of ['Diagnosis', 'murmur']) {
    // This search leaves the document out even without the header, while the memory search of the
    // application finds it.
    expect((await api.get(`/wfp/search?query=${query}`)).body.count).toBe(0);
    expect((await api.get(`/memory-search?q=${query}`)).body).toHaveLength(1);
  }
  // Asked without the header, the same request gets its chunks, so hiding does not mean losing.
  expect((await api.post('/get-document-chunks', { sourceName: 'Diagnosis.txt' })).body.chunks).not.toEqual(
    [],
  );
});

test('a document is renamed, found by its text, deleted and brought back', async () => {
  const document = { ...NOTE, content: 'The anchor weighs nine kilos: 5 µg/L in 10 mL', sourceName: 'a.txt' };
  await api.post('/ingest-document', document);
  // Names every file of the library that contains the text, so leftovers show up after a deletion.
  const listFiles = async () => {
    const names = await readdir(library);
    const texts = await Promise.all(names.map((name) => readFile(join(library, name), 'utf8')));
    // Promise.all keeps the order, so a text has the same place as its file name.
    return names.filter((_, place) => texts[place]!.includes(document.content));
  };
  // The same document is added twice, which leaves two files with its text besides the index.
  await api.post('/ingest-document', document);
  // The list knows its beginning, too.
  expect(await listFiles()).toHaveLength(3);
  const list = async (query = '') =>
    (await api.get(`/list-ingested-documents${query}`)).body.documents as { id: string; title: string }[];
  const { id } = (await list()).at(-1)!;
  expect((await api.patch(`/ingested-documents/${id}`, { title: ' Anchors ' })).status).toBe(200);
  // The second query is written with the Greek letter mu, the text with the micro sign, and 'ml'
  // differs from 'mL' in case. All three have to find the document.
  for (const text of ['kilos', 'μg/L', 'ml'])
    expect(await list(`?q=${text}`)).toMatchObject([{ id, title: 'Anchors', sourceName: 'a.txt' }]);

  const count = (await list()).length;
  expect((await api.request(`/ingested-documents/${id}`, { method: 'DELETE' })).status).toBe(200);
  expect(await list()).toHaveLength(count - 1);
  // Nothing may still hold the text: neither the file of the current copy, nor that of the earlier
  // one, nor the index.
  expect(await listFiles()).toEqual([]);
  expect((await api.post('/get-document-chunks', { sourceName: 'a.txt' })).body.chunks).toEqual([]);
  expect((await api.post(`/ingested-documents/${id}/restore`)).status).toBe(200);
  // It comes back at the end of the list, under the name it was given before the deletion.
  expect((await list()).at(-1)).toMatchObject({ id, title: 'Anchors' });
  const { chunks } = (await api.post('/get-document-chunks', { sourceName: 'a.txt' })).body;
  expect(chunks).toMatchObject([{ fullContent: document.content }]);
  // A successful restore uses up the kept copy, so a second one finds nothing.
  expect((await api.post(`/ingested-documents/${id}/restore`)).status).toBe(404);
});
