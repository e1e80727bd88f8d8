/*
 * Drives the writing screens in a real browser against a test server, with a fake provider
 * answering in place of a model. Page, server and provider are shared by the tests, so pieces pile
 * up from one to the next, and each test finds its own by title, text or type. Most of them set
 * the provider's reply before the press that needs it, and check both what the page shows and what
 * the server has stored.
 */
import sharp from 'sharp';
import { afterAll, expect, test, vi } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';
import { startFakeProvider } from '#desktop/testing/fake-provider.js';
import type { WritingPiece } from '#shared/writing/writing.js';

/**
 * Written to the server as a file and expected back in the copied text with the same base64.
 */
const PIXEL =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

const provider = await startFakeProvider();
afterAll(provider.stop);
// The addresses must be in the environment before the server starts, so that its calls reach the
// fake provider.
for (const [name, address] of Object.entries(provider.env)) vi.stubEnv(name, address);
const server = await startTestServer({ settings: { openaiApiKey: 'a' } });
const page = await openInterface({ shell: server.host.shell, url: server.url });

/**
 * Names are matched in full, so “New” does not also find “New tone profile”. A regular expression
 * serves where a label has more to it.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const field = (name: string | RegExp) => page.getByRole('textbox', { name, exact: true });
const entry = (name: string) => page.getByRole('menuitem', { name, exact: true }).click();
const draft = field('Draft');
/**
 * Looked up afresh at each use, so waiting for it before a change has begun to save may find the
 * earlier “Saved”.
 */
const saved = page.getByText('Saved', { exact: true });

/**
 * The piece is made through the server and not on the page, which has to be reloaded or opened
 * anew where it must show it.
 */
async function createPiece(piece: Partial<WritingPiece>): Promise<WritingPiece> {
  return (await server.post('/content/pieces', { writingType: 'blog', ...piece })).body.piece;
}

/**
 * The list is only used for its ids: each piece is then fetched by itself to get it whole, with
 * its draft and sources.
 */
async function readPieces(): Promise<WritingPiece[]> {
  const { pieces } = (await server.get('/content/pieces')).body;
  return Promise.all(
    pieces.map(async ({ id }: WritingPiece) => (await server.get(`/content/pieces/${id}`)).body.piece),
  );
}

/**
 * The reload makes the page fetch pieces that were created behind its back.
 */
async function openPiece(title: string): Promise<void> {
  await page.reload();
  await openWriting();
  await button(title).click();
  await draft.waitFor();
}

async function openWriting(): Promise<void> {
  await button('Content').click();
  await entry('Writing');
  await page.getByRole('heading', { name: 'Writing' }).waitFor();
}

/**
 * The click gives the editor the focus, and Control+End then puts the cursor behind the last word,
 * wherever the click fell.
 */
async function typeAtEnd(text: string): Promise<void> {
  await draft.click();
  await page.keyboard.press('Control+End');
  await page.keyboard.type(text);
}

// The draft mixes Markdown that needs care when pasted (a heading, an aligned table, a footnote,
// struck text, checkboxes) with images of which two are the profile's own files. The other three
// are an address of the server that is no file, a foreign host and a file that does not exist.
test('a piece is pasted with its own images, and without anything else that its text names', async () => {
  const image = { projectId: 'profile', filePath: 'images/a b.png', base64: PIXEL };
  await server.post('/fs/write-binary', image);
  // Wider than a page on purpose: its 1200 pixels must come out with a width of 600.
  const photo = sharp({ create: { width: 1200, height: 10, channels: 3, background: 'teal' } }).png();
  const base64 = (await photo.toBuffer()).toString('base64');
  await server.post('/fs/write-binary', { projectId: 'profile', filePath: 'images/wide.png', base64 });
  const own = '/api/fs/raw?filePath=images%2Fa%20b.png&projectId=profile';
  const others = ['/api/settings', '//example.org/a.png', '/api/fs/raw?filePath=none.png&projectId=profile'];
  await createPiece({
    title: 'Tides & <Seals>',
    draft: [
      '## What the sea does',
      '| Tide |\n| ---: |\n| High |',
      'Seals sleep[^a] there.\n\n[^a]: Ibid.',
      '~~1.000 €~~ 900 €\n\n- [x] Checked\n- [ ] Signed',
      ...[own, ...others, own.replace('a%20b', 'wide')].map((source) => `![](${source})`),
    ].join('\n\n'),
  });
  await openPiece('Tides & <Seals>');
  // Typed just before the export and not waited for, so the copy must take the words from the
  // editor's present state.
  await typeAtEnd('And so on');
  await button('More').click();
  await entry('Export…');

  // Listening begins only now, after the page has drawn the draft, so that the requests caught are
  // those of the copying.
  const asked: string[] = [];
  page.on('request', (request) => asked.push(request.url()));
  // The clipboard's write is replaced within the page, and what it was given is kept on the
  // window, by type, for the test to read.
  await page.evaluate(() => {
    const copied: Record<string, string> = {};
    navigator.clipboard.write = async ([item]) => {
      for (const type of item!.types) copied[type] = await (await item!.getType(type)).text();
      Object.assign(window, { copied });
    };
  });
  await button(/^Copy for Google Docs/).click();
  await page.getByText('Copied! Paste anywhere').waitFor();
  const copied = await page.evaluate<Record<string, string>>('copied');
  expect(copied['text/html']).toMatch(/<strong>Meta Title:<\/strong> Tides &amp; &lt;Seals&gt;<\/p><hr/);
  expect(copied['text/html']).toMatch(/<h2 style="[^"]*font-size: 14pt[^"]*">What the sea does/);
  expect(copied['text/html']).toContain('And so on');
  // The footnote's name becomes a number, both in the sentence and before the note at the end.
  expect(copied['text/html']).toMatch(/sleep<sup>1<\/sup> there\.<\/p>\s*<p [^>]*><sup>1<\/sup> Ibid\./);
  expect(copied['text/html']).toMatch(/<td [^>]*style="border: 1px solid [^"]*text-align: right;">High/);
  // The s flag lets the dots run across line ends, as the struck price and the checkboxes stand in
  // different blocks.
  expect(copied['text/html']).toMatch(/<s>1\.000 €<\/s> 900 €.*☑ Checked.*☐ Signed/s);
  // The order of the images is checked too. Own files are embedded as data, and the three others
  // keep their addresses, with the ampersand escaped as HTML requires.
  const sources = [...copied['text/html']!.matchAll(/<img src="([^"]*)"/g)].map(([, source]) => source);
  expect(sources).toEqual([
    `data:image/png;base64,${PIXEL}`,
    ...others.map((source) => source.replace('&', '&amp;')),
    `data:image/png;base64,${base64}`,
  ]);
  expect(copied['text/html']).toMatch(/<img [^>]* width="600">/);
  expect(copied['text/plain']).toMatch(/^Meta Title: Tides & <Seals>\n\n---\n\n## What/);
  // Keeping an address in the text must not mean that it was fetched.
  expect(asked.filter((address) => /settings|example\.org/.test(address))).toEqual([]);
});

// The date in the name changes from day to day, so the name is read from the dialog and compared
// with that of the download. Umlauts stay, while the comma goes and spaces become hyphens.
test('a file has the name that was shown, and the last words that were typed', async () => {
  await createPiece({ title: 'Über Ebbe, Flut', draft: 'The moon' });
  await openPiece('Über Ebbe, Flut');
  await typeAtEnd(' is full');
  await button('More').click();
  await entry('Export…');
  await page.getByLabel('Prefix filename with date').check();
  const name = await page.getByText(/^\d{4}-\d\d-\d\d-über-ebbe-flut\.md$/).textContent();
  // The wait begins before the press and is awaited after it, or a quick download could be missed.
  const download = page.waitForEvent('download');
  await button(/^Download \.md/).click();
  const file = await download;
  expect(file.suggestedFilename()).toBe(name);
  const content = await new Response((await file.createReadStream()) as never).text();
  expect(content).toContain('The moon is full');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
});

// Both hosts end in .invalid, which never resolves, so the pictures cannot be had even after
// consent, and the file must still be made.
test('an export asks once before it fetches pictures, and tells from where', async () => {
  const draft = '![Map](https://maps.invalid/a.png?words=all) ![Logo](https://logos.invalid/b.png)';
  await createPiece({ title: 'Currents', draft });
  await openPiece('Currents');
  const question = page
    .getByRole('alertdialog')
    .or(page.getByRole('dialog'))
    .filter({ hasText: 'Fetch pictures' });
  // Exports once and answers the question as many times as there are answers. Without one the
  // download has to come by itself, as a question left open would hold it up until the wait fails.
  const save = async (...answers: string[]) => {
    await button('More').click();
    await entry('Export…');
    const download = page.waitForEvent('download');
    await button(/^Download \.docx/).click();
    for (const answer of answers) {
      await question.getByText('maps.invalid and logos.invalid').waitFor();
      await question.getByRole('button', { name: answer }).click();
    }
    await download;
    await page.getByRole('dialog').waitFor({ state: 'detached' });
  };
  // Three exports in a row: a refusal is not remembered, so the second asks again, but after
  // consent the third asks nothing.
  await save('Leave Them Out');
  await save('Fetch Pictures');
  await save();
});

test('drafts become a new piece, in the order and on the base that were chosen', async () => {
  // Sixty words, which is above the 50 that a donor must exceed.
  const long = (word: string) => `${word} `.repeat(60);
  const donors = [];
  for (const title of ['Ants', 'Bees', 'Cats']) {
    donors.push((await createPiece({ title, draft: long(title) })).id);
  }
  await page.reload();
  await openWriting();
  await button('New').click();
  await entry('Compose from drafts…');
  // Ticked in another order than they were created: Cats is A, Ants is B and Bees is C.
  for (const name of ['Cats', 'Ants', 'Bees']) await page.getByRole('checkbox', { name }).check();
  await page.getByRole('radio', { name: 'Draft B is the base' }).check();
  await page.getByText('Ready — 3 donors, base: B').waitFor();
  // Without Cats the letters move up, and Ants, which was B and the base, must still be the base
  // as A.
  await page.getByRole('checkbox', { name: 'Cats' }).uncheck();
  await page.getByText('Ready — 2 donors, base: A').waitFor();

  // Choices have been made, so Cancel asks first. Keeping them leaves the dialog open for the next
  // step.
  await button('Cancel').click();
  await button('Keep it').click();
  // One that is deleted before the dialog opens again takes no other's place.
  const { id } = await createPiece({ title: 'Dogs', draft: 'Dogs '.repeat(60) });
  await page.getByRole('checkbox', { name: 'Dogs' }).check();
  await page.getByText('Ready — 3 donors').waitFor();
  // Deleted on the server while it is chosen. After the reload the two other choices are still
  // there, and the missing one is told of.
  await server.delete(`/content/pieces/${id}`);
  await page.reload();
  await openWriting();
  await button('New').click();
  await entry('Compose from drafts…');
  await page.getByText('Ready — 2 donors, base: A').waitFor();
  await page.getByText('A piece that you had chosen is no longer there.').waitFor();
  // The first attempt fails, and the second is made without choosing again: a failure must leave
  // the dialog and its choices as they were.
  provider.reply({ status: 500, message: 'Busy' });
  await button('Compose').click();
  await page.getByRole('alert').waitFor();
  provider.reply('# Ants and bees\n\nThey work together.');
  await button('Compose').click();
  await draft.getByText('They work together.').waitFor();
  const piece = (await readPieces()).find(({ title }) => title === 'Ants and bees');
  // The ids are in the order of ticking without Cats: Ants, then Bees, with the base at 0.
  expect(piece?.composedFrom).toMatchObject({ donorPieceIds: [donors[0], donors[1]], baseIdx: 0 });
});

// Six files for four places, two of them too short, so three kinds of outcome meet in one upload.
test('of drafts that cannot be merged each is named', async () => {
  await page.reload();
  await openWriting();
  await button('New').click();
  await entry('Compose from drafts…');
  await page.getByText('From uploads', { exact: true }).click();
  const chooser = page.waitForEvent('filechooser');
  await button(/^Add draft/).click();
  // The names a and b sort before c and get 25 characters, below the minimum of 100, while the
  // others get 300. Only the first four are read: a and b fail, c and d become drafts, and e and f
  // are left out.
  const files = ['a', 'b', 'c', 'd', 'e', 'f'].map((name) => ({
    name: `${name}.txt`,
    mimeType: 'text/plain',
    buffer: Buffer.from('word '.repeat(name < 'c' ? 5 : 60)),
  }));
  await (await chooser).setFiles(files);
  const problems = page.getByRole('alert');
  await problems.waitFor();
  // One line for each file that failed, and those without room together in the last.
  expect((await problems.innerText()).split('\n')).toEqual([
    expect.stringMatching(/^a\.txt: /),
    expect.stringMatching(/^b\.txt: /),
    'Left out, as there is room for 4: e.txt, f.txt',
  ]);
  await page.getByText('Donor Drafts (2/4)').waitFor();
  // Two drafts are chosen by now, so Escape brings up the question and Discard answers it, which
  // leaves no choices for the tests that follow.
  await page.keyboard.press('Escape');
  await button('Discard').click();
});

// The text is stopped midway, and what had arrived by then must stand in the draft.
test('a composition that is stopped keeps what has been written', async () => {
  for (const title of ['Elks', 'Foxes']) await createPiece({ title, draft: `${title} `.repeat(60) });
  await page.reload();
  await openWriting();
  await button('New').click();
  await entry('Compose from drafts…');
  for (const name of ['Elks', 'Foxes']) await page.getByRole('checkbox', { name }).check();
  // With 999 sentences and a pause between the parts, the text is still coming when Stop is
  // pressed.
  provider.reply(`# Elks and foxes\n\n${'They share a wood. '.repeat(999)}`, { pauseMs: 20 });
  await button('Compose').click();
  await page.getByText('They share a wood.').waitFor();
  await button('Stop').click();
  await draft.getByText('They share a wood.').waitFor();
});

// Composing goes on after its dialog is closed, so the user can write meanwhile. The stop may
// remove what belongs to the composition, but not the piece begun beside it.
test('who begins a text while drafts are composed gets a piece of their own, which a stop leaves alone', async () => {
  for (const title of ['Dunes', 'Reefs']) await createPiece({ title, draft: `${title} `.repeat(60) });
  await page.reload();
  await openWriting();
  await button('New').click();
  await entry('Compose from drafts…');
  for (const name of ['Dunes', 'Reefs']) await page.getByRole('checkbox', { name }).check();
  // Delayed by a minute, so that no answer arrives during the test.
  provider.reply('# Dunes and reefs', { delayMs: 60_000 });
  await button('Compose').click();
  await expect.poll(() => provider.requests.length).toBeGreaterThan(0);
  // While composing runs, Escape closes the dialog without a question.
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await button('New').click();
  await entry('Blog Post');
  await draft.click();
  await page.keyboard.type('My own words');
  const findOwn = async () => (await readPieces()).filter((piece) => piece.draft === 'My own words');
  // The new piece must be on the server before the stop, or the checks after it would prove
  // nothing.
  await expect.poll(findOwn).toHaveLength(1);
  // What failed in an earlier test has left a piece behind.
  const isComposed = (piece: WritingPiece) => piece.composedFrom?.donorTitles.includes('Dunes');
  // Stopped through the server, as the dialog with its Stop button is closed. The slash in the
  // errand's name is encoded to stay within one part of the path.
  await server.post('/errands/content%2Fcompose/stop');
  await expect.poll(async () => (await readPieces()).filter(isComposed)).toEqual([]);
  // The user's words are still there, and no donor has been added to the sources of that piece.
  await expect.poll(() => findOwn()).toMatchObject([{ sources: [] }]);
});

// Goes from a new press profile through the questions to the finished release. The questions are
// asked for twice, with an answer in between, to see which answers stay and which question each is
// filed under.
test('an interview becomes a press release with its quotes, which can be edited without haste', async () => {
  await openWriting();
  await button('New').click();
  await entry('Compose from Q&A…');
  await button('Create Press Profile first').click();
  await field('Profile Label').fill('Harbour');
  await field('Name').fill('Ines Marlow');
  await field('Role / Title').fill('Pilot');
  await button('Create Profile').click();
  await field(/^Brief/).fill('A new lighthouse');
  await button('Add Text').click();
  await field('Text').fill('It is 40 metres high.');
  await button('Add').click();

  // Three questions, of which the first and third are answered and the second is skipped.
  provider.reply(JSON.stringify({ questions: ['Why now?', 'How high?', 'Who pays?'] }));
  await button('Generate Questions').click();
  await page.getByText('Why now?').waitFor();
  await field('Your answer').fill('Because ships are larger.');
  await button('Next →').click();
  await button('Skip').click();
  await field('Your answer').fill('All of us.');
  // Two new questions for three old ones. The first takes the new wording and keeps its answer,
  // and the third stays because it has been answered.
  provider.reply(JSON.stringify({ questions: ['What changes?', 'For whom?'] }));
  await button('Regenerate').click();
  await page.getByText('What changes?').waitFor();
  await expect.poll(() => field('Your answer').inputValue()).toBe('Because ships are larger.');
  await button('Question 3 — answered').click();
  await button('Create Press Release').click();
  await page.getByRole('tab', { name: 'Quotes 2' }).click();

  const piece = (await readPieces()).find(({ writingType }) => writingType === 'press_release');
  const speaker = { speakerName: 'Ines Marlow', speakerRole: 'Pilot' };
  // Two quotes come of three questions, since the skipped one gives none. The first stands under
  // the new wording, “What changes?”, and the other under the old “Who pays?”. Both carry the
  // speaker from the profile.
  expect(piece).toMatchObject({
    brief: { angleNotes: 'A new lighthouse', targetLength: 450 },
    sources: [{ type: 'text', content: 'It is 40 metres high.' }],
    quotationsList: [
      { text: 'Because ships are larger.', questionContext: 'What changes?', ...speaker },
      { text: 'All of us.', questionContext: 'Who pays?', ...speaker },
    ],
  });

  // Nothing is clicked before the typing, so the new quotation must take the focus by itself.
  await button('Add quotation').click();
  await page.keyboard.type('Nobody ');
  // Waiting for “Saving…” first makes sure that the “Saved” after it belongs to this change. The
  // pause falls behind a space, so a save that trimmed the text or took the focus would spoil
  // “Nobody sleeps.”.
  await page.getByText('Saving…', { exact: true }).waitFor();
  await saved.waitFor();
  await page.keyboard.type('sleeps.');
  await expect.poll(() => field('Quotation 3').inputValue()).toBe('Nobody sleeps.');
  await saved.waitFor();
});

// Covers a profile's whole life: a sample is added, analysed, viewed and discarded, and the piece
// that used it ends without one.
test('a voice is learnt from samples, and shown however a model has described it', async () => {
  await createPiece({ title: 'Voices', draft: 'Text' });
  await openPiece('Voices');
  await button('New tone profile').click();
  await button('Paste text').click();
  // With 99 characters the sample cannot be added yet. The next one has 130 and can.
  await field('Sample').fill('x'.repeat(99));
  await expect.poll(() => button('Add sample').isDisabled()).toBe(true);
  await field('Sample').fill('Plain words, all of them. '.repeat(5));
  await button('Add sample').click();
  // The reply is valid JSON in uneven shapes: a plain string for the descriptors, and an object
  // among the phrases. The view must show the phrase that can be read and leave out the heading of
  // the descriptors.
  provider.reply(
    JSON.stringify({
      summary: 'Plain.',
      tone_descriptors: 'dry',
      vocabulary: { common_phrases: [{ a: 1 }, 'so be it'] },
    }),
  );
  await button('Analyze & Save').click();
  await button('View this tone profile').click();
  await page.getByText('so be it').waitFor();
  await expect.poll(() => page.getByText('Tone Descriptors').count()).toBe(0);
  await button('Discard Profile').click();
  await button('Discard').click();
  await page.getByRole('combobox', { name: 'Voice' }).getByText('No tone profile').waitFor();
  await saved.waitFor();
  const piece = (await readPieces()).find(({ title }) => title === 'Voices');
  // Discarding a profile must also reach the stored piece, which would otherwise point to one that
  // is gone.
  expect(piece?.toneProfileId).toBeNull();
});

// The same file is given to both places. A source may be cut as long as it says so, but a donor is
// refused, since its missing end would go unnoticed.
test('of a text that is too long, a source says so, and no draft is merged without its end', async () => {
  await createPiece({ title: 'The war', draft: 'It was long.' });
  await openPiece('The war');
  // Six characters repeated 20,000 times make 120,000. The message counts 119,999, without the
  // space at the end.
  const file = { name: 'book.txt', mimeType: 'text/plain', buffer: Buffer.from('Storm '.repeat(20_000)) };
  await page.getByRole('tab', { name: /Sources/ }).click();
  await page.locator('input[accept*=".docx"]').setInputFiles(file);
  await button('book (truncated)').waitFor();
  await page.getByText(/^“book” is too long for a source\. Only its first 100,000 of 119,999/).waitFor();

  await page.reload();
  await openWriting();
  await button('New').click();
  await entry('Compose from drafts…');
  await page.getByText('From uploads', { exact: true }).first().click();
  await page.locator('input[accept*=".docx"]').setInputFiles(file);
  await page.getByText(/^book\.txt is too long to be merged/).waitFor();
  // No row with a remove button means that nothing of the file was taken in, not even its
  // beginning.
  expect(await button('Remove this donor').count()).toBe(0);
});
