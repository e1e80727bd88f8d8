/*
 * Drives the interface in a real browser against a test server and a fake model provider. A test
 * usually creates its piece through the API, opens it on the page, acts as a user would, and then
 * compares the page with the server's copy. Saves and model answers arrive in their own time, so
 * results are polled, and requests or answers are held back where their order matters. Server and
 * page are shared by all tests: between them only the page's routes and the provider are reset, so
 * pieces stay stored unless a test deletes them.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';
import { startFakeProvider } from '#desktop/testing/fake-provider.js';

/**
 * About eleven and a half days: a reply delayed by this much cannot arrive during a test, so the
 * step that waits for it ends only by being stopped.
 */
const FOR_EVER_MS = 1e9;

const provider = await startFakeProvider();
afterAll(provider.stop);
// Set before the server starts, so that the provider's addresses are already there whenever it
// reads them.
for (const [name, address] of Object.entries(provider.env)) vi.stubEnv(name, address);
const server = await startTestServer({ settings: { openaiApiKey: 'a' } });
const page = await openInterface({ shell: server.host.shell, url: server.url });

/**
 * Without exact, 'Draft' would also match 'Drafting…', and 'Gulls' would match 'Gulls and ships'.
 * It has no effect on a regular expression, which is why names with a changing tail are passed as
 * one.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const draft = page.getByRole('textbox', { name: 'Draft' });
const title = page.getByRole('textbox', { name: 'Title' });
const saved = page.getByText('Saved', { exact: true });
const entry = (name: string) => page.getByRole('menuitem', { name }).click();

async function openWriting(): Promise<void> {
  await button('Content').click();
  await entry('Writing');
  await page.getByRole('heading', { name: 'Writing' }).waitFor();
}

/**
 * The name has to be the title that the shelf shows by then: a piece renamed in the meantime is
 * found only under its new one.
 */
async function openOther(name: string): Promise<void> {
  await button('All pieces').click();
  await button(name).click();
}

/** Begins a piece with this draft and opens it. */
async function writePiece(text: string, name: string): Promise<string> {
  // Created past the interface, so the page is reloaded afterwards and starts with the piece
  // already stored.
  const { piece } = (await server.post('/content/pieces', { writingType: 'blog', title: name, draft: text }))
    .body;
  await page.reload();
  await openWriting();
  await button(name).click();
  // Only the last line is looked for, since the editor shows paragraphs as separate elements and a
  // heading without its '#'. A text given to writePiece should therefore end in a plain line, as
  // '# Waves\n\nThey rise.' does.
  await draft.getByText(text.split('\n').at(-1)!).waitFor();
  return piece.id;
}

async function typeAtEnd(text: string): Promise<void> {
  // The click gives the draft the focus, without which the keys would go elsewhere; Control+End
  // then moves from wherever the click landed to the very end.
  await draft.locator('p').last().click();
  await page.keyboard.press('Control+End');
  // A leading line break becomes a press of Enter, and the text is inserted without it: '\nMy own
  // last word.' starts a new paragraph. Only the first line break is taken out, so a text should
  // have no more than that one.
  if (text.startsWith('\n')) await page.keyboard.press('Enter');
  await page.keyboard.insertText(text.replace('\n', ''));
  try {
    await draft.getByText(text.trim()).waitFor();
  } catch (cause) {
    // A loss that nobody can bring about at will has to tell by itself where the text went.
    const focus = await page.evaluate(() => document.activeElement?.outerHTML.slice(0, 200));
    throw new Error(`Typed text is missing. Focus: ${focus}. Draft: ${await draft.innerHTML()}`, { cause });
  }
}

/**
 * The server's copy, not the page's. A change made on the page gets here only with its save, so
 * callers poll this after typing.
 */
const readPiece = async (id: string) => (await server.get(`/content/pieces/${id}`)).body.piece;

/** Holds back requests until they are let go. */
async function holdBack(path: string, method: string) {
  // The executor of a promise runs at once, so letGo is already the real resolver when it is
  // returned.
  let letGo = () => {};
  const isFree = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  // Listening starts before the caller triggers the request, which could otherwise pass unnoticed.
  // The promise is returned inside an object, because an async function that returned it bare
  // would make the caller wait for the arrival right here.
  const arrival = page.waitForRequest(
    (request) => request.method() === method && request.url().endsWith(path),
  );
  await page.route(`**${path}`, async (route) => {
    // Other methods on the same path pass at once. After letGo the promise stays resolved, so
    // later requests are no longer held either.
    if (route.request().method() === method) await isFree;
    await route.continue();
  });
  return { arrival, letGo };
}

// Routes belong to the shared page and outlive the test that set them: the faked fact-check
// answers would still apply in the tests that follow. The checks on provider.requests likewise
// need a list that starts empty for each test.
beforeEach(async () => {
  await page.unrouteAll();
  provider.reset();
});

test('from a brief to a revised draft, with all that was written meanwhile', async () => {
  await openWriting();
  await button('New blog post').click();
  // Whoever only looks leaves nothing behind.
  await page.getByLabel('What is it about?').waitFor();
  await button('All pieces').click();
  await button('New blog post').click();
  await page.getByLabel('What is it about?').fill('Why calendars lie');
  provider.reply('# Honest calendars\n\nNobody asks those who do the work.\n\nAsking helps.');
  await button('Draft').click();
  await draft.getByText('Asking helps.').waitFor();
  await expect.poll(() => title.inputValue()).toBe('Honest calendars');
  expect(JSON.stringify(provider.requests.at(-1))).toContain('Why calendars lie');

  provider.reply(
    JSON.stringify({
      assessment: 'Short.',
      suggestions: [{ type: 'tone', severity: 'high', original: 'helps', suggested: 'works' }],
      revisedDraft: '# Honest calendars\n\nNobody ever asks the people who do the work.\n\nAsking works.',
    }),
  );
  // The request has left the page before the last sentence is typed, and reaches the server only
  // after it. The revision in the reply knows nothing of that sentence, yet applying it must leave
  // the sentence in the draft exactly once, neither lost nor doubled.
  const refining = await holdBack('/api/content/refine', 'POST');
  await button('Refine').click();
  await refining.arrival;
  await typeAtEnd('\nMy own last word.');
  refining.letGo();
  await page.getByText('Short.').first().waitFor();
  await expect.poll(() => draft.innerText()).toContain('Asking helps.');

  await page.getByText('Diff', { exact: true }).click();
  // The three are 'ever' put in, 'those' turned into 'the people', and 'helps' into 'works'. The
  // sentence typed meanwhile is not counted as a deletion.
  await page.getByText('0 accepted · 0 rejected · 3 pending (defaults to accept)').waitFor();
  await button('Reject').first().click();
  await page.getByText('2 changes. Click one').waitFor();
  await button('Reset').click();
  // The text beside it decides the same.
  await page.getByRole('checkbox', { name: 'Use the change: helps' }).press('Space');
  await page.getByText('0 accepted · 1 rejected · 2 pending (defaults to accept)').waitFor();
  // Pending changes count as accepted, so two of the three go in and 'Asking helps.' stays. 'Apply
  // Revision' afterwards takes the whole revision, including the 'works' that was rejected here.
  await button('Apply Selected Changes').click();
  await draft.getByText('Nobody ever asks the people').waitFor();
  await draft.getByText('Asking helps.').waitFor();
  await button('Apply Revision').click();
  await draft.getByText('Asking works.').waitFor();
  await expect.poll(() => draft.getByText('My own last word.').count()).toBe(1);
  await saved.waitFor();

  await button(/^Revision History/).click();
  // The last entry is the oldest, with the draft from before the revision. Rolling back adds the
  // replaced draft at the top, which is why the way forward again is the first entry.
  await button('Rollback to here').last().click();
  await button('Roll back').click();
  await draft.getByText('Nobody asks those').waitFor();
  await saved.waitFor();
  // The draft before is one of the history's entries now.
  await button('Rollback to here').first().click();
  await button('Roll back').click();
  await draft.getByText('My own last word.').waitFor();
});

test('a finished text that another draft has replaced comes back at a press', async () => {
  const id = await writePiece('Ships leave at dawn.', 'Harbour');
  provider.reply('# Tides\n\nThey rise.');
  await button('Draft').click();
  // A piece that already has a text asks before it is replaced; the empty one in the test before
  // went straight to drafting.
  await button('Write another').click();
  await draft.getByText('They rise.').waitFor();
  await button('Take back').click();
  await draft.getByText('Ships leave at dawn.').waitFor();
  await expect.poll(() => readPiece(id)).toMatchObject({ title: 'Harbour', draft: 'Ships leave at dawn.' });
  await expect.poll(() => title.inputValue()).toBe('Harbour');

  // What is written from then on would go with the new text.
  await button('Draft').waitFor();
  provider.reply('# Tides\n\nThey rise.');
  await button('Draft').click();
  await button('Write another').click();
  await button('Take back').waitFor();
  await draft.getByText('They rise.').click();
  await page.keyboard.press('End');
  await page.keyboard.type(' Twice a day.');
  await button('Take back').waitFor({ state: 'detached' });
  await expect.poll(async () => (await readPiece(id)).draft).toContain('They rise. Twice a day.');
});

test('a title given while a model writes stays, also when the text is taken back', async () => {
  const id = await writePiece('# Harbour\n\nShips leave at dawn.', 'Harbour');
  // The answer waits until finish is called, which leaves time to rename the piece while the step
  // is still running.
  const finish = provider.hold('# Tides\n\nThey rise.');
  await button('Draft').click();
  await button('Write another').click();
  await button('Drafting…').waitFor();
  await title.fill('My harbour');
  await title.press('Tab');
  // The title has to be on the server before the answer is let go, or the test would not show that
  // a title given during the step survives it.
  await expect.poll(async () => (await readPiece(id)).title).toBe('My harbour');
  finish();
  await draft.getByText('They rise.').waitFor();
  await draft.getByText('My harbour').waitFor();
  await button('Take back').click();
  await draft.getByText('Ships leave at dawn.').waitFor();
  // The text goes back but the title does not: the old heading '# Harbour' returns as '# My
  // harbour', so heading and title still agree.
  await expect
    .poll(() => readPiece(id))
    .toMatchObject({ title: 'My harbour', draft: '# My harbour\n\nShips leave at dawn.' });
});

test('a new piece is written from its title on', async () => {
  await openWriting();
  await button('New').click();
  await entry('Blog Post');
  // Keyboard input goes to whatever has the focus, so typing must not begin before the title has
  // it.
  await title.and(page.locator(':focus')).waitFor();
  await page.keyboard.type('Tides');
  await page.keyboard.press('Enter');
  await page.keyboard.type('They rise.');
  await draft.getByText('They rise.').waitFor();
  // An exact comparison: no letter of the title has slipped into the draft, and Enter has led
  // there without leaving an empty paragraph.
  await expect.poll(() => draft.innerText()).toBe('They rise.');
});

test('an answer that comes late takes nothing away, and goes to its own piece', async () => {
  const first = await writePiece('Text of the first', 'First piece');
  const second = await writePiece('Text of the second', 'Second piece');
  // Only saves of the second piece are held. The title and the audience are changed while its
  // first save is still under way, and must reach the server although another piece is open by
  // then.
  const save = await holdBack(`/api/content/pieces/${second}`, 'PATCH');
  await typeAtEnd(', and more');
  await save.arrival;
  await title.fill('Second title');
  await page.getByLabel('Who will read it?').fill('Sailors');
  await openOther('First piece');
  save.letGo();
  await draft.getByText('Text of the first').waitFor();
  // The text had no heading when it was created; giving the piece a title has put '# Second title'
  // in front of it.
  await expect
    .poll(() => readPiece(second))
    .toMatchObject({
      title: 'Second title',
      draft: '# Second title\n\nText of the second, and more',
      brief: { audience: 'Sailors' },
      refinerHistory: [],
    });

  const reading = await holdBack('/api/content/sources/from-file', 'POST');
  await page.getByRole('tab', { name: /Sources/ }).click();
  const buffer = Buffer.from('Facts that are long enough to be a source.');
  await page
    .locator('input[accept*=".docx"]')
    .setInputFiles({ name: 'facts.md', mimeType: 'text/plain', buffer });
  await reading.arrival;
  // The file was chosen in the first piece and is still being read when the second is opened, so
  // the source has to follow the piece and not the page.
  await openOther('Second title');
  await draft.getByText('and more').waitFor();
  reading.letGo();
  await expect.poll(async () => (await readPiece(first)).sources.length).toBe(1);
  // Checked only after the source has arrived in the first piece; any earlier, an empty list would
  // prove nothing.
  expect((await readPiece(second)).sources).toEqual([]);
  expect((await readPiece(first)).draft).toBe('Text of the first');
});

test('whoever goes on from the title to a place in the draft writes at that place', async () => {
  await writePiece('# Old\n\nPlaces matter.\n\nThe end', 'Old');
  await title.fill('A title that is a good deal longer');
  // The click also takes the focus out of the title, whose text goes into the heading. That grows
  // from 3 to 34 characters, so everything behind it moves by 31, and the caret must move along to
  // stay before 'Places'.
  await draft.getByText('Places matter.').click({ position: { x: 1, y: 5 } });
  await page.keyboard.insertText('All ');
  await draft.getByText('All Places matter.').waitFor();
});

test('whoever types while Lumora writes in the piece goes on at the same place, and the rest stays as it is', async () => {
  // Markdown in a less usual notation. An editor that wrote the whole draft out anew could turn it
  // into '-' and '**', which the exact comparison at the end would show.
  const rest = '* With __stars__';
  const id = await writePiece(`A very long beginning.\n\n${rest}\n\nThe end`, 'Shared piece');
  const save = await holdBack(`/api/content/pieces/${id}`, 'PATCH');
  await page.getByLabel('Who will read it?').fill('Sailors');
  await typeAtEnd(' comes');
  await save.arrival;
  // Both sides change while the save is held: the server's copy loses 'very long ' at the
  // beginning, and the page gains words at the end. The result must have both, and the caret must
  // stay at the end although the text before it is ten characters shorter.
  await server.patch(`/content/pieces/${id}`, { draft: `A beginning.\n\n${rest}\n\nThe end` });
  await page.keyboard.type(' soon');
  save.letGo();
  await draft.getByText('A beginning.').waitFor();
  await page.keyboard.type(' enough');
  await expect
    .poll(async () => (await readPiece(id)).draft)
    .toBe(`A beginning.\n\n${rest}\n\nThe end comes soon enough`);
  await saved.waitFor();
  await expect.poll(() => readPiece(id)).toMatchObject({ brief: { audience: 'Sailors' } });
});

test('what Lumora changes is marked, and goes back at a press or a key', async () => {
  const text = 'Ships leave at dawn.\n\nGulls follow them.';
  const id = await writePiece(text, 'Gulls and ships');
  // Raises on the window the events that accompany an edit by the assistant, so no model is
  // needed. The edit itself goes through the server, between the start event and the one that
  // reports the update.
  const raise = (name: string, detail: object) =>
    page.evaluate(
      ([name, detail]) => window.dispatchEvent(new CustomEvent(`kestrelbay:${name}`, { detail })),
      [name, detail] as const,
    );
  const edit = async () => {
    await raise('lumora-editing-piece', { pieceId: id, phase: 'start' });
    await server.patch(`/content/pieces/${id}`, { draft: text.replace('dawn', 'first light') });
    await raise('lumora-updated-piece', { pieceId: id, summary: '' });
    await raise('lumora-editing-piece', { phase: 'done', status: 'success' });
    await draft.getByText('Ships leave at first light.').waitFor();
    await button('Take back').waitFor();
  };
  await edit();
  // The marks are in the browser's highlight registry and not in elements, so no locator can find
  // them. Each range turned into a string gives its text, which shows that just the changed words
  // are marked and not the paragraph.
  const readMarked = () => page.evaluate(() => [...CSS.highlights.get('new-words')!].map(String));
  await expect.poll(() => readMarked()).toEqual(['first light']);
  await button('Take back').click();
  await draft.getByText('Ships leave at dawn.').waitFor();
  // The old text must be back on the server before the second round, or the same patch would set a
  // draft that is already there and change nothing.
  await saved.waitFor();
  await edit();
  await draft.press('Control+z');
  await draft.getByText('Ships leave at dawn.').waitFor();
  await expect.poll(async () => (await readPiece(id)).draft).toBe(text);
});

test('a final draft has what was written since, and neither it nor a new title stands in the way of undoing', async () => {
  const text = '# Waves\n\nThey rise.\n\nThey fall.';
  const id = await writePiece(text, 'Waves');
  const answer = JSON.stringify({ metaDescription: 'Of waves.', takeaways: ['In short'], faq: [] });
  // Finalizing asks the model twice, so two answers are held. The names only make up the number;
  // both calls get the same answer, which has the fields for either.
  const finishCalls = ['description', 'components'].map(() => provider.hold(answer));
  await button('Finalize').click();
  await typeAtEnd(' Twice a day.');
  for (const finish of finishCalls) finish();
  await button('Apply Final Draft').click();
  await draft.getByText('In short').waitFor();
  await draft.getByText('They fall. Twice a day.').waitFor();

  await title.fill('High waves');
  await title.press('Enter');
  await draft.getByText('High waves').waitFor();
  // Undo runs backwards through what was done: first the new title in the heading, then the final
  // draft, then the words typed while the model was working. Each takes one press.
  for (const gone of ['High waves', 'In short', 'Twice a day.']) {
    await draft.press('Control+z');
    await draft.getByText(gone).waitFor({ state: 'detached' });
  }
  await expect.poll(async () => (await readPiece(id)).draft).toBe(text);
});

test('files hold no final draft that the user has refused', async () => {
  const text = '# Waves\n\nThey rise.';
  const id = await writePiece(text, 'Refused waves');
  const finalDraft = '# Waves\n\n- In short\n\nThey rise.';
  const finalizeOutput = { finalDraft, inputDraft: text, bulletSummary: ['In short'], faqs: [] };
  const piece = { ...(await readPiece(id)), finalizeOutput };
  // The final draft is planted without a model: the piece is deleted and stored whole under the
  // same id, now with a finalizeOutput. The reload makes the page read it afresh.
  await server.delete(`/content/pieces/${id}`);
  await server.put(`/content/pieces/${id}`, piece);
  await page.reload();
  await openWriting();
  await button('Refused waves').click();
  await button(/^Finalize Output/).click();
  await button('See it in the text').click();
  await button('Keep my text').click();
  // Export is opened only once the refusal has been stored with the piece.
  await expect.poll(async () => (await readPiece(id)).finalizeOutput.isDecided).toBe(true);
  await button('More').click();
  await entry('Export');
  await page.getByText('You kept your own text').waitFor();
  await page.keyboard.press('Escape');
});

test('what cannot be saved stays, stops the next step, and is there after a restart', async () => {
  const id = await writePiece('Kept text', 'Unsaved piece');
  // Only saving fails; reading the piece still works, because other methods fall through to the
  // server.
  await page.route(`**/api/content/pieces/${id}`, (route) =>
    route.request().method() === 'PATCH'
      ? route.fulfill({ status: 500, json: { error: 'The disk is full' } })
      : route.fallback(),
  );
  await typeAtEnd(' with a new end');
  await page.getByText('The disk is full').waitFor();
  await button('Draft').click();
  await button('Write another').click();
  await page.getByText('Failed to save draft before generating a new one').waitFor();
  // The step saves first and gives up when that fails, so the model has not been asked at all.
  expect(provider.requests).toEqual([]);

  // Reloaded while saves are still refused. The server never got the new end, so it can come back
  // only from what the browser kept; with the route gone, it is then saved after all.
  await page.reload();
  await page.unrouteAll();
  await openWriting();
  await button('Unsaved piece').click();
  await draft.getByText('Kept text with a new end').waitFor();
  await expect.poll(async () => (await readPiece(id)).draft).toBe('Kept text with a new end');
});

test('contradicted claims are corrected, and brought back', async () => {
  const id = await writePiece('It was founded in 1990.', 'Checked piece');
  const summary = { hardFlags: 1, softFlags: 2, scopeSupported: 0, webVerified: 0, note: null };
  const claim = { claim: 'in 1990', status: 'web-contradicted', evidence: 'x.org', suggestedFix: 'in 1991' };
  const factCheckOutput = {
    findings: {
      scopeClaims: [
        { claim: 'founded', status: 'unsupported' },
        { claim: 'It', status: 'source-silent', suggestedFix: 'The port' },
        // Nobody can apply what nobody has suggested.
        { claim: 'was', status: 'source-silent' },
      ],
      statClaims: [claim],
    },
    summary,
    ranAt: new Date().toISOString(),
  };
  const piece = await readPiece(id);
  let step = { ...piece, factCheckOutput };
  // Both routes read step at the time of the request, so assigning it before a press decides what
  // that press is answered with.
  await page.route('**/api/content/fact-check', (route) => route.fulfill({ json: { piece: step } }));
  await page.route('**/api/content/fact-check/*', (route) => route.fulfill({ json: { piece: step } }));
  await button('Fact Check').click();
  await page.getByText('Suggested fix: in 1991').waitFor();
  await page.getByText('UNSUPPORTED', { exact: true }).waitFor();
  await page.getByText('1 contradicted · 2 soft flags').waitFor();
  await page.getByText('Include 1 soft flag').click();
  // A minute ahead, so that the answer is newer than anything the page has saved in the meantime.
  // The factCheckSnapshot beside it carries the draft from before the fixes.
  const updatedAt = new Date(Date.now() + 60_000).toISOString();
  step = { ...step, draft: 'It was founded in 1991.', factCheckSnapshot: piece.draft, updatedAt };
  // The two are the contradicted 'in 1990' and 'It', the one soft flag that comes with a
  // suggestion. 'founded' and 'was' have none and are not counted.
  await button('Apply 2 Fixes').click();
  await draft.getByText('in 1991').waitFor();
  step = { ...step, draft: piece.draft, factCheckSnapshot: '' };
  await button('Revert fixes').click();
  await draft.getByText('in 1990').waitFor();
  await button('Revert fixes').waitFor({ state: 'detached' });
});

test('a step goes on without the studio, is found on return and in other windows, and ends where somebody stops it', async () => {
  const id = await writePiece('Boats float.', 'Boats');
  provider.reply('# Late boats', { delayMs: FOR_EVER_MS });
  await button('Draft').click();
  await button('Write another').click();
  await button('Drafting…').waitFor();
  await button('Home').click();
  // A second window of the same browser context. The helpers above are bound to the first page, so
  // this one needs locators of its own.
  const other = await page.context().newPage();
  await other.goto(page.url());
  await other.getByRole('button', { name: 'Content', exact: true }).click();
  await other.getByRole('menuitem', { name: 'Writing' }).click();
  await other.getByRole('button', { name: 'Boats', exact: true }).click();
  await other.getByRole('button', { name: 'Drafting…' }).waitFor();
  await page.bringToFront();
  await openWriting();
  await button('Boats').click();
  await button('Stop').click();
  await other.getByRole('button', { name: 'Draft', exact: true }).waitFor();
  await button('Draft').waitFor();
  await expect.poll(() => page.getByRole('alert').count()).toBe(0);
  // One request in all: neither coming back to the piece nor opening it in the other window has
  // started the step again.
  expect(provider.requests).toHaveLength(1);
  expect((await readPiece(id)).draft).toBe('Boats float.');
  await other.close();
});

test('a state that was saved by name is looked at, deleted and taken back', async () => {
  const id = await writePiece('Gulls sleep on the old pier.', 'Birds');
  await button('More').click();
  await entry('Save State…');
  await page.getByLabel('Name (optional)').fill('As sent to Anna');
  await button('Save State').click();
  await typeAtEnd(' Terns do not.');
  await page.getByRole('tab', { name: 'Results' }).click();
  await button(/^Revision History/).click();
  await button(/As sent to Anna/).click();
  // 'Gulls sleep on the old pier.' has 28 characters. The sentence about terns was typed after the
  // state was saved, so it is missing here and makes up the one change shown next.
  await page.getByText('Captured draft preview (28 chars)').waitFor();
  await button('See it in the text').click();
  await page.getByText('1 change. Click one').waitFor();
  await button('Keep my text').click();
  const countStates = async () => (await readPiece(id)).refinerHistory.length;
  await button('Delete').click();
  await expect.poll(countStates).toBe(0);
  await button('Take back').click();
  await expect.poll(countStates).toBe(1);
});

test('a deleted piece comes back with all that it had', async () => {
  const id = await writePiece('Gulls sleep on the water.', 'Gulls');
  await server.post(`/content/pieces/${id}/checkpoint`, { label: 'As sent to Anna' });
  const before = await readPiece(id);
  // Makes sure that there is a history to lose; without an entry, the comparison at the end would
  // say nothing about it.
  expect(before.refinerHistory).toHaveLength(1);
  await button('More').click();
  await entry('Delete…');
  await button('Delete').click();
  await button('Take back').waitFor();
  // The piece is really gone from the server while the offer stands, not merely hidden on the
  // page.
  expect((await server.get(`/content/pieces/${id}`)).status).toBe(404);
  await button('Take back').click();
  await button('Gulls').click();
  await draft.getByText('Gulls sleep on the water.').waitFor();
  // Everything has to match, the id and the history included; only the time of the last change may
  // differ.
  await expect.poll(() => readPiece(id)).toEqual({ ...before, updatedAt: expect.any(String) });
});
