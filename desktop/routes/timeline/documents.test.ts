/*
 * Checks over HTTP how documents become proposals for the timeline, and how the interview asks its
 * questions and words the answers. The provider is scripted: a test lines up replies or failures,
 * makes the call, and then looks at the prompts and requests that arrived. Proposals and the
 * change log show what was stored.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { buildZip } from '#base/archives/build-test-zip.js';
import { buildTestPdf } from '../../utils/imports/documents/build-test-pdf.js';
import { lastPrompt, provider, startTimeline } from './test-timeline-server.js';

type Api = Awaited<ReturnType<typeof startTimeline>>['api'];

async function upload({ request }: Api, name: string, content: Buffer | string) {
  const form = new FormData();
  form.set('file', new File([content as BlobPart], name));
  const response = await request('/timeline/extract-from-document', { method: 'POST', body: form });
  return { status: response.status, body: await response.json() };
}

const LINE = 'Worked as a boat builder in Hull from May 2019 on.';
/**
 * A confidence of 0.5 is just enough to be proposed; the entry with 0.49 in the first test is left
 * out.
 */
const JOB = {
  content: 'Started as a boat builder',
  eventDate: '2019-05',
  eventPrecision: 'month',
  eventConfidence: 0.5,
};

test('a document is read part by part, and what it tells is proposed once', async () => {
  const { api, listProposals, changeLog } = await startTimeline();
  // Five blocks of 1000 characters. Each separator counts as 4, one for each of its three CRLFs
  // and one for the space, so 5000 + 4 * 4 = 5016.
  const text = Array.from({ length: 5 }, (_, index) => `${index}`.padEnd(1000, 'x')).join('\r\n\r\n \r\n');
  provider.reply(JSON.stringify([JOB, { ...JOB, eventConfidence: 0.49, content: 'Painted' }]));
  // One part gets an answer and one a failure: the upload still succeeds and reports the unread
  // part.
  provider.fail(529);
  expect(await upload(api, 'Résumé.MD', text)).toEqual({
    status: 200,
    body: { proposalCount: 1, processedChunks: 2, unreadChunks: 1, totalChars: 5016, filename: 'Résumé.MD' },
  });
  expect(await listProposals()).toMatchObject([
    { ...JOB, rationale: '', sourceMemoryId: null, sourceMemoryContent: null, sourceDocument: 'Résumé.MD' },
  ]);
  expect(changeLog).toEqual(['timeline: Document extraction from "Résumé.MD": 1 proposals']);

  // The same job from another file adds nothing, since it has been proposed already.
  provider.reply(JSON.stringify([JOB]));
  expect(await upload(api, 'cv.pdf', buildTestPdf([LINE]))).toMatchObject({ body: { proposalCount: 0 } });
  expect(lastPrompt()).toContain(LINE);
  provider.reply('[]');
  // The escaped ampersand has to be decoded once only; a second pass would turn what follows into
  // a less-than sign. The ship is given by its code point, which lies beyond U+FFFF and so takes
  // two UTF-16 units.
  const xml = `<w:document><w:p><w:t>${LINE} &amp;lt; &#x1F6A2;</w:t></w:p></w:document>`;
  await upload(api, 'cv.docx', buildZip([{ name: 'word/document.xml', content: xml }]));
  expect(lastPrompt()).toContain(`${LINE} &lt; 🚢`);
});

test('a refused key is asked about one part of a document only', async () => {
  const { api } = await startTimeline();
  provider.fail(401);
  // 20 paragraphs of 4000 characters are too much for one part. A refused key would fail for each
  // of them, so one request has to be the end of it.
  const parts = `${'x'.repeat(4000)}\n\n`.repeat(20);
  expect(await upload(api, 'cv.txt', parts)).toMatchObject({ status: 500 });
  expect(provider.requests).toHaveLength(1);
});

test('no model is asked for the rest of a document that nobody waits for', async () => {
  const { api, changeLog } = await startTimeline();
  // The reply is held back until answer is called, which keeps the first request open while the
  // client leaves.
  const answer = provider.hold(JSON.stringify([JOB]));
  const stopping = new AbortController();
  const form = new FormData();
  form.set('file', new File([`${'x'.repeat(4000)}\n\n`.repeat(20)], 'cv.txt'));
  const { signal } = stopping;
  const uploading = api.request('/timeline/extract-from-document', { method: 'POST', body: form, signal });
  // Without this wait the abort could come before the model was asked at all.
  await vi.waitFor(() => expect(provider.requests).toHaveLength(1));
  stopping.abort();
  await expect(uploading).rejects.toThrow();
  // Nothing tells when the server has noticed.
  await pause(300);
  answer();
  // What was found until then is kept.
  await vi.waitFor(() => expect(changeLog).toHaveLength(1));
  // Checked after the log entry, by which time the proposals have been stored and a request for
  // the next part would have shown.
  expect(provider.requests).toHaveLength(1);
});

// A name without a dot is taken as the type itself, and constructor is also a property that plain
// objects inherit, so a lookup by type must not find it. The large file is one byte over 25 MiB.
test.each([
  ['cv.doc', 'x', 415, 'Text extraction failed: Unsupported file type: doc'],
  ['constructor', 'x', 415, 'Text extraction failed: Unsupported file type: constructor'],
  ['cv.pdf', 'x', 415, 'Text extraction failed: This is not a PDF file, or it is damaged'],
  [
    'cv.docx',
    buildZip([{ name: 'xl/workbook.xml' }]),
    415,
    'Text extraction failed: word/document.xml not found — is this a valid .docx file?',
  ],
  ['cv.txt', 'Hardly anything', 415, 'Document appears to be empty or unreadable'],
  ['cv.txt', ' '.repeat(25 * 2 ** 20 + 1), 413, 'File exceeds the upload size limit.'],
  // No model can be asked.
  ['cv.txt', LINE, 500, 'No configured LLM provider — set an API key in Settings'],
])('refuses %s', async (name, content, status, error) => {
  // The empty key matters to the last case only; the others are refused before a model is needed.
  const { api } = await startTimeline({ anthropicApiKey: '' });
  expect(await upload(api, name, content)).toEqual({ status, body: { error } });
});

test('the interview asks for what is missing and puts answers into words', async () => {
  const year = new Date().getFullYear();
  // The age in the prompt is the difference of the years, 40, although the birthday is still to
  // come on each day but the last of the year.
  const { api, addEvent } = await startTimeline({ userDateOfBirth: `${year - 40}-12-31` });
  // Added out of order, to show that the prompt sorts events by date.
  await addEvent('Moved to Cork', '2019');
  await addEvent('Was born', '1980');
  provider.reply('"Who taught you to sail?"');
  // 300 characters, of which the prompt takes the first 200.
  const previousQA = [{ question: 'Where did you learn?', answer: 'a'.repeat(300) }];
  const asked = await api.post('/timeline-interview/question', { previousQA });
  expect(asked).toEqual({ status: 200, body: { question: 'Who taught you to sail?' } });
  expect(lastPrompt()).toContain(`USER DATE OF BIRTH: ${year - 40}-12-31 (currently around age 40)`);
  expect(lastPrompt()).toContain('1980 — Was born\n2019 — Moved to Cork\n');
  expect(lastPrompt()).toContain(`Q: Where did you learn?\nA: ${'a'.repeat(200)}\n`);
  // Quotes go when they enclose the whole reply or only open it. The pair around Home belongs to
  // the sentence and stays.
  for (const [answer, question] of [
    ['"Home" was Cork. And before?', '"Home" was Cork. And before?'],
    ['"Was Cork "home"?"', 'Was Cork "home"?'],
    ['"And before?', 'And before?'],
  ]) {
    provider.reply(answer!);
    expect((await api.post('/timeline-interview/question')).body).toEqual({ question });
  }

  const answered = {
    question: 'Who?',
    answer: ' My uncle, in 1995 ',
    eventDate: '1995',
    eventPrecision: 'year',
  };
  // Only usable content replaces the user's words: the word None and a reply that isn't JSON both
  // fall back to the trimmed answer.
  for (const [reply, content] of [
    ['{"content": " Learned to sail "}', 'Learned to sail'],
    ['{"content": "None"}', 'My uncle, in 1995'],
    ['I cannot.', 'My uncle, in 1995'],
  ]) {
    provider.reply(reply!);
    // toEqual treats undefined as absent, so this says that the proposal has no field named
    // answer.
    expect((await api.post('/timeline-interview/propose', answered)).body).toEqual({
      proposal: { ...answered, answer: undefined, originalAnswer: 'My uncle, in 1995', content },
    });
  }
  // A call that fails doesn't fall back to the user's words as a useless reply does; it ends in
  // status 500.
  provider.fail(529);
  expect(await api.post('/timeline-interview/propose', answered)).toMatchObject({ status: 500 });
  expect(await api.post('/timeline-interview/propose', { ...answered, answer: ' ' })).toEqual({
    status: 400,
    body: { error: 'question and answer required' },
  });
});
