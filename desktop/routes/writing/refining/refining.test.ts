/*
 * Runs the refine route, and the checkpoint route beside it, against a test server whose model
 * gives scripted replies. Most tests create a piece, set the next reply, post, and then look at
 * the revision and the assessment; one calls `readRefinement` directly. The server and its
 * provider are shared by all the tests, so each makes its own piece, and requests are counted from
 * a starting value.
 */
import { expect, test } from 'vitest';
import { startWriting } from '../writing-test-server.js';
import { readRefinement } from './read-refinement.js';

const writing = await startWriting();
const { provider, createPiece, post } = writing;

const QUOTES = ['Nobody should lose a note again.', 'Writing is thinking on paper.'];

test('a revision is proposed, and the draft stays', async () => {
  const { id } = await createPiece({ draft: '# Notes\n\nOld' });
  // 6008 characters: more than the 5000 that the history keeps, while the prompt must still hold
  // them all.
  const notes = `Shorter ${'x'.repeat(6000)}`;
  // The bare `'x'` among the suggestions is no object and must be gone from the result.
  const answer = {
    assessment: 'Fine',
    suggestions: [{ original: 'Old', suggested: 'New' }, 'x'],
    revisedDraft: '# Notes\n\nNew',
  };
  // The JSON sits in a fence between chatter, and the braces after it must not be taken for part
  // of the answer.
  provider.reply(`Here:\n\`\`\`json\n${JSON.stringify(answer)}\n\`\`\`\nDone {so far}.`);
  const { status, body } = await post('/content/refine', { pieceId: id, editorNotes: notes });
  expect(status).toBe(200);
  expect(body.refinement).toMatchObject({
    inputDraft: '# Notes\n\nOld',
    editorNotes: notes.slice(0, 5000),
    result: {
      revisedDraft: '# Notes\n\nNew',
      revisedDraftFallback: false,
      suggestions: [{ suggested: 'New' }],
    },
    autoChecks: { overall: expect.any(Number) },
    model: expect.stringContaining('claude'),
  });
  // The new draft appears only in the history entry; the piece keeps the old one until the user
  // applies it.
  expect(body.piece).toMatchObject({ draft: '# Notes\n\nOld', refinerHistory: [body.refinement] });
  expect(writing.readLastPrompt()).toContain(notes);
});

test('in a press release the tail goes and quotes get their words back, and the user reads why', async () => {
  const { id } = await createPiece(
    {
      draft: 'Release',
      quotationsList: QUOTES.map((text) => ({ id: text, text, speakerName: '', speakerRole: '' })),
    },
    'press_release',
  );
  // Both quotes are near misses of the rows. The rows end in a full stop, yet the expected text
  // has a comma before “said Jo”: the punctuation has to fit the sentence around the quote.
  const body =
    'Lead\n\n“Nobody should ever lose a note,” said Jo. “Writing is just thinking on paper,” she said.';
  // The repeated sentence alone has 72 characters, which takes the tail over the 50 that
  // `fixRelease` needs before it mentions the removal.
  const revisedDraft = `${body}\n\n## About Acme\n\n${'Acme makes notes. '.repeat(4)}\n\n###`;
  provider.reply(JSON.stringify({ assessment: 'Good.', suggestions: [], revisedDraft }));
  const { refinement } = (await post('/content/refine', { pieceId: id })).body;
  expect(refinement.result.revisedDraft).toBe(
    'Lead\n\n“Nobody should lose a note again,” said Jo. “Writing is thinking on paper,” she said.',
  );
  expect(refinement.result.assessment).toMatch(
    /^Tail strip: .* Quote-preservation: 2 quotes the refiner had altered were silently .* your quotes as .* — Good\.$/,
  );
});

test('in an article, too, people are quoted with what they said', async () => {
  const said = 'We knew that it would cost more, but not that nobody would tell us.';
  const corrected = 'The port has never paid for a single bench on this quay.';
  const { id } = await createPiece({
    draft: `# Benches\n\n“${said}” Jo sat down. “The port never paid for any bench on the quay,” she said.`,
    sources: [{ id: 's', type: 'text', label: 'Interview', content: `Jo: ${said}\nJo: ${corrected}` }],
  });
  // One quote for each case: the first is a rewording of the draft's and gets its words back; the
  // second differs from the draft but stands word for word in the source, so it stays unreported;
  // the third stands in neither, so it stays and is reported.
  const revisedDraft = `# Benches\n\n“We knew it would cost us more, but nobody would tell us that,” said Jo. “${corrected}” She sat down. “Benches belong to all of us.”`;
  provider.reply(JSON.stringify({ assessment: 'Good.', suggestions: [], revisedDraft }));
  const { result } = (await post('/content/refine', { pieceId: id })).body.refinement;
  expect(result.revisedDraft).toBe(
    `# Benches\n\n“${said.replace(/\.$/, ',')}” said Jo. “${corrected}” She sat down. “Benches belong to all of us.”`,
  );
  expect(result.assessment).toMatch(
    /1 quote the refiner had altered has the words .* 1 quote of the revision stands neither .* — Good\.$/,
  );
});

test('a quote that was wholly reworded is known by the words around it', async () => {
  const draft = 'Am Anleger: „Ich habe geweint“, sagte Kapitänin Sørensen. Dann fuhr sie.';
  const { id } = await createPiece({ draft });
  // The new quote shares no wording with the old, so only the unchanged text around it can link
  // the two. The change from "Dann" to "So" lies outside the quote and must survive.
  const revisedDraft = draft.replace('Ich habe geweint', 'Mir kamen da die Tränen').replace('Dann', 'So');
  provider.reply(JSON.stringify({ assessment: 'Gut.', suggestions: [], revisedDraft }));
  const { result } = (await post('/content/refine', { pieceId: id })).body.refinement;
  expect(result.revisedDraft).toBe(draft.replace('Dann', 'So'));
});

test('without a revised draft the present one stands in for it, but a local model is helped', () => {
  const answer = {
    suggestions: [
      { original: 'two', suggested: '2' },
      { original: 'o', suggested: '0' },
    ],
  };
  // For the local model the edits run in turn: "one two" becomes "one 2", then "0ne 2". The other
  // model's suggestions are kept but not applied.
  const read = (model: string) => readRefinement(answer, { draft: 'one two', sources: [], model });
  expect(read('claude-sonnet-5')).toMatchObject({ revisedDraft: 'one two', revisedDraftFallback: true });
  expect(read('local:small.gguf')).toMatchObject({ revisedDraft: '0ne 2', revisedDraftFallback: false });
});

// The first reply is valid JSON of the wrong kind, so there is no parse error to show; the second
// is not JSON at all.
test.each([
  ['["a"]', null],
  ['Sorry.', expect.any(String)],
])('%j is no revision', async (reply, parseError) => {
  const { id } = await createPiece({ draft: 'Text' });
  provider.reply(reply);
  expect(await post('/content/refine', { pieceId: id })).toEqual({
    status: 502,
    body: { error: 'Refiner returned an unparseable response', parseError, rawPreview: reply },
  });
});

test('a state that is kept by hand is the one that the editor shows', async () => {
  const { id } = await createPiece({ draft: 'Saved' });
  const keep = (body: object) => post(`/content/pieces/${id}/checkpoint`, body);
  // 199 letters are what remains when the label is cut to 200 characters, its leading space
  // included, and trimmed afterwards.
  const { body } = await keep({ draft: 'Saved, and more', draftBase: 'Saved', label: ` ${'a'.repeat(250)}` });
  expect(body.checkpoint).toMatchObject({ checkpointLabel: 'a'.repeat(199), inputDraft: 'Saved, and more' });
  expect(body.piece).toMatchObject({ draft: 'Saved, and more', refinerHistory: [body.checkpoint] });
  expect((await keep({})).body.checkpoint.result.assessment).toBe('Manual checkpoint');
});

test('an empty draft can be neither refined nor kept', async () => {
  const { id } = await createPiece({ draft: ' \n' });
  // The count must be the same at the end, which shows that neither refusal came after a request
  // to the model.
  const asked = provider.requests.length;
  const answers = [
    await post('/content/refine', { pieceId: id }),
    await post(`/content/pieces/${id}/checkpoint`),
  ];
  expect(answers).toEqual([
    { status: 400, body: { error: 'Piece has no draft to refine — generate one first' } },
    { status: 400, body: { error: 'Piece has no draft to checkpoint — generate or type one first.' } },
  ]);
  expect(provider.requests).toHaveLength(asked);
});
