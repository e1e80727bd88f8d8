/*
 * Tests the draft route from the request to the stored piece, with a fake provider in place of a
 * model. A test makes a piece, sets the next reply, posts, and then looks at the answer, the last
 * prompt or the file. Covered are the prompts of both kinds of writing, drafts that break off,
 * failures, and changes that the user makes while the model works. All tests share one server and
 * provider, so each sets its own reply before it asks.
 */
import { expect, test, vi } from 'vitest';
import type { ReplyOptions } from '../../../testing/fake-provider.js';
import { startWriting } from '../writing-test-server.js';

const writing = await startWriting();
const { provider, createPiece, post, patch, request } = writing;

/**
 * The release test has the model misquote this sentence and expects these words back.
 */
const QUOTE = 'We wanted people to own what they write down, for good.';

test('a blog post is written from all that the piece tells', async () => {
  const piece = await createPiece({
    title: 'Old title',
    brief: { angleNotes: ' Own your notes ', targetLength: 800, audience: 'Writers' },
    targetKeyword: 'best tools FOR the job',
    sitemapUrl: 'https://notes.example/map.xml',
    sources: [
      { id: 's', type: 'url', label: 'Study', content: 'Notes last.', sourceUrl: 'https://a.example/' },
    ],
    releaseDate: '2026-05-17',
  });
  // Ten more than the prompt takes, to show where the list is cut.
  const sitemapPages = Array.from({ length: 60 }, (_, index) => ({
    url: `https://notes.example/${index + 1}`,
    title: 'Page',
  }));
  // Written straight to the file, so that the piece holds pages and a finalised text before the
  // route reads it.
  await writing.writeWritingFile(`pieces/${piece.id}.json`, {
    ...piece,
    sitemapPages,
    finalizeOutput: { finalDraft: 'x' },
  });
  // The fence and the block label have to go from the stored draft, and the heading becomes the
  // title in place of "Old title".
  provider.reply('```markdown\n# Own your notes\n\n**AB-01:** Text.\n```');
  const { status, body } = await post('/content/draft', { pieceId: piece.id });
  expect({ status, body }).toMatchObject({
    status: 200,
    body: {
      success: true,
      piece: { title: 'Own your notes', draft: '# Own your notes\n\nText.', finalizeOutput: null },
    },
  });
  const prompt = writing.readLastPrompt();
  // The prompt is searched in its escaped form, hence the doubled backslashes. The blank line
  // right after [i50] shows that no page 51 follows.
  for (const line of [
    'Working title: Old title',
    'override default templates):\\nOwn your notes\\nTarget length: ~800 words\\nAudience: Writers\\n\\n---\\nSEO',
    'Best Tools for the Job',
    'INTERNAL PAGES (from notes.example)',
    '[i50] https://notes.example/50 — Page\\n\\n',
    'url: https://a.example/',
    'Reminder: external sources are linked inline',
  ]) {
    expect(prompt).toContain(line);
  }
  // The piece has a release date, yet a blog post must not hear of a dateline or of quotations.
  expect(prompt).not.toMatch(/dateline|QUOTATIONS/);
});

test('what a window reads while it is written is kept where it breaks off, and a refusal is none', async () => {
  const headers = { 'Content-Type': 'application/json', Prefer: 'respond-async' };
  // The request asks not to wait for the result, so the helper waits until the provider has been
  // asked. Otherwise the next call could set its reply before this one is fetched.
  const write = async (answer: string, options?: ReplyOptions) => {
    const { id } = await createPiece();
    provider.reply(answer, options);
    const asked = provider.requests.length;
    await request('/content/draft', { method: 'POST', headers, body: JSON.stringify({ pieceId: id }) });
    await expect.poll(() => provider.requests.length).toBe(asked + 1);
    return id;
  };
  const refused = await write('I’m sorry, but I can’t help with that.');
  // Has a preamble and a fence that is never closed. The kept half must begin at the heading all
  // the same.
  const half = await write(
    `Here is the draft:\n\n\`\`\`markdown\n# Own your notes\n\n${'They last. '.repeat(50)}`,
    { cutOff: true },
  );
  const endless = await write(`# Own your notes\n\n${'They last. '.repeat(50)}`, { outOfTokens: true });
  // The drafts are stored after the request has been answered, so the files are polled.
  for (const id of [half, endless]) {
    await expect
      .poll(async () => (await writing.readPiece(id)).draft)
      .toMatch(/^# Own your notes\n\nThey last/);
  }
  // Looked at last, when both later drafts are stored. The refusal has left the draft as empty as
  // it was.
  expect((await writing.readPiece(refused)).draft).toBe('');
});

test('a press release says who, where and when, and quotes people with their own words', async () => {
  const { body } = await post('/content/press-profiles', {
    label: 'Acme',
    organization: { name: 'Acme', location: 'Portland, OR, USA' },
  });
  const piece = await createPiece(
    {
      pressProfileId: body.profile.id,
      quotationsList: [{ id: 'q', text: QUOTE, speakerName: 'Jo Ray', speakerRole: 'CEO' }],
      releaseDate: '2026-05-17',
      embargoUntil: '2026-05-17T09:05',
      targetKeyword: 'notes',
    },
    'press_release',
  );
  // Differs from what is wanted in four places: the city is a placeholder, the quote is reworded,
  // and an "About" section and a closing mark follow the text.
  provider.reply(
    `# Acme opens\n\nCITY, STATE — Acme opens.\n\n“We wanted people to own what they jot down,” said Jo Ray.\n\n## About Acme\n\n${'Acme makes notes. '.repeat(5)}\n\n###`,
  );
  // The user has travelled since the start, to where a day begins earlier.
  vi.stubEnv('TZ', 'Pacific/Auckland');
  const answer = await post('/content/draft', { pieceId: piece.id });
  // The city comes from the press profile and the quote from the list. Its final full stop turns
  // into a comma because "said Jo Ray" follows.
  expect(answer.body.piece.draft).toBe(
    `# Acme opens\n\nPORTLAND, OR — Acme opens.\n\n“${QUOTE.replace(/\.$/, ',')}” said Jo Ray.`,
  );
  const prompt = writing.readLastPrompt();
  expect(prompt).toContain('Date for the dateline: May 17, 2026 (user-specified release date)');
  // Date and time are those of `embargoUntil` as typed, although the time zone has changed since
  // the server started.
  expect(prompt).toContain('exactly \\"EMBARGOED UNTIL Sunday, May 17, 2026 at 9:05 AM\\" on its own line');
  expect(prompt).toContain('Attribution: Jo Ray, CEO');
  // The piece does have a target keyword, but a release is written without that section.
  expect(prompt).not.toContain('SEO TARGETING');
  vi.unstubAllEnvs();
});

test.each([
  ['a provider that fails', () => provider.fail(401), /Invalid API key/],
  ['an empty answer', () => provider.reply(' '), /empty draft/],
  ['an answer that breaks off', () => provider.reply('# Half a te', { outOfTokens: true }), /limit/],
])('%s leaves the piece as it is', async (_case, answer, message) => {
  const { id } = await createPiece({ draft: 'Mine' });
  // The whole file is compared, so a new history entry would show as well as a changed draft.
  const before = await writing.readWritingFile(`pieces/${id}.json`);
  answer();
  const { status, body } = await post('/content/draft', { pieceId: id });
  expect(status).toBe(500);
  expect(body.error).toMatch(message);
  expect(await writing.readWritingFile(`pieces/${id}.json`)).toBe(before);
});

test('a title given while a model writes stays, and stands above the new text', async () => {
  const { id } = await createPiece({ draft: '# Old\n\nText', useIdentityPrimer: true });
  // The new title comes after the route has noted the old one as `titleThen`. That difference
  // makes "Mine" replace the heading "New" in the written text, and the title is then read from
  // there.
  writing.meanwhile.run = () => patch(`/content/pieces/${id}`, { title: 'Mine' });
  provider.reply('# New\n\nNew text');
  const { piece } = (await post('/content/draft', { pieceId: id })).body;
  expect(piece).toMatchObject({ title: 'Mine', draft: '# Mine\n\nNew text' });
});

test('what the user writes while a model works is kept, and a piece deleted meanwhile stays away', async () => {
  const { id } = await createPiece({ draft: 'One', useIdentityPrimer: true });
  // Changes the draft and the keyword in mid-run. The keyword must survive, and "One, two" must
  // move to the history when the new draft takes its place.
  writing.meanwhile.run = () =>
    patch(`/content/pieces/${id}`, { draft: 'One, two', draftBase: 'One', targetKeyword: 'k' });
  provider.reply('# New');
  expect((await post('/content/draft', { pieceId: id })).body.piece).toMatchObject({
    draft: '# New',
    targetKeyword: 'k',
    refinerHistory: [{ inputDraft: 'One, two' }],
  });
  // Storing must fail with the same 404 as a later read, and must not create the piece again.
  writing.meanwhile.run = () => writing.delete(`/content/pieces/${id}`);
  provider.reply('# Newer');
  const gone = { status: 404, body: { error: 'Piece not found' } };
  expect(await post('/content/draft', { pieceId: id })).toEqual(gone);
  expect(await writing.get(`/content/pieces/${id}`)).toEqual(gone);
});

// An id that is missing differs from one that is valid but belongs to no piece.
test.each([
  [{}, 400, 'Valid pieceId required'],
  [{ pieceId: 'piece_gone' }, 404, 'Piece not found'],
])('%j is refused', async (body, status, error) => {
  expect(await post('/content/draft', body)).toEqual({ status, body: { error } });
});
