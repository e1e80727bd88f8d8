/*
 * Drives the keystone routes over HTTP against a real store and index, with an embedder made for
 * tests. Before each test a fresh, empty store and server are set up; tests that need files
 * beforehand call start again with them. The helpers send requests as the user or as a background
 * process, since proposals from the two are treated differently. Some tests reach into the index
 * directly, to set dates that no route lets them set.
 */
import { existsSync } from 'node:fs';
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import type { Keystone } from '#shared/memory/keystones.js';
import { DAY_MS } from '#shared/values/durations.js';
import { createTestStore } from '#store/test-store.js';
import { embedTopics } from '#store/vectors/test-embedder.js';
import { startTestServer, type TestServer } from '../../server/test-server.js';
import * as keystoneIndexUtils from '../../utils/knowledge/keystones/keystone-index.js';
import { createKeystoneProposer } from '../../utils/knowledge/keystones/propose-keystone.js';
import { createKeystoneRoutes } from './index.js';

const stores = createTestStore();

let api: TestServer;
let basePath: string;
let read: (path: string) => Promise<string>;
/**
 * The details passed to recordChange, in order, emptied by each start.
 */
let changes: string[];

/** Two texts mean the same when they name the same topics: see `embedTopics`. */
async function start(files: Record<string, unknown> = {}) {
  const texts = Object.entries(files).map(([path, value]) => [path, JSON.stringify(value)]);
  const store = await stores.open(Object.fromEntries(texts), { embeddingProviderFactory: embedTopics });
  basePath = store.basePath;
  read = store.read;
  changes = [];
  // The folder is read when asked for, so the routes follow the store that was opened last.
  const services = { memoryManager: store.memory, getKeystoneBaseDir: () => basePath };
  const context = {
    ...services,
    keystoneIndexUtils,
    proposeKeystone: createKeystoneProposer(services),
    recordChange: (_category: string, detail?: string | null) => void changes.push(detail ?? ''),
    debugLog() {},
  };
  api = await startTestServer(createKeystoneRoutes(context));
}
// Tests that pass files run start a second time, which replaces the server, the folder and the
// list of changes.
beforeEach(() => start());

const list = async () => (await api.get('/keystone2/list')).body;
const contents = (keystones: Keystone[]) => keystones.map(({ content }) => content);
/**
 * Gives the stored proposal, or null when the proposer found nothing new in it.
 */
const propose = async (content: string, fields: object = {}) =>
  (await api.post('/keystone2/propose', { content, ...fields })).body.added;
const approve = async (id: string, fields: object = {}) => api.post('/keystone2/approve', { id, ...fields });
/** As a background process does. */
const correct = (content: string, fields: object = {}) =>
  propose(content, { generatedBy: 'process:contradiction-sweep', ...fields });

test('a proposal keeps its receipts, is approved, edited, confirmed and deleted', async () => {
  // Built to be too much: a quote over the limit, a time beside the date, a reason that is no text
  // and a field nobody knows.
  const evidence = { quote: 'q'.repeat(500), date: '2026-05-01T10:00', reason: 7, other: 'x' };
  const added = await propose('Lives in Hull', { category: 'Identity', evidence });
  expect(added).toMatchObject({ source: 'assistant_inferred', confidence: 0.8, category: 'identity' });
  // The quote is cut to 400 characters and the date to its day; the number and the unknown field
  // are gone.
  expect(added.evidence).toEqual({ quote: 'q'.repeat(400), date: '2026-05-01' });
  // Only the spacing differs, so it is the same keystone.
  expect(await propose(' Lives  in Hull ')).toBeNull();
  const { id } = added;
  // Still a proposal at this point, and only approved keystones can be confirmed.
  expect(await api.post('/keystone2/confirm', { id })).toEqual({
    status: 404,
    body: { error: 'Approved keystone not found' },
  });

  expect((await approve(id)).body).toMatchObject({ success: true, moved: { id } });
  // Approving twice is no error; the second time nothing is left to move.
  expect((await approve(id)).body).toEqual({ success: true, moved: null });
  const edited = await api.post('/keystone2/edit', { id, content: ' Lives  in Cork ', sensitivity: 'high' });
  expect(await api.post('/keystone2/edit', { id, sensitivity: 'highest' })).toMatchObject({ status: 400 });
  // Only the ends of the text are trimmed and the inner double space stays. The hash still equals
  // that of the single-spaced text, so hashing evens out spaces.
  expect(edited.body.updated).toMatchObject({
    sensitivity: 'high',
    content: 'Lives  in Cork',
    hash: keystoneIndexUtils.hashText('Lives in Cork'),
  });
  // Written straight into the index, to see that a confirmation takes it away.
  await keystoneIndexUtils.updateIndex(basePath, ({ approved }) => {
    approved![0]!.stale_after = '2026-01-01';
  });
  const { confirmed } = (await api.post('/keystone2/confirm', { id })).body;
  // A request that names no actor counts as the user's own.
  expect(confirmed).toMatchObject({ lastConfirmedBy: 'human:owner' });
  expect(confirmed).not.toHaveProperty('stale_after');
  expect((await api.post('/keystone2/deleteApproved', { id })).body).toEqual({
    success: true,
    removed: true,
  });
  expect(await list()).toEqual({ pending: [], approved: [], deniedRevisions: [] });
  // The second approval is recorded although it moved nothing. The repeated proposal, the early
  // confirmation and the edit with a wrong sensitivity left no entry.
  expect(changes).toEqual([
    'Proposed keystone',
    'Approved keystone',
    'Approved keystone',
    'Edited keystone',
    'Confirmed keystone (check-in)',
    'Deleted approved keystone',
  ]);
});

// U+2060 is an invisible character that trim does not remove, so a plain trim would let it through
// as content.
test.each([
  ['propose', { content: ' ' }, 'content required'],
  ['propose', { content: '\u2060' }, 'content required'],
  ['confirm', {}, 'id required'],
  ['edit', { content: 'x' }, 'id required'],
  ['edit', { id: 'x' }, 'content required'],
  ['supersede', { newId: 'x' }, 'oldId is required'],
  ['supersede', { oldId: 'x' }, 'newId or newContent is required'],
])('%s with %j is refused', async (route, body, error) => {
  expect(await api.post(`/keystone2/${route}`, body)).toEqual({ status: 400, body: { error } });
  // A refusal comes before the index is touched, so not even its folder is created.
  expect(existsSync(join(basePath, 'Keystone'))).toBe(false);
});

test('a correction takes the place of what it corrects, unless both are to be kept', async () => {
  const tea = await propose('Drinks black tea');
  await approve(tea.id);
  const coffee = await propose('Drinks coffee', { supersedes: tea.id });
  // With keepBoth the tea keystone stays active, which lets the next proposal replace it as well.
  await approve(coffee.id, { keepBoth: true });
  const water = await propose('Drinks water', { supersedes: tea.id });
  await approve(water.id);
  // The latest approval stands first. Water took the place of tea and so counts as version 2,
  // while coffee is left alone.
  expect((await list()).approved).toMatchObject([
    { id: water.id, version: 2 },
    { id: coffee.id, status: 'active' },
    { id: tea.id, status: 'superseded', supersededBy: water.id },
  ]);
  // A superseded keystone is counted apart and is not stale.
  expect(await api.get('/keystone2/stale')).toMatchObject({ body: { stale: [], supersededCount: 1 } });
  // A keystone cannot replace itself; otherwise it would be retired with nothing in its place.
  const itself = await api.post('/keystone2/supersede', { oldId: water.id, newId: water.id });
  expect(itself).toEqual({ status: 404, body: { error: 'old keystone not found in approved list' } });

  // The first tea keystone is retired, so its words are free to be proposed again.
  const teaAgain = await propose('Drinks black tea', { supersedes: water.id });
  await approve(teaAgain.id);
  expect((await list()).approved[0]).toMatchObject({ id: teaAgain.id, status: 'active' });
});

test('only a proposal that was removed leaves the trace of a denial', async () => {
  const old = await propose('Lives in Hull');
  const { id } = await propose('Lives in Cork', { supersedes: old.id });
  // The id is right but the scope is not, so nothing is removed and no denial may be noted.
  const other = { id, scope: 'project', projectId: 'atlas' };
  expect((await api.post('/keystone2/deny', other)).body).toEqual({ success: true, removed: false });
  expect((await list()).deniedRevisions).toEqual([]);
  expect((await api.post('/keystone2/deny', { id })).body).toEqual({ success: true, removed: true });
  // The denied proposal named a keystone to replace, which is what makes its denial show up here.
  expect((await list()).deniedRevisions).toEqual([{ supersedes: old.id, deletedAt: expect.any(String) }]);
});

test('what a model proposes in another form is neither doubled nor brought back', async () => {
  // One keystone is approved, one left waiting and one denied, so each state is tried against a
  // rewording by a background process.
  await approve((await propose('The user has a garden')).id);
  await propose('The user loves the train.');
  const { id } = await propose('The user has tea at 5');
  await api.post('/keystone2/deny', { id });
  expect(await correct('User has the garden')).toBeNull();
  expect(await correct('Loves the train')).toBeNull();
  expect(await correct('The user always has tea at 5')).toBeNull();
  // In a language that the embedding model does not know, nothing is related.
  expect(await correct('Ama garden')).not.toHaveProperty('mayReplace');
  // Whoever types something wants it.
  expect(await propose('The user has tea at 5')).toMatchObject({ content: 'The user has tea at 5' });
});

test.each([
  ['Is allergic to hazelnuts', 'I am allergic to hazelnuts.'],
  ['I have two daughters', 'Has two daughters'],
  ['The user never works on Sundays', 'I never work on Sundays'],
  ['Teaches the recorder', 'I teach the recorder'],
])('%j says what %j says, whoever speaks', async (known, typed) => {
  await approve((await propose(known)).id);
  expect(await propose(typed)).toBeNull();
  // The same sentence with a place added says more, so it is no repetition.
  expect(await propose(`${typed} in Hull`)).not.toBeNull();
});

// Each pair shares nearly all its words or topics and differs in the one thing that matters: a
// job, an order, a number, a negation or a person.
test.each([
  ['The user works as a nurse in a garden', 'The user is a doctor in a garden'],
  ['The user prefers light mode on the train', 'The user prefers dark mode on the train'],
  ['The user prefers tea to coffee', 'The user prefers coffee to tea'],
  ['The user has tea at 5', 'The user has tea at 4'],
  ['The user has a garden', 'The user no longer has a garden'],
  ["The user's father has a garden", "The user's mother has a garden"],
])('%j does not swallow %j, whose meaning is nearly the same', async (known, news) => {
  const { id } = await propose(known);
  await approve(id);
  const added = await correct(news);
  // The new text is kept as its own proposal. The likeness is only a hint in mayReplace, and
  // supersedes stays null because nobody said that it corrects the other.
  expect(added).toMatchObject({ content: news, mayReplace: id, supersedes: null });
  // A correction of the one is never put into the words of the other.
  const other = await propose('The user has a train set');
  await approve(other.id);
  // The same words now come as a correction of the train set, while the garden keystone is the one
  // they resemble.
  const correction = await correct(news, { supersedes: other.id });
  expect(correction.content).toBe(news);
});

// The wording differs more here, but a person has one home, one employer or one boss at a time, so
// the old keystone comes into question.
test.each([
  ['Lives in Munich', 'The user lives in Porto'],
  ['The user rents a flat in Leeds', 'The user has moved to York'],
  ['The user works at Siemens', 'I now work for Bosch'],
  ['The user is married', 'The user is divorced'],
  ["The user's boss is Tom", "The user's new boss is Maria"],
])('whether %j still holds is asked once there is %j, whoever says it', async (known, news) => {
  const { id } = await propose(known);
  await approve(id);
  expect(await correct(news)).toMatchObject({ mayReplace: id });
  // Denied first, so that the next line also shows that the user may type what was denied to a
  // process.
  await api.post('/keystone2/deny', { id: (await list()).pending[0].id });
  expect(await propose(news)).toMatchObject({ mayReplace: id });
  // Now the sentence is about someone else and says nothing against the known keystone.
  expect(await propose(`The user's mother: ${news}`)).not.toHaveProperty('mayReplace');
});

// The first answer approves without a word about the older keystone, the second says that it is
// replaced.
test.each([
  [{}, 'active'],
  [{ isReplacing: true }, 'superseded'],
])('of two that are alike, the older one goes only when the user says so: %j', async (answer, status) => {
  const { id } = await propose("The user's father has a garden");
  await approve(id);
  const mother = await correct("The user's mother has a garden");
  await approve(mother.id, answer);
  const [approved, older] = (await list()).approved;
  // The hint has served its purpose once the user has decided.
  expect(approved).not.toHaveProperty('mayReplace');
  expect(older).toMatchObject({ id, status });
});

test('a denial holds for 90 days, and what was replaced can become true again', async () => {
  const hull = await propose('The user lives in Hull');
  await approve(hull.id);
  await approve((await propose('The user lives in Cork', { supersedes: hull.id })).id);
  const [cork] = (await list()).approved;
  // Hull was superseded and not denied, so a process may propose it again as a correction of Cork.
  const back = await correct('The user lives in Hull', { supersedes: cork.id });
  await api.post('/keystone2/deny', { id: back.id });
  // The denial is fresh, so the very same proposal is turned away.
  expect(await correct('The user lives in Hull', { supersedes: cork.id })).toBeNull();
  await keystoneIndexUtils.updateIndex(basePath, ({ deleted }) => {
    // Moved to 91 days ago, one day past the 90 for which a denial holds.
    deleted![0]!.deletedAt = new Date(Date.now() - 91 * DAY_MS).toISOString();
  });
  const again = await correct('The user lives in Hull', { supersedes: cork.id });
  await approve(again.id);
  const active = (await list()).approved.filter(({ status }: Keystone) => status === 'active');
  // Approving Hull again retired Cork, so only one home is active.
  expect(contents(active)).toEqual(['The user lives in Hull']);
});

test('of several corrections the newest waits, and one that is known already still retires the old keystone', async () => {
  const hull = await propose('The user lives in Hull');
  await approve(hull.id);
  await correct('The user lives in Cork', { supersedes: hull.id });
  await correct('The user lives in Bath', { supersedes: hull.id });
  // Both corrections aim at the same keystone, so Bath took the place of Cork among the proposals.
  expect(contents((await list()).pending)).toEqual(['The user lives in Bath']);

  const bath = await propose('Has a flat in Bath');
  await approve(bath.id);
  // These words are approved already, yet the proposal is not dropped as a repetition, because it
  // would also retire Hull.
  const known = await correct('Has a flat in Bath', { supersedes: hull.id });
  await approve(known.id);
  // No third keystone appears: the one that was known is named as the successor of Hull.
  expect((await list()).approved).toMatchObject([
    { id: bath.id, status: 'active' },
    { id: hull.id, status: 'superseded', supersededBy: bath.id },
  ]);
});

/**
 * The older form has no ids and keeps the category in a tag; from "category:Rule:x" the word
 * "rule" is expected.
 */
const AGGREGATE = {
  pending: [{ content: 'newer', tags: ['category:Rule:x'] }, { content: 'older' }],
  approved: [{ content: 'agreed' }],
};
const AGGREGATE_PATH = 'Keystone/keystone_memories.json';
const INDEX_PATH = 'Keystone/keystone_index.json';

test('keystones of older versions are taken over once', async () => {
  const deleted = [{ supersedes: 'k', deletedReason: 'denied' }];
  // The index exists but holds only a denial, so it still counts as having no keystones and takes
  // the older ones over.
  await start({ [AGGREGATE_PATH]: AGGREGATE, [INDEX_PATH]: { deleted } });
  // Rebuilds the file from the memories, of which there are none.
  await api.get('/keystone/aggregate');
  // Two lists asked for at the same time must not take the keystones over twice.
  const [first, second] = await Promise.all([list(), list()]);
  expect(first).toEqual(second);
  expect(first.pending).toMatchObject([{ content: 'newer', category: 'rule' }, { content: 'older' }]);
  expect(first.approved).toMatchObject([{ content: 'agreed', confidence: 1 }]);
  expect(first.deniedRevisions).toEqual([{ supersedes: 'k', deletedAt: null }]);

  // Emptying the index again must not start another takeover, although the list route tries one on
  // each call.
  for (const { id } of first.pending) await api.post('/keystone2/deny', { id });
  await api.post('/keystone2/deleteApproved', { id: first.approved[0].id });
  expect(await list()).toMatchObject({ pending: [], approved: [] });
});

test('one list that is missing costs the other nothing', async () => {
  // The index has no pending list at all, and its keystone still belongs to a project.
  const approved = [{ id: 'a', content: 'Plays chess', projectId: 'atlas' }];
  await start({ [AGGREGATE_PATH]: AGGREGATE, [INDEX_PATH]: { approved } });
  // Older keystones are made global in the background after the start, so the test waits for it.
  // The list file is not taken over, since the index has a keystone already.
  await vi.waitFor(async () => expect((await list()).approved).toMatchObject([{ id: 'a', scope: 'global' }]));
});

test('keystones that are memories are proposed, approved, listed and deleted for good', async () => {
  // Confidence and days are out of shape on purpose: 3 is brought down to 1, and 2.5 is cut to 2.
  const proposal = { content: 'Plays  chess', confidence: 3, ttlDays: 2.5, scope: 'project', projectId: 'p' };
  // The header names the actor, which ends up as the last tag.
  const headers = { 'content-type': 'application/json', 'x-kestrelbay-actor': 'llm-agent' };
  const answer = await api.request('/keystone/propose', {
    method: 'POST',
    headers,
    body: JSON.stringify(proposal),
  });
  const { keystone } = (await answer.json()) as { keystone: { id: string; tags: string[] } };
  expect(keystone.tags).toEqual([
    'keystone',
    'status:pending',
    'category:identity',
    'scope:project',
    'project:p',
    'confidence:1',
    'ttl_days:2',
    'actor:llm-agent',
  ]);
  // Only the id is sent, so the words come from the stored memory.
  await api.post('/keystone/approve', { id: keystone.id });
  expect((await api.get('/keystone/list')).body.keystones).toMatchObject([{ content: 'Plays  chess' }]);
  // The proposal has left the pending list of the file because its words match the approved ones.
  expect(JSON.parse(await read(AGGREGATE_PATH))).toMatchObject({ pending: [], approved: [{}] });

  const deletion = { content: 'Plays  chess', deleteAllDuplicates: true, list: 'Approved_only' };
  // The second deletion must not fail, nor add a second tombstone.
  for (const _ of ['first', 'second']) await api.post('/keystone/delete', deletion);
  // The lists are rebuilt from the memories. The proposal's memory is still there and tagged as
  // pending, and the tombstone covers only the approved list, so it shows up again as pending.
  expect((await api.get('/keystone/aggregate')).body).toMatchObject({
    pending: [{ id: keystone.id }],
    approved: [],
    deleted: [{ content: 'Plays chess', list: 'approved_only' }],
  });
  expect((await api.get('/keystone/list')).body).toEqual({ keystones: [] });
});

test('a list file that cannot be written is no success', async () => {
  // A folder with a file in it stands where the list file should be, so the update has to fail.
  await mkdir(join(basePath, AGGREGATE_PATH), { recursive: true });
  await writeFile(join(basePath, AGGREGATE_PATH, 'x'), '');
  expect(await api.post('/keystone/propose', { content: 'x' })).toEqual({
    status: 500,
    body: { error: 'propose failed' },
  });
});

test('the user sees what is kept from others because of where it comes from, and shares it all the same', async () => {
  // It has no sensitivity of its own; what keeps it from others is the project it was made from.
  const approved = [{ id: 'k', content: 'Sees a doctor', madeFrom: ['project:gone'] }];
  await start({ 'Keystone/keystone_index.json': { approved } });
  expect((await list()).approved).toMatchObject([{ isKept: true }]);
  // Choosing "low" also clears madeFrom, so the origin no longer holds the keystone back.
  await api.post('/keystone2/edit', { id: 'k', sensitivity: 'low' });
  expect((await list()).approved[0]).not.toHaveProperty('isKept');
});
