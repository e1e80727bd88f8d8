/*
 * Runs the composing and interview routes against one writing server with a scripted model. Each
 * test creates the pieces or profiles it needs over HTTP, queues a reply or a failure with the
 * provider, posts a request, and then checks the answer, the stored pieces or the last prompt. The
 * prompt is compared in escaped form, so expected line breaks are written as a backslash and an n.
 * The server, its pieces and its hook are shared by the whole file, so whatever a test sets there
 * is still in force for the next one.
 */
import { setTimeout } from 'node:timers/promises';
import { expect, test } from 'vitest';
import type { SourceItem } from '#shared/writing/writing.js';
import type { PieceSummary } from '#shared/writing/writing-requests.js';
import { startWriting } from '../writing-test-server.js';

const writing = await startWriting();
const { provider, createPiece, post } = writing;

/**
 * Four sentences make 183 characters, which is enough to count as a donor; the 99 characters of
 * the short piece below are not.
 */
const LONG = 'A sentence that says something worth keeping. '.repeat(4).trim();
const source = (id: string, sourceUrl?: string): SourceItem => ({
  id,
  type: 'url',
  label: id,
  content: '',
  sourceUrl,
});

// The base is the second donor here, so its keyword and its sources must win over those of the
// first. Its quotations are the exception and come out empty.
test('several pieces become a new one, with the sources of all and the rest of the base', async () => {
  const first = await createPiece({
    title: 'First',
    draft: `${LONG} 1`,
    sources: [source('a', 'http://www.x.org/p/')],
  });
  const base = await createPiece({
    draft: `${LONG} 2`,
    targetKeyword: 'notes',
    quotations: 'Q',
    sources: [source('b', 'https://x.org/p?q'), source('note')],
  });
  const short = await createPiece({ draft: 'x'.repeat(99) });
  // The reply carries a summary lead and a questions section, which must both be gone from the
  // stored draft, while its heading becomes the title.
  provider.reply(
    "# Both\n\n**Here's what you'll learn when you read this article:**\n\n- a\n\nText\n\n## Frequently Asked Questions\n\nWhy?",
  );
  const { status, body } = await post('/content/compose', {
    donorPieceIds: [first.id, base.id, short.id],
    baseDraftIndex: 1,
    guidance: 'Be brief',
  });
  expect(status).toBe(200);
  expect(body.piece).toMatchObject({
    title: 'Both',
    draft: '# Both\n\nText',
    targetKeyword: 'notes',
    quotations: '',
    composedFrom: {
      donorPieceIds: [first.id, base.id],
      donorTitles: ['First', 'Untitled'],
      baseIdx: 1,
      guidance: 'Be brief',
    },
  });
  // The sources of the base come first, so the address of "a" is the duplicate that goes: it
  // differs only in scheme, www, closing slash and query. "note" has no address and stays.
  expect(body.piece.sources.map(({ label }: SourceItem) => label)).toEqual(['b', 'note']);
  const prompt = writing.readLastPrompt();
  expect(prompt).toContain('DRAFT A ════════\\nTitle: First');
  expect(prompt).toContain('DRAFT B — **BASE DRAFT** (structural skeleton) ════════\\nTitle: Draft B');
  // Composing reads its donors and must leave them as they were.
  expect(await writing.readPiece(base.id)).toEqual(base);

  // When the model fails, the new piece has already been stored. It stays behind with an empty
  // draft, and without a requested index its base is donor 0.
  provider.fail(401);
  expect((await post('/content/compose', { donorPieceIds: [first.id, base.id] })).status).toBe(500);
  const [left] = (await writing.get('/content/pieces')).body.pieces;
  expect(await writing.readPiece(left.id)).toMatchObject({ draft: '', composedFrom: { baseIdx: 0 } });
});

test('texts from elsewhere go into the piece that is named', async () => {
  const { id } = await createPiece();
  // The first text is too short and drops out. The second then becomes draft A but is still titled
  // "Draft B" after its place in the request, and index 7, which lies outside the list, falls back
  // to the first remaining draft.
  const donorDrafts = [{ content: 'short' }, { content: LONG }, { title: 'Third', content: LONG }];
  provider.reply('Woven');
  const { body } = await post('/content/compose', { pieceId: id, donorDrafts, baseDraftIndex: 7 });
  expect(body.piece).toMatchObject({ id, draft: 'Woven' });
  expect(writing.readLastPrompt()).toContain(
    'DRAFT A — **BASE DRAFT** (structural skeleton) ════════\\nTitle: Draft B',
  );
});

test('a release keeps the sections about others that its authors wrote', async () => {
  const { id } = await createPiece({ writingType: 'press_release' });
  const about = '## About Harbour Light\n\nA choir of forty.';
  // The section stands in the second donor, so the same section in the reply counts as the
  // authors' own.
  const donorDrafts = [{ content: LONG }, { content: `${LONG}\n\n${about}` }];
  provider.reply(`They sing on Sunday.\n\n${about}`);
  const { body } = await post('/content/compose', { pieceId: id, donorDrafts });
  expect(body.piece.draft).toContain(about);
});

test('what the user writes into the new piece meanwhile stays theirs', async () => {
  const donorPieceIds = [];
  for (const number of [1, 2]) {
    donorPieceIds.push((await createPiece({ draft: `${LONG} ${number}`, useIdentityPrimer: true })).id);
  }
  let taken = '';
  // While the request is still running, the hook finds the piece in the making and writes into it,
  // as a user with an open editor could.
  writing.meanwhile.run = async () => {
    const { pieces } = (await writing.get('/content/pieces')).body;
    taken = pieces.find(({ isInMaking }: PieceSummary) => isInMaking).id;
    await setTimeout(2);
    await writing.patch(`/content/pieces/${taken}`, { draft: 'My own words' });
  };
  provider.reply('Woven');
  const { body } = await post('/content/compose', { donorPieceIds });
  // The hook belongs to the shared server and would otherwise run in later tests too.
  writing.meanwhile.run = async () => undefined;
  // The woven text must land in a piece other than the one the user has written into, so that
  // neither text is lost.
  expect(await writing.readPiece(taken)).toMatchObject({ draft: 'My own words' });
  expect(await writing.readPiece(body.piece.id)).toMatchObject({ draft: 'Woven' });
});

// Five ids are refused for their number although none of them is a usable id, and two well-counted
// ids are refused because no piece is found for them.
test.each([
  [{ donorPieceIds: ['a'] }, 'Compose requires at least 2 donor pieces'],
  [{ donorPieceIds: [1, 2, 3, 4, 5] }, 'Compose accepts at most 4 donor pieces (v1 cap)'],
  [{ donorPieceIds: ['piece_gone', '../x'] }, /^At least 2 donor pieces must exist/],
  [{ donorDrafts: [] }, 'Valid pieceId required'],
])('refuses %j', async (request, error) => {
  const { status, body } = await post('/content/compose', request);
  expect(status).toBe(400);
  expect(body.error).toMatch(error);
});

// The count of 1 is raised to 2, which is why three bare strings yield two questions. "open" is
// passed over as too short to be a question, and a blank text yields nothing.
test.each([
  ['{"questions":[{"text":"Why now?"},{"text":" "},{"q":"Who?"}]}', ['Why now?', 'Who?']],
  [
    'Here:\n```json\n{"items":["What?",{"kind":"open","words":"How does it work?"}]}\n```',
    ['What?', 'How does it work?'],
  ],
  ['["1?","2?","3?"]', ['1?', '2?']],
  ['For example {"questions":["Why?"]}', 'Model returned malformed JSON for questions'],
  ['{"answer":42}', /^Model returned an unrecognized question format/],
])('reads the questions of an interview from %j', async (reply, expected) => {
  provider.reply(reply);
  const { status, body } = await post('/content/qa/generate-questions', { brief: 'A launch', count: 1 });
  // Rows whose expectation is not a list describe failures, so only the error text is compared.
  if (!Array.isArray(expected)) return expect(body.error).toMatch(expected);
  expect(status).toBe(200);
  expect(body.questions.map(({ text }: { text: string }) => text)).toEqual(expected);
});

test('the interviewer knows the speaker, the sources and what was asked before', async () => {
  const { body } = await post('/content/press-profiles', {
    label: 'Acme',
    mediaContact: { name: 'Jo', role: 'Press' },
  });
  provider.reply('{"questions":["Why?"]}');
  // The request names no spokesperson, so the media contact of the profile speaks. The count of 20
  // is lowered to 8, and the blank earlier question and the source of nine characters are left
  // out.
  await post('/content/qa/generate-questions', {
    brief: 'A launch',
    count: 20,
    pressProfileId: body.profile.id,
    previousQuestions: ['What?', ' '],
    sources: [{ content: 'y'.repeat(5000), sourceUrl: 'https://www.x.org/p' }, { content: 'too short' }],
  });
  const prompt = writing.readLastPrompt();
  expect(prompt).toContain('(the person who will be answering): Jo, Press');
  expect(prompt).toContain(`[1] x.org — https://www.x.org/p\\n${'y'.repeat(1500)}…`);
  expect(prompt).toContain('fresh angle):\\n- What?\\n\\nGenerate 8 interview questions');
  expect(prompt).not.toContain('too short');
});
