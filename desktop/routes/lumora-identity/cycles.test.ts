/*
 * Runs the revision, the pairwise audit and the review of pending proposals through their HTTP
 * routes, with a scripted model in place of a real one. Each test writes a keystones file, sets
 * the model's answer, posts to a route and then compares the reply, the file and the revision log.
 * The scripted answers mix usable decisions with malformed, repeated and contradictory ones, so
 * the expected counts show which of them are dropped. Decisions refer to keystones by their number
 * in the prompt, so the order in which keystones are listed decides what an answer means.
 */
import { expect, test } from 'vitest';
import { daysAgo, KEYSTONES, openIdentity } from './identity-test-server.js';

const LOG = 'memories/Lumora/revisions.jsonl';

type Keystone = { id: string; content: string; [field: string]: unknown };

/** Approved so many days ago. */
function keystone(id: string, days: number, fields: object = {}): Keystone {
  // The fields come last, so they can replace the defaults; an undefined one vanishes when the
  // file is written as JSON.
  return { id, content: `I am ${id}.`, category: 'values', approvedAt: daysAgo(days), ...fields };
}

/**
 * The denied entry is there from the start, so tests can tell that a cycle leaves it alone or adds
 * behind it.
 */
const openKeystones = (approved: Keystone[], pending: Keystone[] = []) =>
  openIdentity({ [KEYSTONES]: { approved, pending, denied: [{ id: 'd', content: 'No' }] } });

test('Lumora judges the keystones that were untouched for longest', async () => {
  // The last review counts, or the approval where there was none. That gives a (50 days), b (40),
  // c (30), d (20, though approved 60 days ago) and e (7.1) the numbers 1 to 5. At 6.9 and 3 days,
  // "recent" and "seen" were touched too lately, and "past" is retired.
  const identity = await openKeystones([
    keystone('recent', 6.9),
    keystone('seen', 90, { lastReviewedAt: daysAgo(3) }),
    keystone('d', 60, { lastReviewedAt: daysAgo(20), category: 'Values', reaffirmedCount: 2 }),
    keystone('c', 30, { reaffirmedCount: 3 }),
    keystone('a', 50),
    keystone('b', 40),
    keystone('past', 99, { status: 'retired' }),
    keystone('e', 7.1),
  ]);
  const reason = 'It still guides me.';
  // Numbers may come as a number, a string, a list in a string or an array. Once a keystone is
  // retired, merged or superseded, further decisions on it are dropped: 4 is already merged, 5
  // already superseded, and "1, 2" names the retired 1. Number 9 does not exist. Reaffirming 2
  // goes together with refining it.
  identity.answerWith(() => [
    { index: 1, disposition: 'RETIRE', reason: 'Over' },
    { index: '2', disposition: 'REFINE', newContent: ' I am sharp. ' },
    { index: '3, 4', disposition: 'MERGE', newContent: 'I am both.' },
    { index: '4', disposition: 'SUPERSEDE', newContent: 'A second successor' },
    { indices: [2], disposition: 'REAFFIRM', reason },
    { index: 5, disposition: 'SUPERSEDE', newContent: 'I am new.', newCategory: 'Capability' },
    { index: 5, disposition: 'retire' },
    { index: '1, 2', disposition: 'RETIRE' },
    { index: 9, disposition: 'RETIRE' },
    'nonsense',
  ]);
  const { body } = await identity.post('/lumora/keystones/revise');
  // Applied counts the retirement, the refinement, the merger and the succession; the
  // reaffirmation is counted apart.
  expect(body).toMatchObject({ success: true, ran: true, reviewed: 5, reaffirmed: 1, applied: 4 });

  const [question] = identity.questions as [{ messages: { content: string }[] }];
  expect(question).toMatchObject({ feature: 'lumora-keystone-revision', skipMemoryBundle: true });
  const prompt = question.messages[0]!.content;
  // The age shown runs from the approval, so d reads as 60 days old although its place in the list
  // comes from its review 20 days ago.
  expect(prompt).toContain('[1] category=values ~50 days old\n    "I am a."');
  expect(prompt).toContain('[4] category=Values ~60 days old reaffirmed 2x\n    "I am d."');
  // Keystones that are not up for judgement still appear as context, grouped by category.
  expect(prompt).toContain('[values]\n  - I am recent.\n  - I am seen.');
  expect(prompt).not.toContain('I am past.');

  const { approved, denied } = await identity.read(KEYSTONES);
  const find = (id: string) => approved.find((each: Keystone) => each.id === id);
  expect(find('a')).toMatchObject({ status: 'retired', retiredReason: 'Over' });
  expect(find('b')).toMatchObject({
    content: 'I am sharp.',
    reaffirmedCount: 1,
    reaffirmReasons: [{ reason }],
    revisions: [{ content: 'I am b.' }],
  });
  // New keystones are appended behind the eight old ones, which stay in the file with a changed
  // status. The merged one adds up the reaffirmations of its sources, 3 + 2 = 5, and categories
  // are put in lower case.
  expect(approved.slice(8)).toMatchObject([
    { content: 'I am both.', category: 'values', mergedFrom: ['c', 'd'], reaffirmedCount: 5 },
    { content: 'I am new.', category: 'capability', supersedes: ['e'], status: 'active' },
  ]);
  expect(find('d')).toMatchObject({ status: 'merged', mergedInto: approved[8].id });
  expect(find('e')).toMatchObject({ status: 'superseded', supersededBy: approved[9].id });
  expect(denied).toHaveLength(1);

  const { body: log } = await identity.get('/lumora/keystones/revisions');
  expect(log).toEqual({ total: 5, entries: body.entries });
  // The reaffirmation comes first in the log although the model gave it fifth.
  expect(log.entries.map(({ type }: { type: string }) => type)).toEqual([
    'reaffirm',
    'retire',
    'refine',
    'merge',
    'supersede',
  ]);
  // The limit shortens the entries but not the total.
  expect((await identity.get('/lumora/keystones/revisions?limit=1')).body).toEqual({
    total: 5,
    entries: [log.entries[0]],
  });
});

test('what changed while Lumora was thinking stays changed, and she thinks once at a time', async () => {
  // All four are equally old, so they are numbered in the order given here.
  const identity = await openKeystones(['a', 'b', 'c', 'd'].map((id) => keystone(id, 30)));
  // This runs while the first cycle waits for its model. An expectation that fails in here counts
  // as a failed model call, which the check for ran: true below then brings to light.
  identity.answerWith(async () => {
    expect((await identity.post('/lumora/keystones/revise')).body).toMatchObject({
      ran: false,
      reason: 'another revision cycle is already in progress for this profile',
    });
    await identity.post('/lumora/keystones/propose', { content: 'I was added.' });
    await identity.delete('/lumora/keystones/a');
    const { approved, denied } = await identity.read(KEYSTONES);
    await identity.write(KEYSTONES, {
      approved: approved.map((each: Keystone) => (each.id === 'b' ? { ...each, status: 'retired' } : each)),
      denied,
    });
    // By now a is deleted and b is retired, so both successors are dropped and only the refinement
    // of c is applied. The cycle has to work on the file as it is after the answer, or it would
    // bring a back and lose the added keystone.
    return [
      { index: 1, disposition: 'SUPERSEDE', newContent: 'a again' },
      { index: 2, disposition: 'SUPERSEDE', newContent: 'b again' },
      { index: 3, disposition: 'REFINE', newContent: 'I am sharp.' },
    ];
  });
  expect((await identity.post('/lumora/keystones/revise')).body).toMatchObject({ ran: true, applied: 1 });
  expect((await identity.read(KEYSTONES)).approved).toMatchObject([
    { id: 'b', status: 'retired', content: 'I am b.' },
    { id: 'c', content: 'I am sharp.' },
    { id: 'd', content: 'I am d.' },
    { content: 'I was added.' },
  ]);
});

// An Error is thrown by the test server's writeMemo, while strings arrive as they are. The half
// list holds one complete decision and one complete inner array, and neither may be picked out and
// used.
test.each([
  ['a failed call', new Error('No credit'), 'model call failed: No credit'],
  ['no words', ' ', 'empty model response'],
  ['prose', 'I would rather not.', 'unparseable response'],
  ['half a list', '[{"index": 1, "disposition": "RETIRE", "tags": ["a"]}, {"ind', 'unparseable response'],
])('a revision that comes to %s changes nothing', async (_case, memo, reason) => {
  const identity = await openKeystones([keystone('a', 30)]);
  const before = await identity.readText(KEYSTONES);
  identity.answerWith(() => memo);
  // Twice: the first run must not stay in the way.
  for (let run = 0; run < 2; run++) {
    expect((await identity.post('/lumora/keystones/revise')).body).toEqual({
      success: true,
      ran: false,
      reason,
      reviewed: 0,
      reaffirmed: 0,
      applied: 0,
    });
  }
  // Comparing the raw text also rules out that the file was rewritten with the same content.
  expect(await identity.readText(KEYSTONES)).toBe(before);
  expect(identity.exists(LOG)).toBe(false);
});

test('keystones that say the same become one, within a category and across', async () => {
  // Undefined and null both stand for a keystone without a category, once as an absent key and
  // once as null in the file.
  const identity = await openKeystones([
    ...[1, 2, 3, 4, 5, 6].map((number) => keystone(`v${number}`, 1, { category: 'Values' })),
    ...[1, 2].map((number) => keystone(`p${number}`, 1, { category: 'perspective' })),
    keystone('g1', 1, { category: undefined }),
    keystone('g2', 1, { category: null }),
  ]);
  identity.answerWith(({ feature, prompt }) => {
    // Only "values" has enough keystones for a question of its own. Of the four groups, [1, 1]
    // names just one keystone, the second has blank words, and [2, 3] needs v2, which the third
    // has taken. The fence and the bracketed 4 after the list must not disturb the parsing.
    if (feature === 'lumora-pairwise-audit') {
      return `\`\`\`json
        [{"sourceIndices": [1, 1], "newContent": "too few"},
         {"sourceIndices": [1, 2], "newContent": " "},
         {"sourceIndices": [1, 2], "newContent": "I am one."},
         {"sourceIndices": [2, 3], "newContent": "taken"}]
        \`\`\` I left [4] alone.`;
    }
    // With v1 and v2 merged, the numbering across categories starts anew: v3 to v6 are 1 to 4, p1
    // and p2 are 5 and 6, and g1 is 7.
    expect(prompt).toContain('[1] (values) "I am v3."');
    // The first group lies within a single category and is dropped here. "Perspective" is
    // recognised whatever its case, but "elsewhere" is no category in use, so that merger ends up
    // in "general".
    return [
      { sourceIndices: [1, 2], newContent: 'of one category' },
      { sourceIndices: [3, 5], newContent: 'I am two.', newCategory: 'Perspective', reason: ' Same ' },
      { sourceIndices: [7, 4], newContent: 'I am three.', newCategory: 'elsewhere' },
    ];
  });
  const { body } = await identity.post('/lumora/keystones/audit-pairwise');
  expect(body).toMatchObject({ success: true, ran: true, mergeCount: 3 });
  expect(body.entries).toMatchObject([
    { sourceIds: ['v1', 'v2'], newCategory: 'values', reason: 'Pairwise audit', source: 'pairwise-audit' },
    { sourceIds: ['v5', 'p1'], newCategory: 'perspective', reason: 'Same', source: 'pairwise-audit-cross' },
    { sourceIds: ['g1', 'v6'], newCategory: 'general', reason: 'Pairwise audit (cross-category)' },
  ]);
  expect((await identity.get('/lumora/keystones/revisions')).body.entries).toEqual(body.entries);
  const { approved } = await identity.read(KEYSTONES);
  // Three mergers of two sources each.
  expect(approved.filter(({ status }: Keystone) => status === 'merged')).toHaveLength(6);
  expect(await identity.read('memories/Lumora/pairwise-audit-state.json')).toEqual({
    lastPairwiseAuditAt: body.entries[0].appliedAt,
  });
});

test('an audit merges up to four keystones at once, and three groups within categories', async () => {
  // The remainder by 3 spreads them over c0 with 21 keystones and c1 and c2 with 20 each.
  const identity = await openKeystones(
    Array.from({ length: 61 }, (_, number) => keystone(`v${number}`, 1, { category: `c${number % 3}` })),
  );
  // Each category gets this same answer. The group of five is cut to its first four, so 6 and 7
  // are still free for the second group.
  identity.answerWith(() => [
    { sourceIndices: [1, 2, 3, 4, 5], newContent: 'x' },
    { sourceIndices: [6, 7], newContent: 'y' },
  ]);
  const { body } = await identity.post('/lumora/keystones/audit-pairwise');
  // The first category yields groups of 4 and 2, the second one of 4, and with that the limit of
  // three is reached.
  expect(body.entries.map(({ sourceIds }: { sourceIds: string[] }) => sourceIds.length)).toEqual([4, 2, 4]);
  // Two categories were enough, and 61 keystones are too many to be looked at together.
  expect(identity.questions).toHaveLength(2);
});

test('an audit whose calls have all failed was none; with few keystones there is none', async () => {
  // Three in one category are enough for the model to be asked, as the reason below shows.
  const identity = await openKeystones(['a', 'b', 'c'].map((id) => keystone(id, 1)));
  identity.answerWith(() => new Error('No credit'));
  expect((await identity.post('/lumora/keystones/audit-pairwise')).body).toEqual({
    success: true,
    ran: false,
    reason: 'model call failed: No credit',
    mergeCount: 0,
  });
  // No time may be noted for an audit that came to nothing, or it would pass for one that was
  // done.
  await expect(identity.read('memories/Lumora/pairwise-audit-state.json')).rejects.toThrow('ENOENT');
  await identity.write(KEYSTONES, { approved: [keystone('a', 1)] });
  expect((await identity.post('/lumora/keystones/audit-pairwise')).body).toMatchObject({
    ran: false,
    reason: 'no category meets minimum keystones for audit',
  });
});

test('Lumora clears the queue of what was proposed about her', async () => {
  // p0 is 20 days old and p10 is 10, while p11 has no time. Ten are shown per run, so P1 is p11,
  // P2 is p0, P3 is p1 and so on up to P10, which is p8.
  const proposals = Array.from({ length: 12 }, (_, number) =>
    keystone(`p${number}`, 0, {
      proposedAt: number === 11 ? undefined : daysAgo(20 - number),
      madeFrom: [`noted-in:gc_${number}`],
    }),
  );
  const identity = await openKeystones(
    [keystone('gone', 1, { status: 'retired' }), keystone('t', 1)],
    proposals,
  );
  // The one without a time comes first, then the oldest.
  identity.answerWith(() => [
    { pending: 'P1', disposition: ' deny ', reason: 'x'.repeat(800) },
    { pending: 1, disposition: 'APPROVE' },
    { pending: 'P2', disposition: 'MERGE', target: 'A99' },
    { pending: 'P2', disposition: 'APPROVE', reason: 'True' },
    { pending: 'P3', disposition: 'MERGE', target: 'A1', newContent: 'I am t, and more.' },
    { pending: 'P4', disposition: 'MERGE', target: 1 },
    { pending: 0, disposition: 'DENY' },
    { pendingId: 'p3', disposition: 'DENY' },
    { pending: 'P6', disposition: 'SHRUG' },
  ]);
  const { body } = await identity.post('/lumora/keystones/review-pending');
  // Five of the twelve are settled: p0 approved, p1 and p2 merged, p11 and p3 denied. That leaves
  // seven, among them P6, whose disposition is unknown.
  expect(body).toMatchObject({
    success: true,
    ran: true,
    reviewed: 10,
    approved: 1,
    merged: 2,
    denied: 2,
    skipped: 0,
    remaining: 7,
    model: 'claude-opus-5',
  });
  expect(identity.questions).toMatchObject([{ feature: 'lumora-pending-review', targetGenus: 'lumora' }]);

  const { approved, pending, denied } = await identity.read(KEYSTONES);
  // There is one revision for two mergers, because p2 came without new words and left the content
  // of t as it was.
  expect(approved.slice(1)).toMatchObject([
    {
      id: 't',
      content: 'I am t, and more.',
      mergedFrom: ['p1', 'p2'],
      revisions: [{ content: 'I am t.', reason: 'Merged pending proposal p1' }],
    },
    { id: 'p0', status: 'active', approvedBy: 'pending-review', reviewReason: 'True' },
    { id: 'p1', status: 'merged', mergedInto: 't' },
    { id: 'p2', status: 'merged', mergedInto: 't' },
  ]);
  expect(pending).toHaveLength(7);
  // A long reason is cut to 500 characters, and an absent one is stored as null.
  expect(denied.slice(1)).toMatchObject([
    { id: 'p11', reason: 'x'.repeat(500), deniedBy: 'pending-review' },
    { id: 'p3', reason: null },
  ]);
  expect((await identity.get('/lumora/keystones/revisions')).body.entries).toEqual(body.entries);

  // What the new words have taken in goes with its conversation, also where nobody knows what the old ones were made of.
  await identity.memoryManager.endTags('conversation:gc_1');
  const left = (await identity.read(KEYSTONES)).approved.map(({ id }: { id: string }) => id);
  expect(left).toEqual(['gone', 'p0', 'p2']);
});

test('a change that Lumora approves takes the place of what it changes', async () => {
  const change = (id: string, more: object) => keystone(id, 0, { proposedAt: daysAgo(1), ...more });
  const identity = await openKeystones(
    [keystone('a', 1), keystone('b', 1)],
    [
      change('p', { proposalType: 'refine', targetId: 'a', newContent: 'I am a, and brief.' }),
      change('q', { proposalType: 'supersede', targetId: 'b', newContent: 'I am c.' }),
      change('r', { proposalType: 'retire', targetId: 'gone' }),
    ],
  );
  identity.answerWith(() => ['P1', 'P2', 'P3'].map((pending) => ({ pending, disposition: 'APPROVE' })));
  const { body } = await identity.post('/lumora/keystones/review-pending');
  expect(body).toMatchObject({ approved: 2, skipped: 1, remaining: 1 });
  const { approved } = await identity.read(KEYSTONES);
  // The refinement changes a in place, while the succession keeps b and appends a new keystone.
  // Neither proposal is added with its own content.
  expect(approved).toMatchObject([
    { id: 'a', content: 'I am a, and brief.' },
    { id: 'b', status: 'superseded' },
    { content: 'I am c.', status: 'active', supersedes: ['b'] },
  ]);
});

test('a review without usable decisions leaves the queue as it is', async () => {
  const identity = await openKeystones([], [keystone('p', 0), keystone('q', 0)]);
  const review = async (body?: object) =>
    (await identity.post('/lumora/keystones/review-pending', body)).body;
  // The bracketed 1 in the second answer parses as a list but holds no decision. The third answer
  // is a proper decision about a proposal that was not shown, so the run counts although nothing
  // changes.
  for (const [memo, result] of [
    ['', { ran: false, reviewed: 0 }],
    ['I cannot, see [1].', { ran: false, reviewed: 0, reason: expect.stringContaining('no usable answer') }],
    ['[{"pending": 9, "disposition": "DENY"}]', { ran: true, reviewed: 1, skipped: 1, entries: [] }],
  ] as const) {
    identity.answerWith(() => memo);
    expect(await review({ maxPerRun: 1 })).toMatchObject(result);
  }
  identity.answerWith(() => new Error('No credit'));
  // A negative maximum does not keep the model from being asked, as the reason shows.
  expect(await review({ maxPerRun: -1 })).toEqual({
    success: true,
    ran: false,
    reason: 'model call failed: No credit',
    reviewed: 0,
  });
  expect((await identity.read(KEYSTONES)).pending).toHaveLength(2);
  // A string is written as it stands, so this file has no lists at all.
  await identity.write(KEYSTONES, '{}');
  expect(await review()).toMatchObject({ ran: false, reason: 'no pending proposals' });
});
