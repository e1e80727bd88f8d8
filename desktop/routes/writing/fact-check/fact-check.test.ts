/*
 * Runs the fact-check routes against a test server with a scripted model and scripted web results.
 * Model answers are queued with `provider.reply` in the order in which the calls will use them:
 * first the lane that reads the sources, then the one that reads web results, or a single one for
 * a correction. The tests follow a piece through checking, correcting and reverting, and look at
 * the answer, the stored piece and the last prompt. The server is shared, so its scripted state is
 * cleared before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { startWriting } from '../writing-test-server.js';

const writing = await startWriting();
const { provider, createPiece, post, patch } = writing;

/**
 * Three sentences for three kinds of claim: "offline" is matched by `SILENT`, "in 1990" by
 * `CONTRADICTED`. The passages in the fixtures must stand here word for word, or the replacements
 * find nothing.
 */
const DRAFT = 'It works offline. It was founded in 1990. It has 5 users.';
const CONTRADICTED = {
  claim: 'in 1990',
  status: 'web-contradicted',
  evidence: 'x.org: 1991',
  suggestedFix: 'in 1991',
};
/**
 * The fix contains the claim itself, so finding "offline" in a corrected draft does not prove that
 * the fix was missed.
 */
const SILENT = {
  claim: 'offline',
  status: 'source-silent',
  evidence: 'not mentioned',
  suggestedFix: 'mostly offline',
};
/**
 * Malformed on purpose: no claim, an unknown status, a list with an object in it and an object in
 * place of a text. The findings must still come out as plain texts.
 */
const ODD = { status: 'odd', evidence: ['x.org', { year: 1991 }], suggestedFix: { to: 'in 1991' } };
/**
 * The first claim has an empty query hint, so its own text "c0" has to serve as the query; the
 * others are searched as "q1", "q2" and so on.
 */
const claims = (count: number) =>
  Array.from({ length: count }, (_, index) => ({
    claim: `c${index}`,
    kind: 'stat',
    tavilyQueryHint: index ? `q${index}` : '',
  }));
/**
 * The first lane's answer as JSON text: one silent scope claim, and the given claims for the web
 * lane.
 */
const lane1 = (statClaimsForLane2: object[] = []) =>
  JSON.stringify({ scopeClaims: [SILENT], statClaimsForLane2 });
/**
 * Gives undefined when the route answers with an error, since that body has no `factCheck`.
 */
const run = async (pieceId: string) => (await post('/content/fact-check', { pieceId })).body.factCheck;

// The arrays are emptied in place because the tests reach them through the one shared `writing`
// object.
beforeEach(() => {
  provider.reset();
  writing.queries.length = 0;
  writing.webResults.length = 0;
});

// One piece goes through the whole course, so the steps build on each other and their order
// matters.
test('claims are held against the sources and the web, corrected, and brought back', async () => {
  const { id } = await createPiece({ draft: DRAFT });
  writing.webResults.push({ title: 'History', url: 'https://x.org/', snippet: 'Since 1991' });
  provider.reply(lane1(claims(12)));
  provider.reply(JSON.stringify({ statClaims: [CONTRADICTED, ODD] }));
  const factCheck = await run(id);
  // Of 12 claims the first 8 are searched and c8 to c11 are named in the note. The odd finding
  // counts in `webTotal`, making 2, but is no flag. The hard flag is the contradicted claim and
  // the soft one is the silent claim.
  expect(factCheck).toMatchObject({
    findings: {
      scopeClaims: [SILENT],
      statClaims: [CONTRADICTED, { status: 'odd', evidence: 'x.org', suggestedFix: '' }],
    },
    summary: {
      scopeTotal: 1,
      scopeSilent: 1,
      webTotal: 2,
      webContradicted: 1,
      hardFlags: 1,
      softFlags: 1,
      note: expect.stringMatching(/^Only the first 8 .* Not checked: “c8”, “c9”, “c10”, “c11”\.$/),
    },
    tavilyQueriesUsed: ['c0', 'q1', 'q2', 'q3', 'q4', 'q5', 'q6', 'q7'],
  });
  expect(writing.readLastPrompt()).toContain('[x.org] History: Since 1991');

  const apply = (includeSoftFlags?: boolean) =>
    post('/content/fact-check/apply-fixes', { pieceId: id, includeSoftFlags });
  // Typed after the check, " More." must survive the correction, while `factCheckedDraft` keeps
  // the text that was checked.
  await patch(`/content/pieces/${id}`, { draft: `${DRAFT} More.`, draftBase: DRAFT });
  provider.reply(JSON.stringify({ replacements: [{ fix: 1, find: 'in 1990', replace: 'in 1991' }] }));
  const corrected = DRAFT.replace('1990', '1991');
  expect((await apply()).body).toMatchObject({
    fixesApplied: 1,
    piece: {
      draft: `${corrected} More.`,
      factCheckSnapshot: `${DRAFT} More.`,
      factCheckedDraft: DRAFT,
      factCheckOutput: { fixesAppliedCount: 1 },
    },
  });
  // Soft flags are sent to the model only when the request asks for them.
  expect(writing.readLastPrompt()).not.toContain('mostly offline');

  // With soft flags the scope claim comes first, so fix 1 is now "offline" and "in 1990" is fix 2.
  // No replacement carries the number 2, so that claim is reported as missed.
  provider.reply(JSON.stringify({ replacements: [{ fix: 1, find: 'offline', replace: 'mostly offline' }] }));
  expect((await apply(true)).body).toMatchObject({
    fixesApplied: 1,
    piece: { factCheckOutput: { missedClaims: ['in 1990'] } },
  });
  await post('/content/fact-check/revert', { pieceId: id });

  // Models also hand back the whole draft.
  provider.reply(JSON.stringify({ revisedDraft: 'Whole' }));
  // Both fixes count as applied: "in 1990" no longer stands in the draft before this step, and the
  // fix for "offline" contains its own claim.
  expect((await apply(true)).body).toMatchObject({ fixesApplied: 2, piece: { draft: 'Whole' } });

  await patch(`/content/pieces/${id}`, { draft: 'Whole, and typed on', draftBase: 'Whole' });
  const { piece } = (await post('/content/fact-check/revert', { pieceId: id })).body;
  expect(piece).toMatchObject({ draft: `${corrected} More.`, factCheckSnapshot: '' });
  // Reverting drops what was typed after the correction from the draft, but the history keeps it.
  expect(piece.refinerHistory[0].inputDraft).toBe('Whole, and typed on');
  expect(piece.factCheckOutput).not.toHaveProperty('fixesAppliedAt');
  // The first revert has emptied the snapshot, so there is nothing left to go back to.
  expect((await post('/content/fact-check/revert', { pieceId: id })).status).toBe(400);
});

test('a title is corrected and brought back with the text, and one that the user gives meanwhile or later stays', async () => {
  const piece = await createPiece({ draft: '# Born in 1990\n\nText' });
  const body = { pieceId: piece.id };
  const factCheckOutput = { findings: { scopeClaims: [], statClaims: [CONTRADICTED] } };
  // The findings are written straight into the piece's file, so no check has to run first.
  await writing.writeWritingFile(`pieces/${piece.id}.json`, { ...piece, factCheckOutput });
  const rename = (title: string) => patch(`/content/pieces/${piece.id}`, { title });
  const apply = async (meanwhile: () => Promise<unknown>) => {
    const answer = { replacements: [{ fix: 1, find: 'in 1990', replace: 'in 1991' }] };
    const release = provider.hold(JSON.stringify(answer));
    const asked = provider.requests.length;
    const applying = post('/content/fact-check/apply-fixes', body);
    // Waits until the model has been asked. Only then does `meanwhile` run, so a rename falls
    // between reading the piece and storing the correction.
    await expect.poll(() => provider.requests.length).toBe(asked + 1);
    await meanwhile();
    release();
    return (await applying).body.piece;
  };
  const revert = async () => (await post('/content/fact-check/revert', body)).body.piece;
  const called = (title: string) => ({ title, draft: `# ${title}\n\nText` });

  expect(await apply(async () => {})).toMatchObject(called('Born in 1991'));
  expect(await revert()).toMatchObject(called('Born in 1990'));
  // The new title is first carried into the heading, and the passage "in 1990" is then found and
  // corrected there.
  expect(await apply(() => rename('Long ago, in 1990'))).toMatchObject(called('Long ago, in 1991'));
  await rename('Later');
  // The snapshot still has the heading "Long ago, in 1990", but the user has renamed the piece
  // since the correction, so the newer title wins.
  expect(await revert()).toMatchObject(called('Later'));
});

test('a figure in the middle of a long interview is held against the draft', async () => {
  // 80 characters repeated 400 times make 32,000 on each side of the sentence, so cutting the
  // source at either end would lose it. The draft's 14.2 does not occur in the source, so other
  // words have to lead to the passage.
  const talk = 'Well, that is how it went, and then we talked about something else for a while. '.repeat(400);
  const said = 'Jo Ray: The new ferry costs 12.4 million and sails from March.';
  const content = `${talk}\n${said}\n${talk}`;
  const { id } = await createPiece({
    draft: 'The ferry costs 14.2 million, says Jo Ray.',
    sources: [
      { id: 'a', type: 'text', label: 'Interview', content },
      { id: 'b', type: 'text', label: 'Other', content: talk },
    ],
  });
  provider.reply(lane1());
  await run(id);
  expect(writing.readLastPrompt().includes(said)).toBe(true);
});

test('what could not be checked is never shown as checked', async () => {
  const { id } = await createPiece({ draft: DRAFT });
  // Words around the JSON make the answer unreadable as a whole, and the note has to say so
  // instead of showing a clean result with no claims.
  provider.reply(`I found this: ${lane1()}`);
  expect(await run(id)).toMatchObject({
    summary: { scopeTotal: 0, note: expect.stringContaining('could not be read') },
  });
  // There are no web results here, so no answer for the second lane is queued.
  provider.reply(lane1(claims(1)));
  expect((await run(id)).summary).toMatchObject({
    scopeTotal: 1,
    note: expect.stringContaining('no evidence'),
  });
  writing.webResults.push({ title: 'T', url: '?', snippet: '' });
  provider.reply(lane1(claims(1)));
  // This failure hits the second lane: the first lane's finding stays and the note carries the
  // provider's message.
  provider.fail(401, 'invalid x-api-key');
  expect((await run(id)).summary).toMatchObject({
    scopeTotal: 1,
    note: expect.stringMatching(/web this time: .*invalid x-api-key/),
  });
  provider.reply(lane1([...claims(1), { claim: 'unsearched', kind: 'stat', tavilyQueryHint: 'offline' }]));
  provider.reply(JSON.stringify({ statClaims: [CONTRADICTED] }));
  expect((await run(id)).summary).toMatchObject({
    webTotal: 1,
    note: expect.stringMatching(/search has failed .* for: “unsearched”\.$/),
  });
  // A claim whose search failed must not reach the model, which would take it for one without
  // evidence.
  expect(writing.readLastPrompt()).not.toContain('unsearched');
  provider.fail(401);
  // When the first lane itself fails, the route gives no result and the stored one from the run
  // before remains.
  expect(await run(id)).toBeUndefined();
  expect((await writing.readPiece(id)).factCheckOutput?.summary.scopeTotal).toBe(1);
});

test('of a long source the model reads what the draft tells, also where a note follows the year', async () => {
  // The sentence has 64,000 characters on either side. Unicode counts the raised ³ as a number, so
  // a pattern for any numeric character would read "1627³" as one word and miss the draft's 1627.
  const content = `${'They sang at 5. '.repeat(4000)}It began in 1627³ there. ${'They sang at 5. '.repeat(4000)}`;
  const { id } = await createPiece({
    draft: 'It was in 1627.',
    sources: [{ id: 'a', type: 'text', label: 'Diary', content }],
  });
  provider.reply(lane1());
  await run(id);
  expect(writing.readLastPrompt()).toContain('It began in 1627³ there.');
});

// The rows stand for no findings at all, findings without a usable fix, and a passage that is not
// in the draft. The first two are refused before the model is asked, the last only after its
// answer.
test.each([
  [null, 'Run fact-check first — no findings available to apply.', 400],
  [
    { scopeClaims: [SILENT], statClaims: [{ ...CONTRADICTED, suggestedFix: '' }] },
    /^No applicable fixes/,
    400,
  ],
  [{ scopeClaims: [], statClaims: [CONTRADICTED] }, /Nothing was changed/, 500],
])('with the findings %j nothing is corrected', async (findings, error, status) => {
  const piece = await createPiece({ draft: 'Another text' });
  await writing.writeWritingFile(`pieces/${piece.id}.json`, {
    ...piece,
    factCheckOutput: findings && { findings },
  });
  provider.reply(JSON.stringify({ replacements: [{ fix: 1, find: 'in 1990', replace: 'in 1991' }] }));
  const answer = await post('/content/fact-check/apply-fixes', { pieceId: piece.id });
  expect(answer).toEqual({ status, body: { error: expect.stringMatching(error) } });
  expect((await writing.readPiece(piece.id)).draft).toBe('Another text');
});

// Source 1 is "War diary" and source 2 is "Letter". A number is replaced only where it clearly
// names a source: counts such as "2 ships", ranges, "note[1]" and the unknown [3] stay. The last
// rows expect their own text back.
test.each([
  ['[2]: "Four ships [1] were lost"', '“Letter”: "Four ships [1] were lost"'],
  [
    "2: “Four ships”, as in Source 1; 1: 'the crew's [2] ships'",
    "“Letter”: “Four ships”, as in “War diary”; “War diary”: 'the crew's [2] ships'",
  ],
  ['Sources 1 and 2 say so (source [2]).', '“War diary”, “Letter” say so (“Letter”).'],
  ['1–2 ships were lost, says source 2', '1–2 ships were lost, says “Letter”'],
  ['Source 2, 1 year later, and source 1 says', '“Letter”, 1 year later, and “War diary” says'],
  ...[
    'Neither [3] nor note[1] nor 2 ships',
    '1: 2 ships, and the source 2 years later repeats it',
    '1 – 2 years earlier. Sources 2 years later agree, sources 1–2 and 1 "near" too',
  ].map((text) => [text, text]),
])('a source is called by its name, which stays when others are added: %s', async (evidence, expected) => {
  const sources = ['War diary', 'Letter'].map((label) => ({
    id: label,
    type: 'text' as const,
    label,
    content: label,
  }));
  const { id } = await createPiece({ draft: DRAFT, sources });
  provider.reply(JSON.stringify({ scopeClaims: [{ ...SILENT, evidence }], statClaimsForLane2: [] }));
  expect((await run(id)).findings.scopeClaims).toEqual([{ ...SILENT, evidence: expected }]);
});
