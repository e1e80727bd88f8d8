/*
 * Runs the export and backup routes against a real test server, with a profile on disk that is
 * filled before the first test. Archives are downloaded or found in the backup folder, opened
 * again, and compared with the files they came from; some are also imported as new profiles. The
 * tests share one server, one profile and one temporary folder, and they change settings as they
 * go, so their order matters: the defaults of the schedule, for instance, can be checked only
 * before a later test changes them.
 */
import { existsSync, readdirSync } from 'node:fs';
import { mkdir, mkdtemp, readFile, realpath, rm, symlink, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openZip } from '#base/archives/zip-reader.js';
import type { AutoBackupStatus, DataCategory } from '#shared/exports/data-management.js';
import { MemoryManager } from '#store/memory-manager.js';
import { listArchived, restoreArchived } from '../memory/restore-archived.js';
import { startTestServer } from '../server/test-server.js';
import { importBackupAsProfile } from '../utils/system/profiles/backup-extraction.js';
import { createProfileRegistry } from '../utils/system/profiles/profile-registry.js';

/**
 * The key carries the same LEFT-OUT mark as the files below, so one search through an archive also
 * finds a leaked setting.
 */
const server = await startTestServer({ settings: { anthropicApiKey: 'sk-LEFT-OUT', userName: 'Ada' } });
const { profileDir, host } = server;
const profilesRoot = dirname(profileDir);
/**
 * The temporary folder of a system can lie behind a link, as on macOS. Resolved here, its paths
 * equal the resolved ones that answers and error texts may contain.
 */
const folder = await realpath(await mkdtemp(join(tmpdir(), 'backups-')));
afterAll(() => rm(folder, { recursive: true }));

/**
 * Paths relative to the profile, with their content. Whatever contains LEFT-OUT must not turn up
 * in an export; the other files are expected back, a few of them under another name or with
 * changed content.
 */
const FILES: Record<string, string> = {
  'projects_index.json': '[{"id":"p1"}]',
  'projects/p1/src/main.js': 'run()',
  'projects/p1/con.txt': 'no device here',
  'projects/p1/node_modules/dep/index.js': 'LEFT-OUT',
  'projects/.recovery/deleted/plan.txt': 'LEFT-OUT',
  'memories/.graph-recovery/deleted.json': 'LEFT-OUT',
  'memories/Kestrelbay/source/canvas.json': '{"id":"canvas"}',
  'memories/2026.jsonl': '{"id":1}\n',
  // Files above a megabyte are packed while they are read.
  'memories/2025.jsonl': `{"id":2,"content":"${'x'.repeat(2 ** 21)}"}\n`,
  'notebooks/pages/one.html': '<p>One</p>',
  'files/images/notebook_1.png': 'picture',
  'profile/identity.json': '{}',
  'profile/unfinished/errands/backup.json': 'LEFT-OUT',
  'mcp-server-env/github.json': '{"GITHUB_PAT":"LEFT-OUT"}',
  'mcp-servers/github/mcp.json': '{"version":"own"}',
  'cache/vectors/1.bin': 'LEFT-OUT',
  'ideas.json.tmp-1767225600000-abcdef': 'LEFT-OUT',
};

beforeAll(async () => {
  // Answers once the templates that come with the application are there.
  await server.get('/templates/none');
  for (const [path, content] of Object.entries(FILES)) await write(join(profileDir, path), content);
  // Lies in the data root and not in the profile, yet the backup of the active profile has to
  // bring it along.
  await write(join(host.dataRoot, 'templates', 'mine.json'), '{}');
  // The profile has a github server of its own, and that one must win over this shared one of the
  // same name. The files server in the next line exists only here, so it must be taken from here.
  await write(join(host.dataRoot, 'mcp-servers', 'github', 'mcp.json'), '{"version":"LEFT-OUT"}');
  await write(join(host.dataRoot, 'mcp-servers', 'files', 'mcp.json'), '{}');
  // A link to the root of the disk. If packing followed it, the export would run through the whole
  // file system.
  await symlink('/', join(profileDir, 'projects', 'everything'));
});

async function write(path: string, content: string): Promise<void> {
  await mkdir(dirname(path), { recursive: true });
  await writeFile(path, content);
}

/**
 * Checks the status and the offered file name before saving the body, so a refused export fails
 * here and not later as a broken zip. The random name keeps the archives of several calls apart in
 * the shared folder.
 */
async function exportArchive(body: object): Promise<string> {
  const response = await server.request('/data/export', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });
  expect(response.status).toBe(200);
  expect(response.headers.get('content-disposition')).toMatch(
    /^attachment; filename="kestrelbay-backup-\d{4}-\d\d-\d\d(-.+)?\.zip"$/,
  );
  const path = join(folder, `${Math.random()}.zip`);
  await writeFile(path, Buffer.from(await response.arrayBuffer()));
  return path;
}

/**
 * Maps the name of each entry to its content as text. The archive is closed only after all reads
 * have ended, because they still need the open file.
 */
async function readArchive(path: string): Promise<Record<string, string>> {
  const archive = await openZip(path);
  const contents = await Promise.all(
    archive.entries.map(async (entry) => [entry.name, String(await archive.read(entry))]),
  );
  await archive.close();
  return Object.fromEntries(contents);
}

test('an export of everything becomes a profile that equals this one, without secrets', async () => {
  const { body: categories }: { body: DataCategory[] } = await server.get('/data/categories');
  // Asks for each category that the server itself lists, so a category added later is covered
  // without a change here.
  const archivePath = await exportArchive({ categories: categories.map(({ id }) => id) });
  const archive = await readArchive(archivePath);
  // Collects the names of offending entries instead of a yes or no, so a failure tells which file
  // let the mark through.
  expect(Object.keys(archive).filter((name) => archive[name]!.includes('LEFT-OUT'))).toEqual([]);
  expect(JSON.parse(archive['settings/settings.json']!)).toMatchObject({ autoProcessOnStartup: false });
  expect(JSON.parse(archive['profile/personal-settings.json']!)).toMatchObject({ userName: 'Ada' });

  const manifest = JSON.parse(archive['manifest.json']!);
  const counts = Object.entries(manifest.categories).map(([id, category]) => [
    id,
    (category as DataCategory).fileCount,
  ]);
  // The manifest and the categories route must agree on the number of files for each category, and
  // on the order of the categories too, since the lists are compared as arrays.
  expect(counts).toEqual(categories.map(({ id, fileCount }) => [id, fileCount]));
  expect(manifest).toMatchObject({ version: '1.0', appVersion: host.shell.app.version });

  const profileRoot = join(folder, 'restored');
  await importBackupAsProfile({ archivePath, profileRoot });
  const restored = (path: string) => readFile(join(profileRoot, path), 'utf8');
  for (const path of Object.keys(FILES)) {
    // Skips what is left out on purpose and what comes back changed. The renamed con.txt and the
    // files of the MCP servers are checked one by one after the loop.
    if (/node_modules|recovery|unfinished|cache|tmp-|mcp-server|con\.txt/.test(path)) continue;
    // The path stands on both sides only so that a failed comparison shows which file differs.
    expect([path, await restored(path)]).toEqual([path, FILES[path]]);
  }
  // Windows reserves con as a device name, with any extension, so such a file could not be created
  // there. The import puts an underscore before it.
  expect(await restored('projects/p1/_con.txt')).toBe('no device here');
  // The name of the variable survives while its value is emptied, so the restored profile still
  // shows which secret has to be entered again.
  expect(JSON.parse(await restored('mcp-server-env/github.json'))).toEqual({ GITHUB_PAT: '' });
  expect(readdirSync(join(profileRoot, 'mcp-servers')).sort()).toEqual(['files', 'github']);
  expect(await restored('templates/mine.json')).toBe('{}');
});

// Each row names a category and two files that its archive must hold. One of them lies outside the
// category's own folder: the canvas among the memories for projects, the picture under other for
// notebooks.
test.each([
  ['projects', ['memories/Kestrelbay/source/canvas.json', 'projects/projects_index.json']],
  ['notebooks', ['notebooks/pages/one.html', 'other/files/images/notebook_1.png']],
])('%s alone bring along what they need', async (id, names) => {
  // The unknown id is passed over without an error, and the manifest below lists only the real
  // category.
  const archive = await readArchive(await exportArchive({ categories: [id, 'unknown'] }));
  expect(Object.keys(archive)).toEqual(expect.arrayContaining(names));
  // The name is wrapped in an array because a plain string would be split at its dot and looked up
  // as a nested property.
  expect(archive).not.toHaveProperty(['memories/2026.jsonl']);
  expect(Object.keys(JSON.parse(archive['manifest.json']!).categories)).toEqual([id]);
  const { body: categories }: { body: DataCategory[] } = await server.get('/data/categories');
  const { fileCount, companions } = categories.find((category) => category.id === id)!;
  // A category's own files and those of its companions must add up to the archive: 3 files with
  // companions of 2 and 1 make 6, and the manifest makes 7.
  const counted = companions.reduce((sum, companion) => sum + companion.fileCount, fileCount);
  // One is the manifest.
  expect(Object.keys(archive)).toHaveLength(counted + 1);
});

test('what lies in the archive moves along with its pictures, and what was deleted for good is not even named', async () => {
  // Builds one line of a memory file as an import from ChatGPT would leave it. The text About with
  // the id is what the test searches for later.
  const say = (id: string, data = {}) => {
    const tags = ['source:chatgpt', `conversation:${id}`];
    return `${JSON.stringify({ id, type: 'imported_chatgpt_memory', content: `About ${id}`, tags, data })}\n`;
  };
  const chats = join(profileDir, 'memories', 'ChatGPT', 'imported');
  const picture = join('imported-media', 'chatgpt', 'cake.png');
  await write(join(profileDir, picture), 'picture');
  await write(join(chats, 'my_cake.jsonl'), say('cake', { imageRefs: [{ id: 'sediment://cake' }] }));
  await write(join(chats, 'my_illness.jsonl'), say('illness'));
  const ids = ['cake', 'illness'];
  // The store has seen the files once it has answered.
  await server.get('/archived-memories');
  // Both memories go to the archive first, then one is deleted from there. The export must
  // therefore tell archived from deleted: the first is kept, the second is gone.
  expect((await server.post('/archived-memories/archive', { ids })).body).toMatchObject({ archived: 2 });
  await server.post('/archived-memories/delete', { ids: ['illness'] });

  const archivePath = await exportArchive({ categories: ['memories', 'other'] });
  const archive = await readArchive(archivePath);
  // The file name alone would give away the deleted conversation, so my_illness.jsonl must be
  // missing as a name and not just be empty.
  expect(Object.keys(archive).filter((name) => name.includes('ChatGPT'))).toEqual([
    'memories/ChatGPT/imported/my_cake.jsonl',
  ]);
  // Searches names and contents of all entries at once, so a leftover in some record elsewhere in
  // the archive would be found too.
  expect(JSON.stringify(archive)).not.toContain('About illness');
  const profileRoot = join(folder, 'moved');
  await importBackupAsProfile({ archivePath, profileRoot });
  // A second store, opened on the imported copy. Listing and restoring work on that folder alone,
  // which shows that the archive carried all they need.
  const memory = new MemoryManager({ baseMemoryPath: join(profileRoot, 'memories') });
  const archived = await listArchived(memory);
  expect(archived.map(({ id }) => id)).toEqual(['cake']);
  await restoreArchived(memory, ['cake']);
  expect(await readFile(join(profileRoot, picture), 'utf8')).toBe('picture');
  await memory.close();
});

// A missing body, an empty one, a text in place of the array and an empty array all end in the
// same refusal.
test.each([undefined, {}, { categories: 'all' }, { categories: [] }])('does not export %j', async (body) => {
  expect(await server.post('/data/export', body)).toEqual({
    status: 400,
    body: { error: 'categories array is required' },
  });
});

test('the schedule takes what fits and says when it comes next', async () => {
  // No test before this one changes the schedule, so the answer shows the defaults. While it is
  // switched off, there is no next time.
  const { body: first }: { body: AutoBackupStatus } = await server.get('/data/auto-backup');
  expect(first).toMatchObject({
    enabled: false,
    intervalDays: 7,
    hour: 3,
    minute: 0,
    retentionEnabled: true,
    retentionCount: 5,
    customDir: '',
    lastBackupAt: null,
    nextScheduledAt: null,
    backups: [],
    backupDir: join(host.dataRoot, 'Auto Backups', 'tester'),
  });
  expect(first.categories).toHaveLength(6);

  // Hardly a value fits. The word soon leaves the interval at 7, null becomes hour 0, minute 75 is
  // cut to 59, and 2.9 copies become 2. The unknown category leaves all six chosen, and the time
  // of the last backup cannot be set from outside.
  const asked = {
    enabled: true,
    intervalDays: 'soon',
    hour: null,
    minute: 75,
    retentionCount: 2.9,
    categories: ['nothing'],
    lastBackupAt: '2020-01-01',
  };
  const { body: changed } = await server.post('/data/auto-backup', asked);
  expect(changed).toMatchObject({
    intervalDays: 7,
    hour: 0,
    minute: 59,
    retentionCount: 2,
    lastBackupAt: null,
  });
  expect(changed.categories).toHaveLength(6);
  const next = new Date(changed.nextScheduledAt);
  // Read with the local getters, since hour and minute mean the time of day where the user is, not
  // UTC.
  expect([next.getHours(), next.getMinutes()]).toEqual([0, 59]);
  expect((await server.post('/data/auto-backup', { enabled: false })).body.nextScheduledAt).toBeNull();
});

test('a backup never lands where the next one would take it in', async () => {
  // A path through this link looks as if it lay outside the profile, although it leads into it.
  await symlink(profileDir, join(folder, 'link'));
  // A relative path, a folder plainly inside the profile, and one that does not exist yet and gets
  // there only through the link. The last can be caught only by resolving the part of the path
  // that exists.
  for (const customDir of ['backups', join(profileDir, 'backups'), join(folder, 'link', 'new')]) {
    expect(await server.post('/data/auto-backup', { customDir })).toMatchObject({ status: 400 });
  }
  // Set by hand, or a link since then.
  await host.settings.saveSettings({ autoBackup: { customDir: join(folder, 'link') } });
  // Saving the setting directly went past the check of the route, so the backup itself has to look
  // at the folder again before it writes.
  expect(await server.post('/data/backup-now')).toMatchObject({
    status: 400,
    body: { error: expect.stringContaining('part of what is backed up') },
  });
  // The failure also stays in the status, where it can be seen after the request is over.
  expect((await server.get('/data/auto-backup')).body.lastBackupError).toContain('part of what is backed up');
});

test('a folder that cannot be made is refused, and one whose drive is away gets no backup beside it', async () => {
  // Linux lets nobody create folders in /proc, not even root, so the refusal there does not depend
  // on who runs the test.
  if (process.platform === 'linux') {
    expect(await server.post('/data/auto-backup', { customDir: '/proc/backups/mine' })).toMatchObject({
      status: 507,
      body: { error: expect.stringContaining('This folder cannot be made: /proc/backups') },
    });
  }
  const customDir = join(folder, 'drive', 'backups');
  // Choosing the folder also creates it. Removing its parent in the next line then plays the part
  // of a drive that was unplugged.
  await server.post('/data/auto-backup', { customDir });
  await rm(join(folder, 'drive'), { recursive: true });
  expect(await server.post('/data/backup-now')).toMatchObject({
    status: 409,
    body: { error: expect.stringContaining(`The backup folder is not there: ${customDir}`) },
  });
  // Recreating the path would put the backup on the disk below the missing drive, so the parent
  // folder must still be absent.
  expect(existsSync(join(folder, 'drive'))).toBe(false);
});

test('backups are written beside other files, and only old ones of our own go to the trash', async () => {
  // Creates the second profile beside the active one. It counts as a partner only once the
  // partnership below names tester as its human and claude as its agent.
  const partner = await createProfileRegistry({ profilesRoot }).create({
    id: 'claude',
    name: 'Claude',
    type: 'ai',
  });
  await write(join(profilesRoot, 'claude', 'notebooks', 'page.html'), 'My own thoughts');
  expect(partner.ok).toBe(true);
  const partnership = { id: 'x', name: 'x', human: 'tester', agent: 'claude', createdAt: '' };
  const shared = { keystones: true, decisions: true, notebook: true };
  await host.settings.saveSettings({ partnerships: [{ ...partnership, shared }] });
  const customDir = join(folder, 'chosen');
  await server.post('/data/auto-backup', { customDir, retentionCount: 1 });
  const own = join(customDir, 'tester');
  // The name has the shape of a backup, yet the file was not written by this application. It has
  // to appear in the list and still survive the pruning.
  const foreign = `kestrelbay-backup-2020-01-01_000000-000-${'a'.repeat(32)}.zip`;
  await write(join(own, foreign), 'somebody else');

  // Both requests start together, and which one wins is not fixed. The answers are therefore told
  // apart by their status and not by their position.
  const [first, second] = await Promise.all([
    server.post('/data/backup-now'),
    server.post('/data/backup-now'),
  ]);
  const refused = first.status === 409 ? first : second;
  const done = first.status === 409 ? second : first;
  expect(refused).toEqual({ status: 409, body: { error: 'A backup is already in progress.' } });
  expect(done.body).toMatchObject({ success: true, backupDir: own, prunedCount: 0, retentionSkipped: null });
  // The times are in seconds since 1970, so by its date on disk this backup is now by far the
  // oldest file in the folder.
  await utimes(join(own, done.body.fileName), 1, 1);
  expect(await readArchive(join(own, done.body.fileName))).toHaveProperty(['memories/2026.jsonl']);

  const { body: next } = await server.post('/data/backup-now');
  // With one copy to keep, the new backup stays and the previous one goes. The foreign file
  // neither uses up that place nor counts as unprovable.
  expect(next).toMatchObject({ prunedCount: 1, retentionKeptUnprovable: 0 });
  expect(host.shell.record.trashedPaths).toContain(join(own, done.body.fileName));
  expect(next.backups.map(({ name }: { name: string }) => name)).toEqual([next.fileName, foreign]);

  // The same run also backed up the partner, into a folder named after its id beside the user's
  // own.
  const [partnerBackup] = readdirSync(join(customDir, 'claude')).filter((name) => name.endsWith('.zip'));
  const thoughts = await readArchive(join(customDir, 'claude', partnerBackup!));
  expect(thoughts['notebooks/page.html']).toBe('My own thoughts');
  expect(JSON.parse(thoughts['other/profile.json']!).type).toBe('ai');
  // The shared templates go with the user's backup only; the partner's holds just what belongs to
  // its profile.
  expect(thoughts).not.toHaveProperty(['other/templates/mine.json']);
  const exported = await readArchive(await exportArchive({ categories: ['notebooks'], profileId: 'claude' }));
  expect(exported['notebooks/page.html']).toBe('My own thoughts');
  // Here x is the id of the partnership, not of a profile, so it finds no source to export.
  expect(await server.post('/data/export', { categories: ['other'], profileId: 'x' })).toMatchObject({
    status: 404,
  });
});

// Root may read a file whatever its mode, so the failure could not be brought about. Where the
// platform has no getuid, the optional call gives undefined and the test runs.
test.skipIf(process.getuid?.() === 0)(
  'a file that cannot be read fails the backup, which leaves nothing',
  async () => {
    const { body: before } = await server.get('/data/auto-backup');
    const path = join(profileDir, 'memories', 'locked.jsonl');
    await writeFile(path, 'x', { mode: 0 });
    expect(await server.post('/data/backup-now')).toMatchObject({
      status: 507,
      body: { error: expect.stringMatching(/^Backup failed: Kestrelbay has no permission for/) },
    });
    // A failed run must clear up after itself: no file ending in .partial may remain in the
    // folder.
    expect(readdirSync(before.backupDir).filter((name) => name.endsWith('.partial'))).toEqual([]);
    // Deleting needs rights on the folder and not on the file, so this succeeds although the mode
    // is 0.
    await rm(path);
    expect(existsSync(path)).toBe(false);
  },
);
