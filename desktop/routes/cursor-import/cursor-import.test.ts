/*
 * Runs the Cursor import from end to end: the tests write SQLite databases as the editor would,
 * start the import through the server's HTTP routes and read the stored memories back from disk.
 * One server and one temporary home serve all tests, while the editor's files, the imported
 * memories and the tracker are deleted before each. The server itself is not restarted, so what
 * its memory store remembers outlives a test, and chats need ids of their own. Most tests import,
 * change something on disk, and import again to see what is skipped.
 */
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { DatabaseSync } from '@photostructure/sqlite';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { startTestServer } from '../../server/test-server.js';
import { makeTurnKey } from '../../utils/imports/cursor-import/turn-tracker.js';

const home = await mkdtemp(join(tmpdir(), 'cursor-'));
// The stubs have to be in place before the server starts and before any lookup. With all three
// names set, the editor's folder lies under the temporary home on every platform.
for (const name of ['HOME', 'USERPROFILE', 'APPDATA']) vi.stubEnv(name, home);
afterAll(() => rm(home, { recursive: true }));

/**
 * Windows has an empty base because APPDATA itself is stubbed with the home folder. The lookup
 * below therefore needs "??": with "||" the empty text would fall through to ".config", which is
 * meant for platforms that are not listed.
 */
const BASES: Partial<Record<NodeJS.Platform, string>> = { win32: '', darwin: 'Library/Application Support' };
const userFolder = join(home, BASES[process.platform] ?? '.config', 'Cursor', 'User');
const GLOBAL = 'globalStorage/state.vscdb';
const WORKSPACE = '6d1f0b7c92e84a35b0c7d1e2f3a49586';

const api = await startTestServer();
const trackerPath = join(api.host.dataRoot, 'logs', 'cursor-import-tracker.json');
const memories = join(api.profileDir, 'memories', 'Cursor', 'imported');

// Without force, the first test would fail here, as none of these paths need exist yet.
beforeEach(async () => {
  for (const path of [userFolder, memories, trackerPath]) await rm(path, { recursive: true, force: true });
});

/** Values by table and key, as the editor stores them. Leaves the log beside the database, as a running editor does. */
async function writeDatabase(path: string, tables: Record<string, Record<string, unknown>>): Promise<void> {
  const file = join(userFolder, path);
  await mkdir(dirname(file), { recursive: true });
  const database = new DatabaseSync(file);
  // Both tables are created even if a test fills only one or none. There is no IF NOT EXISTS, so
  // writing a second time to the same path throws unless the file was removed before.
  for (const table of ['ItemTable', 'cursorDiskKV']) {
    database.exec(`CREATE TABLE ${table} (key TEXT UNIQUE ON CONFLICT REPLACE, value BLOB)`);
    const insert = database.prepare(`INSERT INTO ${table} VALUES (?, ?)`);
    for (const [key, value] of Object.entries(tables[table] ?? {})) {
      // Strings are stored as they stand and everything else as JSON, each as bytes, since the
      // column is a BLOB.
      insert.run(key, Buffer.from(typeof value === 'string' ? value : JSON.stringify(value)));
    }
  }
  database.close();
}
const writeWorkspace = async (items: Record<string, unknown>, id = WORKSPACE) => {
  await writeDatabase(`workspaceStorage/${id}/state.vscdb`, { ItemTable: items });
  // The workspace has no name of its own; the tests expect the last part of this path, decoded:
  // "boat%20log" becomes "boat log".
  const folder = { folder: 'file:///home/rosa/code/boat%20log' };
  await writeFile(join(userFolder, 'workspaceStorage', id, 'workspace.json'), JSON.stringify(folder));
};
const asked = (text: string, rest = {}) => ({ type: 1, text, ...rest });
const answered = (text: string, rest = {}) => ({ type: 2, text, ...rest });

/**
 * The sync request answers before the import is through, so the status is asked again until
 * running is false. The failed expect inside waitFor is what causes the next try. The result can
 * be trusted to belong to this run, because lastResult is cleared at its start and set together
 * with running at its end.
 */
async function runImport(allowed = [WORKSPACE]) {
  await api.post('/cursor/workspaces/allowlist', { allowed });
  expect((await api.post('/cursor/sync-now')).body).toEqual({ started: true, source: 'manual' });
  return vi.waitFor(async () => {
    const { running, lastResult } = (await api.get('/cursor/status')).body;
    expect(running).toBe(false);
    return lastResult;
  });
}

async function readStored() {
  // The folder does not exist until something was imported, and a missing folder counts as nothing
  // stored.
  const names = await readdir(memories).catch(() => []);
  const texts = await Promise.all(names.map((name) => readFile(join(memories, name), 'utf8')));
  // Joining without a separator relies on each file ending in a line break; otherwise the last
  // record of one file and the first of the next would form one line that cannot be parsed.
  // Records of other types in the same files are dropped at the end.
  return texts
    .join('')
    .split('\n')
    .filter(Boolean)
    .map((line) => JSON.parse(line))
    .filter(({ type }) => type === 'cursor_conversation');
}
const readTexts = async () => (await readStored()).map(({ content }) => content);

test('chats arrive in the order in which the user saw them, without what was taken back', async () => {
  // The question's plain text is empty, so its words must come from this tree: "Sort " and "by
  // date." become "Sort by date."
  const rich = { root: { children: [{ children: [{ text: 'Sort ' }, { text: 'by date.' }] }] } };
  // Months count from zero in Date.UTC, so this is 2 June 2026, 09:00.
  const createdAt = Date.UTC(2026, 5, 2, 9);
  await writeWorkspace({ 'composer.composerData': { selectedComposerIds: ['c_1'] } });
  // The header list decides both order and membership. By key the answer "a" would come before the
  // question "q", and "back" is in the table but not in the list, so it counts as taken back. The
  // tool bubble is listed but has no text and brings no turn. The chat "elsewhere" names another
  // workspace.
  await writeDatabase(GLOBAL, {
    ItemTable: {
      'composer.composerHeaders': {
        allComposers: [
          { composerId: 'c_1', name: 'Trips', createdAt, workspaceIdentifier: { id: WORKSPACE } },
          { composerId: 'elsewhere', workspaceIdentifier: { id: 'another' } },
        ],
      },
    },
    cursorDiskKV: {
      'composerData:c_1': {
        fullConversationHeadersOnly: ['q', 'tool', 'a'].map((bubbleId) => ({ bubbleId })),
      },
      'bubbleId:c_1:a': answered('Newest first.', {
        createdAt: '2026-06-02T09:00:20.000Z',
        modelInfo: { modelName: 'claude-4.5-opus' },
      }),
      'bubbleId:c_1:back': asked('Show knots too'),
      'bubbleId:c_1:q': asked('', { richText: JSON.stringify(rich), createdAt: 1e20, images: [{}] }),
      'bubbleId:c_1:tool': answered('', { toolFormerData: { name: 'read_file' } }),
      // The "_" stands for any character where the rows are asked for.
      'bubbleId:cx1:q': asked('Of another chat'),
    },
  });
  const { workspaces } = (await api.get('/cursor/workspaces')).body;
  expect(workspaces).toMatchObject([{ id: WORKSPACE, name: 'boat log', composerCount: 1 }]);
  // Two turns are left of the five bubbles: the question and the answer. The question's one image
  // is not imported, only counted.
  expect(await runImport()).toMatchObject({
    action: 'imported',
    imported: 2,
    threadsTouched: 1,
    errors: [],
    leftOut: { pictures: { count: 1 } },
  });
  const [question, answer] = await readStored();
  // The question's own time, 1e20, lies beyond what a Date can hold and is treated as unknown. It
  // gets the answer's time less one millisecond, 09:00:19.999, which keeps it in front.
  expect(question).toMatchObject({
    content: 'Sort by date.',
    timestamp: '2026-06-02T09:00:19.999Z',
    data: { bubbleId: 'q', composerName: 'Trips', sourceLabel: 'Cursor — Trips' },
  });
  expect(answer).toMatchObject({
    content: 'Newest first.',
    tags: [
      'source:cursor',
      'format:cursor-db',
      'workspace:6d1f0b7c92e8',
      'workspace-name:boat log',
      'title:Trips',
      'profile:tester',
      'composer:c_1',
      'conversation:c_1',
      'role:assistant',
      'speaker:assistant',
      'model:claude-4.5-opus',
      'project:boat log',
    ],
  });
  // As after a move to another computer.
  await rm(trackerPath);
  // With the tracker gone, the turns can be recognized only by what the memory store has, and both
  // are.
  expect(await runImport()).toMatchObject({ action: 'up-to-date', skipped: 2 });
  expect(await readStored()).toHaveLength(2);

  // Deleting the question must also hold without the tracker: both turns are skipped again instead
  // of coming back as new.
  await api.post('/archived-memories/delete', { ids: [question.id] });
  await rm(trackerPath);
  expect(await runImport()).toMatchObject({ action: 'up-to-date', skipped: 2 });
  // The answer went with its question.
  expect(await readTexts()).toEqual([]);
});

test('an answer that was still being written comes whole with the next import, unless it was deleted', async () => {
  const createdAt = new Date().toISOString();
  const write = async (answers: string[]) => {
    // The whole folder has to go before the second writing, because writeDatabase cannot create
    // its tables twice in one file.
    await rm(userFolder, { recursive: true, force: true });
    await writeWorkspace({ 'composer.composerData': { allComposers: [{ composerId: 'live', createdAt }] } });
    const bubbles = answers.map((text, place) => [`bubbleId:live:${place}`, answered(text, { createdAt })]);
    await writeDatabase(GLOBAL, { cursorDiskKV: Object.fromEntries(bubbles) });
  };
  await write(['High water is at', 'Low water is']);
  await runImport();
  const [high, low] = await readStored();
  await api.post('/archived-memories/delete', { ids: [low.id] });
  await write(['High water is at nine.', 'Low water is at three.']);
  // The longer first answer counts as imported although it replaces a stored one. The second also
  // grew, but its earlier form was deleted, so it is skipped.
  expect(await runImport()).toMatchObject({ imported: 1, skipped: 1, errors: [] });
  // Comparing with the whole earlier record shows that only the content changed: the id and the
  // time stay, and no second record appears.
  expect(await readStored()).toEqual([{ ...high, content: 'High water is at nine.' }]);
  expect(await runImport()).toMatchObject({ action: 'up-to-date', skipped: 2 });
});

test('older layouts are read where there is no newer one', async () => {
  // The repeated text ends in a space, which the import trims; hence the trim in the expectation
  // further down.
  const question = `${'Why is the distance wrong? '.repeat(5)}`;
  await writeWorkspace({
    'workbench.panel.aichat.view.aichat.chatdata': {
      tabs: [
        {
          tabId: 't1',
          chatTitle: 'Of 2024',
          lastSendTime: Date.UTC(2024, 5, 1),
          bubbles: [
            { type: 'user', text: 'How long is a mile?' },
            { type: 'ai', rawText: '1852 m at sea.' },
          ],
        },
      ],
    },
  });
  // Three prompts give two, as "Hurry" and "hurry" differ only in case. The first generation
  // repeats the question and adds no turn, while the text of 100 letters matches no prompt and
  // becomes the third.
  await writeWorkspace(
    {
      'aiService.prompts': [{ text: 'Hurry' }, { text: question, commandType: 4 }, { text: 'hurry' }],
      'aiService.generations': [
        { unixMs: Date.UTC(2025, 1, 1), textDescription: question },
        { unixMs: Date.UTC(2025, 1, 2), textDescription: 'A'.repeat(100) },
      ],
    },
    'w2',
  );
  await writeWorkspace({ 'aiService.prompts': [{ text: 'Not chosen' }] }, 'w3');
  // Five turns are the two bubbles of the first workspace and the three turns of w2. The workspace
  // w3 is found but not allowed, so it is only counted.
  expect(await runImport([WORKSPACE, 'w2'])).toMatchObject({
    imported: 5,
    skippedByAllowlist: 1,
    legacyWorkspaces: [{ id: 'w2', rawPromptCount: 3, dedupedPromptCount: 2, turnCount: 3 }],
  });
  // As after a move to another computer.
  await rm(trackerPath);
  expect(await runImport([WORKSPACE, 'w2'])).toMatchObject({ imported: 0 });
  // The user's own words are no answer, though they stand where answers once stood.
  expect((await readTexts()).sort()).toEqual(
    ['How long is a mile?', '1852 m at sea.', 'Hurry', question.trim(), 'A'.repeat(100)].sort(),
  );
  expect((await api.get('/notifications')).body.notifications).toContainEqual(
    expect.objectContaining({
      title: 'Cursor Import Complete (with caveats)',
      message: '5 new turns · 2 workspaces · 1 legacy workspace',
    }),
  );
});

// The times are milliseconds after the chat's start. With none known, four messages share the 4000
// ms up to the last update, 1000 apart. Between two known times the gap is divided evenly: 400 to
// 700 over three steps gives 100 each. Beside a single known time, the others lie one millisecond
// apart.
test.each([
  { know: {}, times: [0, 1000, 2000, 3000] },
  { know: { 0: 400, 3: 700 }, times: [400, 500, 600, 700] },
  { know: { 2: 500 }, times: [498, 499, 500, 501] },
])('messages without a time keep their order ($know)', async ({ know, times }) => {
  const start = Date.UTC(2025, 5, 1);
  const known = know as Record<number, number>;
  // One of its own: the store may still know what the case before has imported.
  const composerId = `c${times[0]}`;
  const bubbles = [0, 1, 2, 3].map((place) => [
    `bubbleId:${composerId}:${place}`,
    asked(`Message ${place}`, place in known ? { createdAt: start + known[place]! } : {}),
  ]);
  await writeWorkspace({
    'composer.composerData': {
      allComposers: [{ composerId, createdAt: start, lastUpdatedAt: start + 4000 }],
    },
  });
  await writeDatabase(GLOBAL, { cursorDiskKV: Object.fromEntries(bubbles) });
  await runImport();
  const stored = await readStored();
  expect(stored.map(({ timestamp }) => Date.parse(timestamp) - start)).toEqual(times);
});

test('a turn is left out only if this profile has its memory, or has deleted it', async () => {
  const composerId = 'noted';
  const write = (texts: string[]) => {
    const bubbles = texts.map((text, place) => [`bubbleId:${composerId}:${place}`, asked(text)]);
    return writeDatabase(GLOBAL, { cursorDiskKV: Object.fromEntries(bubbles) });
  };
  await writeWorkspace({ 'composer.composerData': { allComposers: [{ composerId }] } });
  await write(['Had by us', 'Deleted by us']);
  await runImport();
  const [, deleted] = await readStored();
  await api.post('/archived-memories/delete', { ids: [deleted.id] });
  // The store has seen the files once it has answered.
  await api.get('/archived-memories');
  // As in a new profile, or one that comes from an older backup.
  await rm(memories, { recursive: true });
  expect(await runImport()).toMatchObject({ imported: 1, skipped: 1 });
  expect(await readTexts()).toEqual(['Had by us']);
});

// The hand-written tracker notes both turns as imported, though neither is stored. The note on "a"
// is from just now, within the profile's lifetime, so its missing memory is taken for a deletion.
// The note on "b" is from 2020, before the profile existed, so it says nothing about this profile
// and the turn is imported.
test('what was deleted with an earlier version stays away, and comes to a profile that is younger', async () => {
  const composerId = 'of-earlier';
  await writeWorkspace({ 'composer.composerData': { allComposers: [{ composerId }] } });
  const bubbles = { [`bubbleId:${composerId}:a`]: asked('Gone'), [`bubbleId:${composerId}:b`]: asked('New') };
  await writeDatabase(GLOBAL, { cursorDiskKV: bubbles });
  const note = (bubbleId: string, importedAt: string) => [
    makeTurnKey(WORKSPACE, 0, { role: 'user', text: '', composerId, bubbleId }),
    { importedAt, workspaceId: WORKSPACE, role: 'user' },
  ];
  const importedTurns = Object.fromEntries([
    note('a', new Date().toISOString()),
    note('b', '2020-01-01T00:00:00.000Z'),
  ]);
  await writeFile(trackerPath, JSON.stringify({ version: 1, importedTurns }));
  await runImport();
  expect(await readTexts()).toEqual(['New']);
});

test('a database that cannot be read is told, and nothing half comes in its place', async () => {
  await writeWorkspace({
    'aiService.prompts': [{ text: 'Only the half of it' }],
    'composer.composerData': { allComposers: [{ composerId: 'c' }] },
  });
  // No recursive option is needed, since writeWorkspace has already created the folder above.
  await mkdir(join(userFolder, 'globalStorage'));
  await writeFile(join(userFolder, GLOBAL), 'no database');
  // The workspace's prompts could be read, but they are not used as a substitute while the global
  // database is broken. The error is listed under the workspace, and the run as a whole still
  // finishes.
  expect(await runImport()).toMatchObject({
    action: 'up-to-date',
    errorCount: 1,
    errors: [{ workspace: WORKSPACE, name: 'boat log', error: expect.stringContaining('not a database') }],
  });
  expect(await readStored()).toEqual([]);
});

// Each step removes one obstacle, so the answers follow the order of the checks in the route:
// first the deferral to the night, then the profile list, then the missing editor. The empty
// workspace written later is enough for the editor to count as installed.
test('unattended imports wait for an opt-in, and for the editor', async () => {
  const check = async (query = '?force=true') =>
    (await api.get(`/cursor/auto-import-check${query}`)).body.action;
  expect(await check('')).toBe('deferred-to-nightly');
  expect(await check()).toBe('skipped');
  await api.post('/cursor/auto-import-profiles', { profiles: ['tester'] });
  expect(await check()).toBe('no-cursor-install');
  expect(await runImport([])).toMatchObject({ action: 'no-cursor-install', imported: 0 });
  await writeWorkspace({});
  expect(await runImport([])).toMatchObject({
    action: 'no-allowed-workspaces',
    message: expect.stringContaining('Detected 1 Cursor workspace, but none'),
  });
  // The stream must be open before the check starts the import, or the short run could be over
  // before anybody listens.
  const stream = await api.request('/cursor/progress');
  expect(await check()).toBe('importing');
  // Ends with the import.
  const events = (await stream.text()).trim().split('\n\n');
  // Events are separated by a blank line and start with "data: ", so the last piece without that
  // prefix is the JSON of the final event.
  expect(JSON.parse(events.at(-1)!.slice('data: '.length))).toMatchObject({
    phase: 'done',
    result: { action: 'no-allowed-workspaces' },
  });
  await api.post('/cursor/auto-import-profiles', { profiles: null });
  expect(await check()).toBe('skipped');
});
