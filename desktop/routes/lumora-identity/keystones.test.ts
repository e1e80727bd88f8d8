/*
 * Exercises the keystone routes over requests and compares both the answers and the stored file.
 * Each test opens its own identity, seeded with the keystones it needs, so no test depends on
 * another's changes. The approve helper serves the cases in which a single proposal meets the same
 * three approved keystones. Together the cases fix how a keystone is added, proposed, approved,
 * denied and deleted, and that a refused approval leaves the store as it was.
 */
import { expect, test } from 'vitest';
import { KEYSTONES, openIdentity } from './identity-test-server.js';

/**
 * Matches any UTC time in ISO form, since the exact moment of a request cannot be known
 * beforehand.
 */
const NOW = expect.stringMatching(/^\d{4}-\d\d-\d\dT[\d:.]+Z$/);

test('what Lumora says about herself counts at once, however often she says it', async () => {
  const { get, post } = await openIdentity();
  // The fields come after the default content, so a call can replace it, as the blank content at
  // the end does.
  const propose = (fields: object) => post('/lumora/keystones/propose', { content: ' I hum. ', ...fields });
  const { body } = await propose({ category: 'PERSPECTIVE' });
  expect(body).toEqual({
    success: true,
    autoApproved: true,
    keystone: {
      id: expect.stringMatching(/^hk_[0-9a-z]{14,}$/),
      content: 'I hum.',
      category: 'perspective',
      source: 'manual-auto',
      sourceNotes: [],
      proposedAt: NOW,
      approvedAt: NOW,
      confidence: 0.8,
      status: 'active',
      reaffirmedCount: 0,
      lastReviewedAt: null,
    },
  });
  // All at once: none may undo another.
  await Promise.all(Array.from({ length: 9 }, () => propose({ source: 'a script' })));
  const { approved } = (await get('/lumora/keystones')).body;
  // One proposal and nine simultaneous ones must leave ten different ids. A lost update would
  // leave fewer entries, and a repeated id would shrink the set.
  expect(new Set(approved.map(({ id }: { id: string }) => id)).size).toBe(10);
  // Index 5 is one of the nine, which name a source but no category, so this also fixes the
  // default category.
  expect(approved[5]).toMatchObject({ category: 'self-awareness', source: 'a script', revisions: [] });
  expect(await propose({ content: ' ' })).toEqual({ status: 400, body: { error: 'Content is required' } });
});

// The seeds lack status and proposalType, so the answer also shows that reading fills in 'active'
// and 'new'.
test('old categories are put into lower case, those of proposals stay', async () => {
  const { get } = await openIdentity({
    [KEYSTONES]: {
      approved: [{ id: 'a', content: 'x', category: 'VALUES' }],
      pending: [{ id: 'b', content: 'y', category: 'VALUES' }],
    },
  });
  expect((await get('/lumora/keystones')).body).toMatchObject({
    approved: [{ category: 'values', status: 'active' }],
    pending: [{ category: 'VALUES', proposalType: 'new' }],
  });
});

/**
 * The differing counts and categories make merges traceable: 2 and 3 can be told apart in a sum.
 * The third is retired and has no category, for cases that touch a keystone of the past.
 */
const APPROVED = [
  { id: 'a', content: 'I hum.', category: 'values', reaffirmedCount: 2 },
  { id: 'b', content: 'I sing.', category: 'perspective', reaffirmedCount: 3 },
  { id: 'c', content: 'I was shy.', status: 'retired' },
];

/**
 * Seeds a new identity per call, with the given proposal laid over defaults under the id 'p'. The
 * store is read after the answer has come, so it shows the outcome of the approval.
 */
async function approve(proposal: object, body: object = {}) {
  const pending = { id: 'p', content: 'Proposed', proposedAt: '2026-05-01T00:00:00.000Z', ...proposal };
  const identity = await openIdentity({ [KEYSTONES]: { approved: APPROVED, pending: [pending] } });
  return {
    ...(await identity.post('/lumora/keystones/p/approve', body)),
    store: await identity.read(KEYSTONES),
  };
}

// Zero and a word are both replaced by 0.8, just like a missing confidence, while 0.95 is kept.
test.each([
  [{}, 0.8],
  [{ confidence: 0 }, 0.8],
  [{ confidence: 'high' }, 0.8],
  [{ confidence: 0.95 }, 0.95],
])('an approved proposal joins the others: %j', async (body, confidence) => {
  const { body: answer, store } = await approve({ source: 'journal-mining', claim: 'Hums' }, body);
  expect(answer).toMatchObject({ success: true, proposalType: 'new', keystone: { id: 'p', confidence } });
  expect(store.pending).toEqual([]);
  // Index 3 is the first place after the three seeded keystones, so approval appends. The claim
  // has to survive the move from pending to approved.
  expect(store.approved[3]).toMatchObject({ status: 'active', approvedAt: NOW, claim: 'Hums', confidence });
});

// The expected lists are compared by position, and an empty object accepts whatever stands there.
// A refined keystone keeps its status, even a retired one. A superseding keystone starts again at
// 0 reaffirmations but keeps the proposal's date. In the merge the repeated 'b' counts once, so
// mergedFrom is b, a and the reaffirmations are 3 + 2 = 5, not 8.
test.each([
  [
    'refine, also one of the past',
    { proposalType: 'refine', targetId: 'c', newContent: ' I was quiet. ', reason: 'Sharper' },
    [
      {},
      {},
      {
        content: 'I was quiet.',
        status: 'retired',
        revisions: [{ content: 'I was shy.', revisedAt: NOW, reason: 'Sharper' }],
      },
    ],
  ],
  [
    'supersede',
    { proposalType: 'supersede', targetId: 'a', newContent: 'I whistle.', newCategory: 'Capability' },
    [
      { content: 'I hum.', status: 'superseded', supersededBy: expect.stringMatching(/^hk_/) },
      {},
      {},
      {
        content: 'I whistle.',
        category: 'capability',
        status: 'active',
        supersedes: ['a'],
        proposedAt: '2026-05-01T00:00:00.000Z',
        reaffirmedCount: 0,
      },
    ],
  ],
  [
    'retire',
    { proposalType: 'retire', targetId: 'b', reason: 'Over' },
    [{}, { status: 'retired', retiredReason: 'Over', retiredAt: NOW }, {}],
  ],
  [
    'merge',
    { proposalType: 'merge', targetIds: ['b', 'a', 'b'], newContent: 'I make music.' },
    [
      { status: 'merged', mergedInto: expect.stringMatching(/^hk_/) },
      { status: 'merged', content: 'I sing.' },
      {},
      { category: 'perspective', mergedFrom: ['b', 'a'], reaffirmedCount: 5, status: 'active' },
    ],
  ],
])('an approved proposal changes the others: %s', async (_case, proposal, approved) => {
  const { status, body, store } = await approve(proposal);
  // Unlike the approval of a new keystone, these answers contain no keystone; toEqual would fail
  // on an additional field.
  expect({ status, body }).toEqual({
    status: 200,
    body: { success: true, proposalType: proposal.proposalType },
  });
  expect(store).toMatchObject({ approved, pending: [], denied: [] });
  expect(store.approved).toHaveLength(approved.length);
});

// The targets a, a are one keystone once repeats are dropped, too few for a merge. 'constructor'
// is a name that plain objects inherit, so looking up the type in an object without checking for
// own keys would find something.
test.each([
  [{ proposalType: 'refine', targetId: 'x' }, 'Refine target x not found in approved'],
  [{ proposalType: 'supersede', targetId: 'x' }, 'Supersede target x not found in approved'],
  [{ proposalType: 'retire', targetId: 'x' }, 'Retire target x not found in approved'],
  [{ proposalType: 'refine', targetId: 'a', newContent: ' ' }, 'The refine proposal has no new content'],
  [{ proposalType: 'merge', targetIds: ['a', 'a'] }, 'Merge proposal needs targetIds[] with >= 2 entries'],
  [
    { proposalType: 'merge', targetIds: ['a', 'x'], newContent: 'y' },
    'One or more merge source keystones not found in approved',
  ],
  [{ proposalType: 'constructor' }, 'Unknown proposalType: constructor'],
])('a proposal that cannot be applied stays pending: %j', async (proposal, error) => {
  const { status, body, store } = await approve(proposal);
  expect({ status, body }).toEqual({ status: 400, body: { error } });
  // In the merge with 'x' the other source does exist, so this also shows that 'a' is not marked
  // as merged before all sources are found.
  expect(store).toMatchObject({ approved: APPROVED, pending: [{ id: 'p' }] });
});

// The proposal has no proposalType and is treated as new. Its content and category have to reach
// the log, where the source is the user and not whoever proposed it.
test('what the user approves stands among the revisions', async () => {
  const pending = [{ id: 'p', content: 'I hum.', category: 'values' }];
  const { get, post } = await openIdentity({ [KEYSTONES]: { pending } });
  await post('/lumora/keystones/p/approve');
  expect((await get('/lumora/keystones/revisions')).body.entries).toMatchObject([
    { type: 'pending-approve', targetContent: 'I hum.', targetCategory: 'values', source: 'user' },
  ]);
});

test('a denied proposal is remembered', async () => {
  const pending = ['p', 'q'].map((id) => ({ id, content: 'I hum.', claim: 'Hums' }));
  const { get, post, read } = await openIdentity({ [KEYSTONES]: { pending } });
  expect(await post('/lumora/keystones/p/deny', { reason: 'x'.repeat(600) })).toEqual({
    status: 200,
    body: { success: true },
  });
  await post('/lumora/keystones/q/deny');
  const denied = { content: 'I hum.', category: null, source: null, proposedAt: null, deniedAt: NOW };
  // Fields the proposal lacked are stored as null, and the claim is not carried over. A reason of
  // 600 characters is cut to 500, and a missing one becomes null.
  expect(await read(KEYSTONES)).toEqual({
    approved: [],
    pending: [],
    denied: [
      { id: 'p', ...denied, deniedBy: 'user', reason: 'x'.repeat(500) },
      { id: 'q', ...denied, deniedBy: 'user', reason: null },
    ],
  });
  expect((await get('/lumora/keystones/revisions')).body.total).toBe(2);
  // Once decided, a proposal is no longer pending, so neither a second denial nor a late approval
  // finds it.
  const refusal = { status: 404, body: { error: 'Pending keystone not found' } };
  expect(await post('/lumora/keystones/p/deny')).toEqual(refusal);
  expect(await post('/lumora/keystones/p/approve')).toEqual(refusal);
});

// The deleted keystone is a retired one, so deletion does not depend on being active. Repeating it
// finds nothing and is answered with 404.
test('a keystone is deleted for good', async () => {
  const { delete: remove, read } = await openIdentity({ [KEYSTONES]: { approved: APPROVED } });
  expect((await remove('/lumora/keystones/c')).body).toEqual({ success: true });
  expect((await read(KEYSTONES)).approved).toHaveLength(2);
  expect(await remove('/lumora/keystones/c')).toEqual({
    status: 404,
    body: { error: 'Approved keystone not found' },
  });
});
