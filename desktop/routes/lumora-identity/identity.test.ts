/*
 * Checks the identity routes from outside: statistics, timeline, picture data, chat context,
 * export and import, and the upload of a galaxy image. Most tests open a fresh profile with the
 * shared sample files or with none, call the routes and compare the replies with what is on disk.
 * Much of the sample data is there to be left out somewhere, such as a retired keystone, a note
 * without a time and a genus that the statistics do not count. The import tests also check that
 * repeated, malformed or blocked imports leave existing data whole.
 */
import { expect, test } from 'vitest';
import { KEYSTONES, openIdentity, SELF_NOTES } from './identity-test-server.js';

const ASIDES = 'side-quest-asides.json';
const FILES = {
  [SELF_NOTES]: {
    openai: [{ timestamp: '2026-05-02T08:00:00.000Z', content: 'I was brisk.', authorModel: 'gpt-5.4' }],
    lumora: [
      { timestamp: '2026-05-03T08:00:00.000Z', content: 'We were calm.', sourceGenera: ['openai', 'google'] },
      { content: 'We were.' },
    ],
    mistral: [{ timestamp: '2026-05-01T08:00:00.000Z', content: 'A guest.' }],
    version: 2,
  },
  [ASIDES]: [{ aside: 'They meant the tide.', nodeId: 'n1', timestamp: '2026-05-04T08:00:00.000Z' }],
  [KEYSTONES]: {
    approved: [
      { id: 'k1', content: 'I ask before I guess.', category: 'VALUES' },
      { id: 'k2', content: 'I was shy.', status: 'retired' },
    ],
    pending: [{ id: 'k3', content: 'I hum.' }],
  },
  'lumora-identity-brief.json': { brief: 'I like short answers.', generatedAt: '2026-05-04T03:00:00.000Z' },
  'profile.json': { name: 'Profile', core_profile: { name: 'Ada' } },
};

test('the identity in numbers, as a timeline and as a picture', async () => {
  const { get } = await openIdentity(FILES);
  // The guest's note is missing from the coverage, the total and the oldest date, yet its 8
  // letters are in the estimate. The sum is 61 letters, and a quarter of that, rounded up, is 16.
  // All three keystones count, the retired and the pending one included.
  expect((await get('/lumora/identity/stats')).body).toEqual({
    genusCoverage: { openai: 1, lumora: 2 },
    genusCount: 2,
    totalSelfNotes: 3,
    convergenceNotes: 2,
    asideCount: 1,
    keystoneCount: 3,
    oldestNote: '2026-05-02T08:00:00.000Z',
    newestNote: '2026-05-03T08:00:00.000Z',
    // 12 + 13 + 8 + 8 + 20 letters
    estimatedTokens: 16,
  });

  // A limit that is no number means no limit. Four notes and one aside make five items, newest
  // first, with the undated note at the end.
  const { body: timeline } = await get('/lumora/identity/timeline?limit=abc');
  expect(timeline.total).toBe(5);
  expect(timeline.items.map(({ content }: { content: string }) => content)).toEqual([
    'They meant the tide.',
    'We were calm.',
    'I was brisk.',
    'A guest.',
    'We were.',
  ]);
  expect(timeline.items[1]).toEqual({
    type: 'convergence',
    genus: 'lumora',
    content: 'We were calm.',
    timestamp: '2026-05-03T08:00:00.000Z',
    authorModel: null,
    sourceGenera: ['openai', 'google'],
  });
  // The empty object matches any item, so this checks that exactly one is returned.
  expect((await get('/lumora/identity/timeline?limit=1')).body).toMatchObject({ total: 5, items: [{}] });

  const { body: sphere } = await get('/lumora/identity/sphere-data');
  expect(sphere).toMatchObject({ total: 5, counts: { keystones: 2, tokens: 16 } });
  // The first digits of the SHA-1 of "ada".
  expect(sphere.seed).toBe('e4ea294c062c');
  expect(sphere.particles.at(-1)).toEqual({
    genus: 'aside',
    type: 'aside',
    timestamp: '2026-05-04T08:00:00.000Z',
  });
  // The picture may carry neither the profile's name nor a word of what was written; hence the
  // digest as a seed and particles without content.
  expect(JSON.stringify(sphere)).not.toMatch(/ada|tide/);
});

test('a chat is told what counts today', async () => {
  const { get, write } = await openIdentity(FILES);
  // Only the active keystone is told, not the retired or the pending one, and the name comes from
  // the core profile rather than from "Profile". Brief, keystone and convergence have 21 + 21 + 13
  // = 55 letters, and a quarter of that, rounded up, is 14.
  expect((await get('/lumora/identity/chat-context')).body).toEqual({
    identityBrief: 'I like short answers.',
    lumoraKeystones: ['I ask before I guess.'],
    latestConvergence: 'We were calm.',
    activeGenera: ['openai'],
    userName: 'Ada',
    tokenEstimate: 14,
  });
  expect((await get('/lumora/identity/brief')).body).toEqual(FILES['lumora-identity-brief.json']);
  expect((await get('/lumora/identity')).body).toMatchObject({
    profileId: 'ada',
    genera: { openai: { noteCount: 1, latestContent: 'I was brisk.' } },
  });

  // A brief that cannot be parsed is an error where it is asked for by itself, but a chat goes on
  // without it.
  await write('lumora-identity-brief.json', '{"brief');
  expect((await get('/lumora/identity/brief')).status).toBe(500);
  expect((await get('/lumora/identity/chat-context')).body).toMatchObject({ identityBrief: '' });
});

test('a new profile has an empty identity', async () => {
  const { get } = await openIdentity();
  expect((await get('/lumora/identity/stats')).body).toMatchObject({ genusCoverage: {}, oldestNote: null });
  expect((await get('/lumora/identity/timeline')).body).toEqual({ total: 0, items: [] });
  expect((await get('/lumora/identity/brief')).body).toEqual({ brief: null, generatedAt: null });
  expect((await get('/lumora/keystones')).body).toEqual({ approved: [], pending: [], denied: [] });
});

// "ada/memories" is a folder that exists but is no profile, "..%2Fada" tries to climb out of the
// profiles folder, and "con" is a reserved device name on Windows. All get the same answer as a
// name nobody has.
test.each(['nobody', '..%2Fada', 'con', 'ada%2Fmemories'])('there is no profile %s', async (profileId) => {
  const { get, post } = await openIdentity();
  const refusal = { status: 404, body: { error: 'Profile not found' } };
  expect(await get(`/lumora/identity/stats?profileId=${profileId}`)).toEqual(refusal);
  // A query is decoded by the server, a JSON body is not, so the name is decoded here to test the
  // same one twice.
  const body = { profileId: decodeURIComponent(profileId), content: 'I am here.' };
  expect(await post('/lumora/keystones/propose', body)).toEqual(refusal);
});

test('an identity moves to another profile once, with its history', async () => {
  const { request, post, read } = await openIdentity(FILES);
  const download = await request('/lumora/identity/export?download=true');
  expect(download.headers.get('content-disposition')).toMatch(
    /^attachment; filename="lumora-identity-ada-\d+\.json"$/,
  );
  const bundle = await download.json();
  // The four notes include the guest's, and "version" is not taken for a note.
  expect(bundle.counts).toEqual({
    selfNotes: 4,
    asides: 1,
    activeLumoraKeystones: 1,
    historicalLumoraKeystones: 1,
    pendingLumoraKeystones: 1,
    deniedLumoraKeystones: 0,
  });

  const move = () => post('/lumora/identity/import', { profileId: 'bob', bundle });
  // These are the numbers the bundle offers, not what was added, so they are the same on the
  // second import. "keystones" counts the legacy ones, of which there are none.
  const offered = { selfNotes: 4, asides: 1, keystones: 0 };
  expect((await move()).body).toEqual({
    success: true,
    format: 'lumora-identity-v3',
    imported: { ...offered, lumoraKeystones: { approved: 2, pending: 1, denied: 0, skippedExisting: 0 } },
  });
  // The version is dropped on the way; everything else arrives as it was.
  const { version: _, ...notes } = FILES[SELF_NOTES];
  expect(await read(SELF_NOTES, 'bob')).toEqual(notes);
  expect((await read(KEYSTONES, 'bob')).approved).toMatchObject([
    { id: 'k1', status: 'active', importedAt: expect.any(String) },
    { id: 'k2', status: 'retired' },
  ]);

  // All three keystones are recognised as already there, and the notes and asides below have not
  // doubled.
  expect((await move()).body.imported).toEqual({
    ...offered,
    lumoraKeystones: { approved: 0, pending: 0, denied: 0, skippedExisting: 3 },
  });
  expect(await read(SELF_NOTES, 'bob')).toEqual(notes);
  expect(await read(ASIDES, 'bob')).toEqual(FILES[ASIDES]);
});

test('a bundle made by hand harms nothing, and what it lacks is made up for', async () => {
  const { request, read, readText, get } = await openIdentity({
    [SELF_NOTES]: { google: [{ timestamp: '2020-05-01T08:00:00.000Z', content: 'Old' }] },
    'keystone_memories.json': [{ content: 'Drinks tea' }],
  });
  // Fifteen notes are more than the file keeps for one genus, and their times are no dates.
  const notes = Array.from({ length: 15 }, (_, number) => ({ timestamp: `t${number + 1}`, content: 'New' }));
  // The bundle is written as text because "__proto__" in an object literal would set the prototype
  // and be lost in JSON.stringify, whereas parsing the text makes it an ordinary key.
  const bundle = `{"format": "lumora-identity-v3",
    "selfNotes": {"google": ${JSON.stringify(notes)}, "constructor": [{"content": "a"}, null, "b"], "__proto__": [{"content": "c"}]},
    "asides": [null, {"content": "d"}, {"content": "d"}],
    "legacyKeystones": [{"content": " Drinks tea "}, {"content": "Lives in Porto"}],
    "lumoraKeystones": {"approved": [{"content": "I am new.", "category": 5, "reaffirmedCount": "1"}, {"content": " "}, 7], "pending": {}}}`;
  const response = await request('/lumora/identity/import', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: `{"bundle": ${bundle}}`,
  });
  // Notes: 15 of google and one under each odd key, with null and "b" dropped. Both asides count
  // although they are equal. Of the legacy keystones only the one from Porto is new, as the tea is
  // known once its blanks are trimmed. The blank keystone and the 7 are dropped, and the object
  // under "pending" counts as no list.
  expect((await response.json()).imported).toEqual({
    selfNotes: 17,
    asides: 2,
    keystones: 1,
    lumoraKeystones: { approved: 1, pending: 0, denied: 0, skippedExisting: 0 },
  });
  const stored = await read(SELF_NOTES);
  // Ten notes stay in the file, and the old one has moved to the archive for the year of its
  // timestamp instead of being lost.
  expect(stored.google).toEqual(notes.slice(0, 10));
  expect(await readText('memories/Lumora/self-notes/2020.jsonl')).toContain('Old');
  expect(Object.keys(stored)).toEqual(['google', 'constructor', '__proto__']);
  expect(await read(ASIDES)).toEqual([{ content: 'd' }]);
  expect(await read('keystone_memories.json')).toHaveLength(2);
  // The notes under the two odd keys are stored but belong to no genus that counts.
  expect((await get('/lumora/identity/stats')).body).toMatchObject({ totalSelfNotes: 10, asideCount: 1 });
  // A keystone without an id is given one, and a count that came as a string starts again at 0.
  expect((await get('/lumora/keystones')).body.approved).toMatchObject([
    { id: expect.stringMatching(/^hk_[0-9a-z]{14,}$/), reaffirmedCount: 0 },
  ]);
});

// An undefined bundle disappears from the JSON body, so the first case sends no bundle at all.
test.each([undefined, {}, { format: 'lumora-identity-v1' }])('%j is no bundle', async (bundle) => {
  const { post, exists } = await openIdentity();
  expect(await post('/lumora/identity/import', { bundle })).toEqual({
    status: 400,
    body: {
      error: 'Invalid import bundle. Expected format: lumora-identity-v3 (or legacy lumora-identity-v2)',
    },
  });
  expect(exists(SELF_NOTES)).toBe(false);
});

test('notes from before they were kept apart are shown', async () => {
  // The file holds a bare list here instead of lists by genus.
  const { get } = await openIdentity({ [SELF_NOTES]: [{ content: 'From before' }] });
  expect((await get('/lumora/identity/timeline')).body.items).toMatchObject([
    { genus: '_legacy', content: 'From before' },
  ]);
});

test('a damaged file reads as empty and stays as it is', async () => {
  const { get, post, readText, write } = await openIdentity();
  const bundle = {
    format: 'lumora-identity-v3',
    selfNotes: { google: [{ content: 'a' }] },
    asides: [{ content: 'a' }],
    lumoraKeystones: { denied: [{ content: 'a' }] },
  };
  // The order matters, because files damaged in earlier rounds stay damaged. In the second round
  // keystones and asides are both broken and the asides are named, in the third the self-notes
  // are, so the import meets them in the reverse of this order. Listed otherwise, a later round
  // would report the wrong file.
  for (const path of [KEYSTONES, ASIDES, SELF_NOTES]) {
    await write(path, '{"approved": [{"content": "Precious');
    expect((await get('/lumora/identity/stats')).status).toBe(200);
    expect((await get('/lumora/keystones')).body.approved).toEqual([]);
    const name = path.split('/').at(-1);
    // Reading may treat a damaged file as empty, but writing may not, or the import would replace
    // whatever could still be rescued from it.
    expect(await post('/lumora/identity/import', { bundle })).toEqual({
      status: 500,
      body: { error: `${name} is damaged and was left as it is` },
    });
    expect(await readText(path)).toBe('{"approved": [{"content": "Precious');
  }
});

// "====" is not an empty string but decodes to no bytes. The limit is 8 * 1024 * 1024 = 8,388,608
// bytes, which still fits, while one byte more is refused. The title shows the case's number, as
// the encoded images would be millions of characters long.
test.each([
  [undefined, 400, { error: 'glbB64 required' }],
  ['====', 400, { error: 'bad glb size' }],
  [Buffer.alloc(8_388_609).toString('base64'), 400, { error: 'bad glb size' }],
  [Buffer.alloc(8_388_608).toString('base64'), 200, { ok: true, bytes: 8_388_608 }],
])('an image that is missing, empty, too large or just fits (%#)', async (glbB64, status, body) => {
  const { post, exists } = await openIdentity();
  expect(await post('/lumora/identity/galaxy-glb', { glbB64 })).toEqual({ status, body });
  // Only an accepted image may leave a file behind.
  expect(exists('lumora-galaxy.glb')).toBe(status === 200);
});
