/*
 * Exercises the profile routes over HTTP against one server that lives for the whole file, while
 * the folder behind it changes for each test. `beforeEach` points `profileDir` and `file` at a new
 * user folder, and the server picks that up through getters, so no test meets the profile of
 * another. Tests store through the routes and compare the answers with the files on disk; some
 * first write damaged or obstructing files themselves. They cover saving, history, check-ins, the
 * user's name, the active profile and the interface's storage.
 */
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest';
import { readPortrait } from '#shared/profile/profile-portrait.js';
import { createTestStore } from '#store/test-store.js';
import { startTestServer } from '../../server/test-server.js';
import { createTestSettings } from '../../settings/test-settings.js';
import { createProjectIndex } from '../../utils/canvas/projects/project-index.js';
import { createTestErrands } from '../../utils/jobs/errands/test-errands.js';
import { createTestWriter } from '../../utils/models/model-policy/test-writer.js';
import { createProfileRoutes } from './index.js';

const root = await mkdtemp(join(tmpdir(), 'profiles-'));
afterAll(() => rm(root, { recursive: true }));

/**
 * Assigned anew before each test. The server must read it through the getters below, since a plain
 * value would be fixed while it is still undefined.
 */
let profileDir: string;
let file: string;
const { memory } = await createTestStore().open();
const api = await startTestServer(
  createProfileRoutes({
    debugLog: () => {},
    errands: createTestErrands(),
    getProfileDir: () => profileDir,
    memoryManager: memory,
    getKeystoneBaseDir: () => profileDir,
    writeText: createTestWriter({ getSettings: () => ({}) }).writeText,
    settingsManager: createTestSettings(root),
    projectIndexUtils: createProjectIndex({ indexDir: root }),
    KESTRELBAY_ROOT: root,
    desktopApp: { userDataDir: join(root, 'application'), version: '1' },
  }),
);

beforeEach(async () => {
  // `mkdtemp` creates only the `user-` folder; `profile` inside it is just a path until something
  // is saved. Tests that write files there by hand therefore call `mkdir` first, and the first
  // test can check that reading leaves the user folder empty.
  profileDir = join(await mkdtemp(join(root, 'user-')), 'profile');
  file = join(profileDir, 'kestrelbAY-profile.json');
});
// The server reads the variables in this same process, so a folder stubbed by one test would
// otherwise reach the next.
afterEach(() => vi.unstubAllEnvs());

const NO_PROFILE = { status: 404, body: { error: 'No canonical profile saved' } };

const save = (profile: unknown, others = {}) =>
  api.post('/profile', { ...others, kestrelbAY_profile: profile });
/**
 * Drops the status and returns only the stored profile. Tests that expect a check-in to fail post
 * to the route themselves.
 */
const checkIn = async (body: object) => (await api.post('/profile/checkin', body)).body.kestrelbAY_profile;
const readProfile = async () => (await api.get('/profile')).body.kestrelbAY_profile;
const listSnapshots = async () => (await api.get('/profile/history')).body.snapshots;
/**
 * Ids are the file names inside `profile-history`, and the texts come back in the order of the
 * listing, newest first.
 */
const readSnapshots = async () => {
  const snapshots: { id: string }[] = await listSnapshots();
  return Promise.all(snapshots.map(({ id }) => readFile(join(profileDir, 'profile-history', id), 'utf8')));
};
const summary = (markdown: string) => ({ ai_summary: { markdown }, micro_prompt: 'I am' });

test('a new user has no profile, and a check-in makes none', async () => {
  expect(await api.get('/profile')).toEqual(NO_PROFILE);
  expect(await api.post('/profile/checkin', {})).toEqual(NO_PROFILE);
  expect(await api.get('/profile/history')).toEqual({ status: 200, body: { snapshots: [] } });
  expect(await readdir(dirname(profileDir))).toEqual([]);
});

test('a saved profile keeps what is beside it and says how fresh its sections are', async () => {
  const generated_at = '2026-03-05T14:07:09.123Z';
  expect(await save({ generated_at }, { extra: 1 })).toEqual({
    status: 200,
    body: { success: true, path: file },
  });
  const document = (await api.get('/profile')).body;
  expect(document.extra).toBe(1);
  const freshness = Object.values(document.kestrelbAY_profile.section_freshness);
  // None of the eight sections has a time of its own here, so each takes over `generated_at`.
  expect(freshness).toEqual(Array(8).fill({ updated_at: generated_at }));
  expect(await readFile(file, 'utf8')).toBe(JSON.stringify(document, null, 2));

  // Freshness that comes with the save replaces the stored one whole: the eight entries from
  // before give way to this single one, and no time is added to it.
  await save({ section_freshness: { core_profile: {} } });
  expect((await readProfile()).section_freshness).toEqual({ core_profile: {} });
});

// The micro prompt sent is the same each time, so only the summary decides. A summary replaced by
// another text drops the prompt; an unchanged or emptied one keeps it.
test.each([
  ['the same', 'the same', 'I am'],
  ['one', 'another', undefined],
  ['one', '', 'I am'],
])('with the summary %j, a save of %j leaves the micro prompt %j', async (before, after, microPrompt) => {
  await save({ core_profile: summary(before) });
  await save({ core_profile: summary(after) });
  expect((await readProfile()).core_profile.micro_prompt).toBe(microPrompt);
});

// The first two bodies lack the profile, the others hold a text and a list in its place. The save
// beforehand shows that a refusal leaves the stored profile alone.
test.each([{}, [], { kestrelbAY_profile: 'text' }, { kestrelbAY_profile: [1] }])(
  'refuses to save %j',
  async (body) => {
    await save({ core_profile: {} });
    const refusal = { status: 400, body: { error: 'Invalid profile payload' } };
    expect(await api.post('/profile', body)).toEqual(refusal);
    expect(await readProfile()).toMatchObject({ core_profile: {} });
  },
);

test('the last three profiles can be looked at and restored', async () => {
  const texts: string[] = [];
  // Five saves archive four predecessors, of which three stay: `texts[3]`, `texts[2]` and
  // `texts[1]`, while `texts[4]` is the present profile. The model in the provenance decides the
  // provider of a snapshot: none gives `snapshot`, `qwen` gives `local` and `gpt-5` gives
  // `openai`.
  for (const model of ['claude-opus', 'gpt-5', 'qwen', undefined, undefined]) {
    await save({ provenance: { model }, section_freshness: {}, domain_expertise: [`${texts.length % 4}`] });
    texts.push(await readFile(file, 'utf8'));
  }
  expect(await readSnapshots()).toEqual([texts[3], texts[2], texts[1]]);
  const snapshots = await listSnapshots();
  expect(snapshots.map(({ provider }: { provider: string }) => provider)).toEqual([
    'snapshot',
    'local',
    'openai',
  ]);
  const oldest = snapshots[2];
  // The length in characters equals the size in bytes only because the profile is plain ASCII.
  expect(oldest).toMatchObject({ hash: expect.stringMatching(/^[\da-f]{10}$/), sizeBytes: texts[1]!.length });
  expect(Date.parse(oldest.timestamp)).toBeGreaterThan(Date.now() - 60_000);
  expect((await api.get(`/profile/history/${oldest.id}`)).body).toEqual(JSON.parse(texts[1]!));

  expect(await api.post(`/profile/history/${oldest.id}/restore`)).toEqual({
    status: 200,
    body: { success: true, restored: oldest.id },
  });
  expect(await readFile(file, 'utf8')).toBe(texts[1]);
  // Restoring first archives the present profile, `texts[4]`. With room for three, the restored
  // `texts[1]` is no longer among them, which is why restoring it a second time finds nothing.
  expect(await readSnapshots()).toEqual([texts[4], texts[3], texts[2]]);

  const missing = { status: 404, body: { error: 'Snapshot not found' } };
  expect(await api.post(`/profile/history/${oldest.id}/restore`)).toEqual(missing);
  const invalid = { status: 400, body: { error: 'Invalid snapshot id' } };
  // Decoded, this id is a path out of the history folder. It is refused for its form with 400,
  // whereas a well-formed id without a file gets 404.
  expect(await api.get('/profile/history/..%2FkestrelbAY-profile.json')).toEqual(invalid);
});

test('a clock that was ahead once costs neither the present profile nor a correction of it', async () => {
  await save({
    core_profile: { name: 'Ada', ...summary('Likes boats') },
    generated_at: '2999-01-01T00:00:00.000Z',
  });
  // Without `recursive` this would fail if the folder existed; it does not, because the first save
  // had nothing to archive.
  await mkdir(join(profileDir, 'profile-history'));
  // Three snapshots dated 2999 already fill the history. Ordered by the present clock alone, the
  // snapshot made by the next save would count as the oldest and be the first to go.
  for (const day of ['01', '02', '03']) {
    await writeFile(
      join(profileDir, 'profile-history', `2999-01-${day}T00-00-00-000Z-claude-0123456789.json`),
      '{}',
    );
  }
  // The profile read back still carries its `generated_at` of 2999, so the correction arrives with
  // that date too and must count all the same.
  await save({ ...(await readProfile()), domain_expertise: ['bees'] });
  const [newest] = await readSnapshots();
  expect(newest).toContain('Likes boats');
  expect(readPortrait(await readProfile())).toContain('Domain expertise: bees');
});

test('no return to an older profile where the present one cannot be kept', async () => {
  await save({ domain_expertise: ['old'] });
  await save({ domain_expertise: ['new'] });
  const [{ id }] = await listSnapshots();
  const old = await readFile(join(profileDir, 'profile-history', id), 'utf8');
  await rm(join(profileDir, 'profile-history'), { recursive: true });
  // With a plain file where the folder belongs, nothing can be stored under that path. A restore
  // then has to fail, while an ordinary save goes through without its snapshot.
  await writeFile(join(profileDir, 'profile-history'), 'in the way');
  expect(await api.post(`/profile/history/${id}/restore`)).toMatchObject({ status: 500 });
  await save({ domain_expertise: ['newer'] });
  expect(await readProfile()).toMatchObject({ domain_expertise: ['newer'] });
  expect(old).toContain('old');
});

test('what exports leave out of a profile outlives the save of one', async () => {
  // `domain_expertise` starts without a time, so the one found later can only come from the second
  // save, which changed that section. `working_patterns` was not touched and keeps its time.
  const times = { working_patterns: { updated_at: '2026-01-01T00:00:00.000Z' }, domain_expertise: {} };
  await save({
    section_freshness: times,
    domain_expertise: ['boats'],
    _rejectedProposals: [{ section: 'x' }],
  });
  await save({ domain_expertise: ['boats', 'knots'] });
  expect(await readProfile()).toMatchObject({
    section_freshness: { ...times, domain_expertise: { updated_at: expect.stringMatching(/^\d{4}-/) } },
    _rejectedProposals: [{ section: 'x' }],
  });
});

test('there is one name of the user, wherever they change it', async () => {
  await api.post('/user-profile', { name: 'Ada', profession: 'engineer' });
  // A name saved in the profile also becomes the name at `/user-profile`, while the profession,
  // which this save does not mention, stays.
  await save({ core_profile: { name: 'Ada Moreau', micro_prompt: "I'm Ada Moreau" } });
  expect((await api.get('/user-profile')).body).toEqual({ name: 'Ada Moreau', profession: 'engineer' });
  await api.post('/user-profile', { name: 'Ada King' });
  // The new name takes the micro prompt with it, since that text still introduces the user as Ada
  // Moreau.
  expect((await readProfile()).core_profile).toEqual({ name: 'Ada King' });

  await save({ core_profile: { name: 'Ada King', profession: 'baker' } });
  // An empty profession is an answer and clears the stored one, here through the profile and below
  // through `/user-profile`. A field that is missing altogether clears nothing.
  await save({ core_profile: { name: 'Ada King', profession: '' } });
  expect((await api.get('/user-profile')).body).toEqual({ name: 'Ada King', profession: '' });
  await api.post('/user-profile', { name: 'Ada King', profession: 'painter' });
  await api.post('/user-profile', { name: 'Ada King', profession: '' });
  expect((await readProfile()).core_profile).toEqual({ name: 'Ada King', profession: '' });
  // An upload that merely lacks the name takes it from nobody.
  await save({ core_profile: {} });
  expect((await api.get('/user-profile')).body).toEqual({ name: 'Ada King', profession: '' });
});

test('the tone that older exports made up is no word of the user', async () => {
  await save({ communication_style: { tone: 'casual_professional' } });
  // Looking for the one word catches the tone whether it is rendered with an underscore or a
  // space.
  expect((await api.get('/profile/micro-rendering')).body.rendering).not.toContain('professional');
});

test('saving the same profile again archives it once', async () => {
  await save({ domain_expertise: ['old'], section_freshness: {} });
  // The first of these saves archives `old`, the second archives `new`, and the third would
  // archive the same `new` again. That makes two snapshots, not three.
  for (let time = 0; time < 3; time += 1) await save({ domain_expertise: ['new'], section_freshness: {} });
  expect(await listSnapshots()).toHaveLength(2);
});

test('of a cut-off profile, every section before the cut stays', async () => {
  await save({ core_profile: { name: 'Ada' }, domain_expertise: ['looms', 'gears', 'steam'] });
  const text = await readFile(file, 'utf8');
  // The cut falls right after the opening quote of `steam`. The file ends in an unfinished string,
  // and the list is read up to `gears`.
  await writeFile(file, text.slice(0, text.indexOf('steam')));
  const { kestrelbAY_profile: profile } = (await api.get('/profile')).body;
  expect(profile).toMatchObject({ core_profile: { name: 'Ada' }, domain_expertise: ['looms', 'gears'] });
  // The check-in writes the recovered profile over the cut-off file, so the damaged text has to be
  // set aside under another name.
  await checkIn({});
  expect(await readdir(profileDir)).toContainEqual(
    expect.stringMatching(/^kestrelbAY-profile\.json\.damaged-/),
  );
});

test('a damaged profile is served and kept, and outlives the save that replaces it', async () => {
  await mkdir(profileDir);
  // This cut lies inside the first key of the profile, so there is no section to recover.
  await writeFile(file, '{"kestrelbAY_profile": {"core');
  // The body is no valid JSON, so it is read as raw text.
  expect(await (await api.request('/profile')).text()).toBe('{"kestrelbAY_profile": {"core');
  // A check-in builds on the stored profile and must fail here without touching the file. A full
  // save needs nothing from it and may replace it, with the damaged text going into the history.
  expect(await api.post('/profile/checkin', {})).toMatchObject({ status: 500 });
  expect(await readFile(file, 'utf8')).toBe('{"kestrelbAY_profile": {"core');
  await save({ core_profile: summary('new') });
  expect(await readSnapshots()).toEqual(['{"kestrelbAY_profile": {"core']);
});

test('a check-in changes what it names, and stores no wish that nobody had', async () => {
  const section_freshness = { core_profile: { updated_at: 'x' }, dynamic_context: { ttl_days: 7 } };
  await save({ core_profile: { name: 'Ada' }, section_freshness }, { extra: 1 });
  await checkIn({
    dynamic_context: {
      today_focus: 'x'.repeat(300),
      current_blockers: [' rain ', '', 1, 'wind', 'tide'],
      next_milestones: ['launch'],
      deadline: { day: 'Friday' },
      recent_win: 'launched',
      work_mode: 'ship',
    },
    interaction_preferences: { tone: 'warm', humor_ok: true, pet_peeves: ['jargon'] },
  });
  // The second check-in tells clearing from silence. An empty list empties the blockers and
  // `false` is stored, but empty texts leave `deadline`, `recent_win` and `tone` as they were, and
  // the unknown mode `sleep` does not replace `ship`. `_userSaid` is set apart because only its
  // survival in the file is checked.
  const { _userSaid, ...profile } = await checkIn({
    dynamic_context: { current_blockers: [], deadline: '', recent_win: '', work_mode: 'sleep' },
    interaction_preferences: { tone: '', humor_ok: false },
  });
  // The time comes from the running clock, so it is taken from the result. Finding it again in
  // both freshness entries shows that one check-in stamps all it changed with the same moment.
  const { last_updated } = profile.dynamic_context;
  expect(profile).toEqual({
    core_profile: { name: 'Ada' },
    dynamic_context: {
      today_focus: 'x'.repeat(200),
      current_blockers: [],
      next_milestones: ['launch'],
      deadline: { day: 'Friday' },
      recent_win: 'launched',
      work_mode: 'ship',
      last_updated,
    },
    interaction_preferences: { tone: 'warm', humor_ok: false, pet_peeves: ['jargon'] },
    section_freshness: {
      core_profile: { updated_at: 'x' },
      dynamic_context: { ttl_days: 7, updated_at: last_updated },
      interaction_preferences: { updated_at: last_updated },
    },
  });
  // The whole document is compared: `extra`, which the save put beside the profile, is no longer
  // there after the check-ins.
  expect((await api.get('/profile')).body).toEqual({ kestrelbAY_profile: { ...profile, _userSaid } });
});

test('a check-in without any answer is a fresh start', async () => {
  await save({
    dynamic_context: {
      today_focus: 'boats',
      learning_now: ['knots'],
      deadline: 'Friday',
      recent_win: 'launched',
      work_mode: 'ship',
    },
    interaction_preferences: { tone: 'warm' },
  });
  // An empty body differs from one with some answers: it empties the focus and the lists and fills
  // in default preferences. Deadline, win, mode and a tone already chosen stay.
  const profile = await checkIn({});
  expect(profile.dynamic_context).toMatchObject({
    today_focus: '',
    current_blockers: [],
    next_milestones: [],
    learning_now: [],
    deadline: 'Friday',
    recent_win: 'launched',
    work_mode: 'ship',
  });
  expect(profile.interaction_preferences).toEqual({
    response_style: 'mixed',
    format_pref: 'bullets',
    autonomy_level: 'propose-only',
    uncertainty_handling: 'explore_options',
    debugging_style: 'step_by_step',
    tone: 'warm',
    humor_ok: false,
    pet_peeves: [],
    feedback_channel: 'thumbs',
  });
});

test('check-ins that arrive together lose nothing of each other', async () => {
  await save({});
  // Each check-in reads the profile, changes it and writes it back. If they overlapped, the last
  // to write would put back its older copy and lose the other answers.
  await Promise.all([
    checkIn({ dynamic_context: { deadline: 'Friday' } }),
    checkIn({ dynamic_context: { recent_win: 'launched' } }),
    checkIn({ interaction_preferences: { tone: 'warm' } }),
  ]);
  expect(await readProfile()).toMatchObject({
    dynamic_context: { deadline: 'Friday', recent_win: 'launched' },
    interaction_preferences: { tone: 'warm' },
  });
});

test('the user has a name once it was given, also after the file was damaged', async () => {
  const nobody = { status: 200, body: { name: '', profession: '' } };
  expect(await api.get('/user-profile')).toEqual(nobody);
  await mkdir(profileDir);
  // A cut-off identity file counts as none, and the next save replaces it.
  await writeFile(join(profileDir, 'identity.json'), '{"name": "A');
  expect(await api.get('/user-profile')).toEqual(nobody);
  expect(await api.post('/user-profile', { name: ' Ada ' })).toEqual({
    status: 200,
    body: { success: true, message: 'User profile saved successfully' },
  });
  expect(await api.get('/user-profile')).toEqual({ status: 200, body: { name: 'Ada', profession: '' } });
  expect(await api.post('/user-profile', { name: 'Ada', profession: {} })).toMatchObject({ status: 400 });
  const refusal = { status: 400, body: { error: 'Name is required' } };
  // A missing, an empty and a non-text name get the same refusal.
  for (const name of [undefined, '', 5]) expect(await api.post('/user-profile', { name })).toEqual(refusal);
});

// What the metadata leaves out falls back to the folder's name and the type `human`, with one
// exception: an id without a name gives an empty name. Unreadable metadata counts as none.
test.each([
  ['{"id": "ada", "name": "Ada", "type": "ai"}', { id: 'ada', name: 'Ada', type: 'ai' }],
  ['{"name": "Ada"}', { name: 'Ada' }],
  ['{"id": "ada"}', { id: 'ada', name: '' }],
  ['{"id":', {}],
])('the active profile with the metadata %s is told as %j', async (metadata, told) => {
  const userDataRoot = dirname(profileDir);
  const folderName = basename(userDataRoot);
  vi.stubEnv('KESTRELBAY_USER_DATA_DIR', userDataRoot);
  await writeFile(join(userDataRoot, 'profile.json'), metadata);
  const { body } = await api.get('/active-profile');
  expect(body).toEqual({ id: folderName, name: folderName, type: 'human', ...told, userDataRoot });
});

test('what the interface keeps lies with the profile, key by key', async () => {
  const change = (values: unknown) => api.post('/interface-storage', { values });
  const read = async () => (await api.get('/interface-storage')).body.values;
  expect(await read()).toEqual({});
  await change({ filter: 'all', draft: 'Dear' });
  // Only the keys sent are changed: null removes `draft`, `height` is added and `filter` stays.
  await change({ draft: null, height: '240' });
  expect(await read()).toEqual({ filter: 'all', height: '240' });
  for (const values of [undefined, ['a'], { height: 5 }]) {
    expect(await change(values)).toMatchObject({ status: 400 });
  }
});

test('before a profile is chosen, the folder of the application stands in', async () => {
  // With no folder named by the variable, id and name come from the last part of the `userDataDir`
  // given to the server above.
  vi.stubEnv('KESTRELBAY_USER_DATA_DIR', '');
  expect((await api.get('/active-profile')).body).toEqual({
    id: 'application',
    name: 'application',
    type: 'human',
    userDataRoot: join(root, 'application'),
  });
});
