/*
 * Drives the real selector through a headless shell, sending requests by channel name as the
 * selector's page would and checking the answers, the windows, the settings and the files on disk.
 * Each test calls `startApplication`, which makes new windows and a new selector over settings and
 * folders that the whole file shares. What one start stores is therefore there for a second start
 * in the same test, and `reset` runs before every test to part one test from the next.
 */
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { buildZip } from '#base/archives/build-test-zip.js';
import { createHeadlessShell } from '../shell/headless-shell.js';
import { createProfileRegistry } from '../utils/system/profiles/profile-registry.js';
import { createTestProfiles } from '../utils/system/profiles/test-profiles.js';
import { createProfileSelector } from './profile-selector.js';

const { dataRoot, profilesRoot, settings, reset, remove } = createTestProfiles();
afterAll(remove);
beforeEach(reset);

/** The application as it starts: a hidden main window, and the selector wherever it is needed. */
function startApplication() {
  // Every call gets its own shell, so windows and the recorded exit code belong to one launch,
  // while settings and profiles outlive it.
  const shell = createHeadlessShell();
  const mainWindow = shell.createWindow({
    title: 'Kestrelbay',
    width: 1400,
    height: 900,
    show: false,
    page: {},
  });
  const selector = createProfileSelector({
    shell,
    settings,
    registry: createProfileRegistry({ profilesRoot }),
    profilesRoot,
    pagePath: join(dataRoot, 'page', 'index.html'),
    getMainWindow: () => mainWindow,
    maximizeMainWindow: () => mainWindow.maximize(),
    debugLog: () => {},
  });
  selector.registerRequests();
  // Not awaited, because without a usable remembered profile this promise stays open until the
  // user has chosen. The window can still be looked up right after, as it is created before the
  // first wait.
  const active = selector.ensureActiveProfile();
  // Undefined when the remembered profile can be used, since no selector opens then. `ask` works
  // only for a start that has opened one.
  const selectorWindow = shell.windows().find((window) => window !== mainWindow);
  const ask = (channel: string, argument?: unknown) => shell.user.call(selectorWindow!, channel, argument);
  return { shell, mainWindow, active, selectorWindow, ask };
}

test('on the first launch the user creates a profile and loads it', async () => {
  const { ask, active, mainWindow, selectorWindow, shell } = startApplication();
  expect(await ask('profiles:list')).toEqual({ profiles: [] });
  expect(await ask('profiles:create', { name: 'Alice', type: 'human' })).toEqual({ id: 'alice' });
  // Creating a profile chooses nothing: the main window stays hidden until a profile is selected.
  expect(mainWindow.isVisible()).toBe(false);
  expect(await ask('profiles:select', 'alice')).toEqual({ ok: true });

  expect(await active).toBe('alice');
  expect(settings.getSettings()).toMatchObject({
    activeProfileId: 'alice',
    lastProfileId: 'alice',
    forceProfileSelector: false,
    projectsPath: join(profilesRoot, 'alice', 'projects'),
    memoryPath: join(profilesRoot, 'alice', 'memories'),
  });
  // `completeChoice` takes the pending choice before it closes the window, so the closing counts
  // as a finished choice and reveals the main window. With the choice still pending it would quit
  // the application, which the null exit code below rules out.
  expect(selectorWindow!.isDestroyed()).toBe(true);
  expect(mainWindow.isVisible()).toBe(true);
  expect(shell.record.exitCode).toBeNull();

  const metadataPath = join(profilesRoot, 'alice', 'profile.json');
  // A value that no clock writes shows that opening the profile rewrites the time, without any
  // comparison of times.
  writeFileSync(metadataPath, '{"lastOpened":"long ago"}');
  const next = startApplication();
  expect(next.selectorWindow).toBeUndefined();
  expect(await next.active).toBe('alice');
  expect(readFileSync(metadataPath, 'utf8')).not.toContain('long ago');
});

// Each row spoils one thing in a state that would otherwise open no selector. The first makes the
// start ignore the remembered identifier; the other two keep the identifier but leave a folder
// that the registry does not accept.
test.each<[string, () => unknown]>([
  ['the menu asked for it', () => settings.saveSettings({ forceProfileSelector: true })],
  ['the remembered profile is gone', () => rmSync(join(profilesRoot, 'alice'), { recursive: true })],
  [
    'the remembered profile became a link',
    () => {
      // The folder has to go first, as a link cannot be made where something exists. The link
      // leads to a real folder, so a check that the path merely exists would let it pass.
      rmSync(join(profilesRoot, 'alice'), { recursive: true });
      symlinkSync(dataRoot, join(profilesRoot, 'alice'));
    },
  ],
])('the selector opens when %s', async (_reason, change) => {
  // The state after an ordinary run: the profile exists and is remembered as the active one.
  await createProfileRegistry({ profilesRoot }).create({ id: 'alice' });
  await settings.saveSettings({ activeProfileId: 'alice' });
  await change();
  expect(startApplication().selectorWindow).toBeDefined();
});

test('closing the selector without a choice quits the application', async () => {
  const { shell, selectorWindow } = startApplication();
  // Closing with the choice still pending resolves it to null, and `ensureActiveProfile` then
  // quits. That happens a few promise steps later, hence the waiting below.
  shell.user.closeWindow(selectorWindow!);
  await vi.waitFor(() => expect(shell.record.exitCode).toBe(0));
});

// Refusals here reject the call instead of answering `{ error }`, because the caller is checked
// before any request handler runs.
test('only the open selector showing its own page is answered', async () => {
  const { shell, mainWindow, selectorWindow, ask } = startApplication();
  await expect(shell.user.call(mainWindow, 'profiles:list')).rejects.toThrow('IPC request denied');
  // False means that the window did not follow the link. The next step loads the foreign page
  // directly, so that the check of the page's address is tested by itself.
  expect(shell.user.navigate(selectorWindow!, 'https://evil.example/')).toBe(false);
  await selectorWindow!.page.load('https://evil.example/');
  await expect(ask('profiles:list')).rejects.toThrow('IPC request denied');
  // Once closed, the selector no longer names a trusted window, so even a call from its old window
  // is denied.
  selectorWindow!.close();
  await expect(ask('profiles:list')).rejects.toThrow('IPC request denied');
});

test('profiles that cannot be listed do not pass for none', async () => {
  const { ask } = startApplication();
  rmSync(profilesRoot, { recursive: true });
  // A plain file where the folder belongs makes reading the list fail with ENOTDIR. The answer
  // must carry that error beside the empty list, or the page would say that there are no profiles.
  writeFileSync(profilesRoot, '');
  expect(await ask('profiles:list')).toEqual({ profiles: [], error: expect.stringContaining('ENOTDIR') });
  // Later tests need a folder at this path.
  rmSync(profilesRoot);
});

test('the list tells of approved keystones and of the last change', async () => {
  const { ask } = startApplication();
  // A bare string is accepted as the name, and the profile becomes a human one.
  await ask('profiles:create', 'Alice');
  await ask('profiles:create', { name: 'Helper', type: 'ai' });
  // Not recursive, so this also relies on creation having made the `memories` folder.
  mkdirSync(join(profilesRoot, 'alice', 'memories', 'Keystone'));
  // Three approved entries give Alice a count of 3; Helper has no index and gets 0.
  writeFileSync(join(profilesRoot, 'alice/memories/Keystone/keystone_index.json'), '{"approved":[1,2,3]}');
  const { profiles } = (await ask('profiles:list')) as { profiles: { id: string }[] };
  // Sorted here because the order of the list is not part of what is tested.
  expect(profiles.sort((a, b) => a.id.localeCompare(b.id))).toMatchObject([
    {
      id: 'alice',
      name: 'Alice',
      type: 'human',
      keystoneCount: 3,
      lastActivity: expect.stringMatching(/^\d{4}-/),
    },
    { id: 'helper', name: 'Helper', type: 'ai', keystoneCount: 0 },
  ]);
});

// The identifier comes from the name in lower case with hyphens. A name that is already taken gets
// `p_` and eight characters, and one that yields nothing usable becomes `user`.
test.each([
  ['Alice', /^p_[\w-]{8}$/],
  ['Alice Smith', /^alice-smith$/],
  ['日本', /^user$/],
  // Windows keeps it for a device.
  ['Con', /^user$/],
])('a new profile named %s gets the identifier %s', async (name, id) => {
  const { ask } = startApplication();
  // Takes the identifier `alice`, so that only the first row collides.
  await ask('profiles:create', { name: 'Alice', type: 'human' });
  expect(await ask('profiles:create', { name, type: 'human' })).toEqual({ id: expect.stringMatching(id) });
});

// Every row is a request that must fail on its input alone, with no profile created and the
// selector still open for another try.
test.each([
  ['profiles:select', undefined, 'id required'],
  ['profiles:select', 'nobody', 'Profile directory does not exist'],
  ['profiles:import-run', { archivePath: '/gone.zip', name: 'x' }, 'That backup file is no longer available'],
  ['partnerships:add', { human: 'alice' }, 'human and agent profile IDs required'],
])('%s with %j is answered with "%s"', async (channel, argument, error) => {
  const { ask, selectorWindow } = startApplication();
  expect(await ask(channel, argument)).toEqual({ error });
  expect(selectorWindow!.isDestroyed()).toBe(false);
  expect(readdirSync(profilesRoot)).toEqual([]);
});

test('a save that fails leaves the selector open', async () => {
  const { ask, selectorWindow } = startApplication();
  await ask('profiles:create', 'Alice');
  // Replaced only after the profile exists, and for one call, so that the failing save is the one
  // made by selecting. It comes before `completeChoice`, which is then never reached.
  vi.spyOn(settings, 'saveSettings').mockImplementationOnce(() => {
    throw new Error('The disk is full');
  });
  expect(await ask('profiles:select', 'alice')).toEqual({ error: 'The disk is full' });
  expect(selectorWindow!.isDestroyed()).toBe(false);
});

test('two profiles are linked and unlinked', async () => {
  const { ask } = startApplication();
  // Neither profile exists in this test: a partnership is stored by its identifiers alone, and its
  // own identifier and default name are built from the two.
  const { partnership } = (await ask('partnerships:add', { human: 'alice', agent: 'helper' })) as {
    partnership: { id: string };
  };
  expect(partnership).toMatchObject({ id: 'alice-helper', name: 'alice + helper' });
  expect(await ask('partnerships:list')).toEqual({ partnerships: [partnership] });
  expect(await ask('partnerships:remove', 'alice-helper')).toEqual({ success: true });
  expect(await ask('partnerships:list')).toEqual({ partnerships: [] });
});

test('a backup is looked into first and then imported', async () => {
  const { ask, shell } = startApplication();
  const archivePath = join(dataRoot, 'old.zip');
  // Gaps in the manifest are deliberate: a missing label falls back to the category's key, and a
  // missing count becomes null. The count of 0 is repeated as stated, although the archive holds a
  // memory file.
  const categories = { memories: { label: 'Memories', fileCount: 0 }, other: {}, settings: {} };
  const manifest = { date: '2025-11-30T09:00:00.000Z', categories };
  // The first two values are to be taken over, the last two are not.
  const stored = { userName: 'Alice', redactPII: true, lanBindEnabled: true, memoryPath: '/elsewhere' };
  const bytes = buildZip([
    { name: 'memories/a.jsonl', content: 'a' },
    { name: 'settings/settings.json', content: JSON.stringify(stored) },
    { name: 'manifest.json', content: JSON.stringify(manifest) },
  ]);
  writeFileSync(archivePath, bytes);

  // Dialogs are answered in this order: the first is cancelled, the second picks the archive.
  shell.user.answerDialogs(null, archivePath);
  expect(await ask('profiles:import-pick')).toEqual({ canceled: true });
  // The unpacked size is 1 byte for the memory file plus the lengths of the two JSON texts, which
  // are plain ASCII, so characters equal bytes.
  expect(await ask('profiles:import-pick')).toEqual({
    archivePath,
    fileName: 'old.zip',
    sizeBytes: bytes.length,
    unpackedBytes: 1 + JSON.stringify(stored).length + JSON.stringify(manifest).length,
    bringsSettings: true,
    manifest: {
      date: manifest.date,
      appVersion: null,
      categories: [
        { id: 'memories', label: 'Memories', fileCount: 0 },
        { id: 'other', label: 'other', fileCount: null },
        { id: 'settings', label: 'settings', fileCount: null },
      ],
    },
  });
  // Looking into a backup creates no profile.
  expect(readdirSync(profilesRoot)).toEqual([]);
  // The memory file is the one imported. The settings file counts as skipped at first and is taken
  // off again once its values are taken over, so 1 becomes 0.
  expect(await ask('profiles:import-run', { archivePath, name: 'Old' })).toMatchObject({
    id: 'old',
    files: 1,
    skipped: 0,
  });
  // A new computer starts with what the user had chosen, but opens nothing and looks nowhere else.
  const taken = settings.getSettings();
  expect(taken).toMatchObject({ userName: 'Alice', redactPII: true, lanBindEnabled: false });
  expect(taken.memoryPath).not.toBe('/elsewhere');
  expect(existsSync(join(profilesRoot, 'old', 'memories', 'a.jsonl'))).toBe(true);
});

test('a backup that the disk has no room for is refused before anything is written', async () => {
  const { ask, shell } = startApplication();
  const archivePath = join(dataRoot, 'bomb.zip');
  const manifest = { name: 'manifest.json', content: '{"categories":{}}' };
  // Together the entries claim 16 terabytes while the archive itself stays small. Each claim is
  // below 4,294,967,296, so it still fits the 32-bit size field of a zip entry.
  const zeros = Array.from({ length: 4000 }, (_, part) => ({
    name: `memories/${part}.jsonl`,
    claims: { uncompressedSize: 4_000_000_000 },
  }));
  writeFileSync(archivePath, buildZip([manifest, ...zeros]));
  shell.user.answerDialogs(archivePath);
  // The refusal comes while picking, before an import could be asked for.
  expect(await ask('profiles:import-pick')).toEqual({
    error: expect.stringMatching(/^The disk has too little room: this backup needs /),
  });
});

// The last row claims 4 × 1024 × 1024 + 1 bytes, one more than 4 MiB; the claimed size alone is
// enough for the refusal.
test.each([
  ['Not a Kestrelbay backup: manifest.json is missing', { name: 'a.txt' }],
  ['Not a Kestrelbay backup: the manifest is malformed', { name: 'manifest.json', content: '{}' }],
  ['manifest.json is implausibly large', { name: 'manifest.json', claims: { uncompressedSize: 4194305 } }],
])('picking another archive is answered with "%s"', async (error, part) => {
  const { ask, shell } = startApplication();
  const archivePath = join(dataRoot, 'other.zip');
  writeFileSync(archivePath, buildZip([part]));
  shell.user.answerDialogs(archivePath);
  expect(await ask('profiles:import-pick')).toEqual({ error });
});
