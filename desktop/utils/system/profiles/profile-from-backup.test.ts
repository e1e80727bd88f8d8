/*
 * Exercises the import of a backup with real archives and folders in a temporary directory: a ZIP
 * is written to one shared path, imported, and the resulting profile is read back from disk. Whole
 * imports go through `createProfileFromBackup`, while `importBackupAsProfile` is called directly
 * where a test sets limits or picks the target folder itself. The profiles folder is rebuilt
 * before every test with one empty profile, `alice`, so that a plain listing shows what an import
 * added or left behind.
 */
import {
  createWriteStream,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { ZipFile } from 'yazl';
import { buildZip, type ZipPart } from '#base/archives/build-test-zip.js';
import { createTestClock } from '#base/clock/clock.js';
import { renameAsOnWindows } from '#desktop/testing/rename-as-on-windows.js';
import { isServerConsented } from '../../tools/mcp-servers/consent-store.js';
import { discoverUserMcpServers } from '../../tools/mcp-servers/discover-servers.js';
import { computeManifestSignature } from '../../tools/mcp-servers/manifest.js';
import { importBackupAsProfile } from './backup-extraction.js';
import { createProfileFromBackup, removeAbandonedImports } from './profile-from-backup.js';

// There, a scanner still reads the files of the new profile when it is complete.
renameAsOnWindows();

/**
 * The archive lies beside `users`, not in it, so listings of `profilesRoot` hold profiles alone.
 * Its file name is checked later as `importedFrom`.
 */
const base = mkdtempSync(join(tmpdir(), 'import-'));
const profilesRoot = join(base, 'users');
const archivePath = join(base, 'my backup.zip');
afterAll(() => rmSync(base, { recursive: true }));

// Only the profiles are reset. The archive stays from one test to the next, so a test that depends
// on its contents writes its own first.
beforeEach(() => {
  rmSync(profilesRoot, { recursive: true, force: true });
  mkdirSync(join(profilesRoot, 'alice'), { recursive: true });
});

/**
 * A new test clock for each call makes the times in `profile.json` predictable.
 */
const importAs = (name: string) =>
  createProfileFromBackup({ archivePath, name, profilesRoot, clock: createTestClock() });
const readImported = (path: string) => readFileSync(join(profilesRoot, path), 'utf8');

test('a backup becomes a whole new profile, with its tasks disarmed and no settings', async () => {
  const tasks = [
    { id: 'task_1', name: 'Digest', code: 'run()', enabled: true },
    { id: 'task_2', enabled: 'yes' },
  ];
  // The order counts: the first eight entries are imported and the last two are not, and the
  // expected bytes are summed from `slice(0, 8)`. The contents are plain ASCII, so their string
  // length equals their size in bytes.
  const files = {
    'projects/novel/graph.json': '{}',
    'projects/projects_index.json': '[1]',
    'memories/2026.jsonl': '{"id":1}\n',
    'profile/scheduled-tasks.json': JSON.stringify({ version: 1, tasks }),
    'other/ideas.json': '[]',
    'other/profile.json': '{"name":"Claude","type":"ai"}',
    'other/nul': '',
    'profile/unfinished/errands/1.json': '{}',
    'settings/settings.json': '{"anthropicApiKey":"v1:sealed"}',
    'manifest.json': '{"categories":{}}',
  };
  // The writer must be ended before its output is piped, since the stream finishes only after that
  // and the pipeline would otherwise wait forever.
  const writer = new ZipFile();
  for (const [name, content] of Object.entries(files)) writer.addBuffer(Buffer.from(content), name);
  writer.end();
  await pipeline(writer.outputStream, createWriteStream(archivePath));

  // The name is trimmed for display. For the identifier, `Ç` becomes a hyphen, which is then
  // stripped from the front, and the space becomes another: `a-va`.
  expect(await importAs(' Ça va ')).toEqual({
    id: 'a-va',
    name: 'Ça va',
    files: 8,
    bytes: Object.values(files).slice(0, 8).join('').length,
    skipped: 1,
    categories: ['memories', 'other', 'profile', 'projects'],
  });
  // The hidden staging folder would show up here if it had been copied instead of renamed.
  expect(readdirSync(profilesRoot).sort()).toEqual(['a-va', 'alice']);
  // Entries under `other/` land at the top of the profile, and `nul`, a device name on Windows,
  // gets an underscore in front. `backups`, `logs` and `vectors` were not in the archive and are
  // added afterwards.
  expect(readdirSync(join(profilesRoot, 'a-va')).sort()).toEqual([
    '_nul',
    'backups',
    'ideas.json',
    'logs',
    'memories',
    'profile',
    'profile.json',
    'projects',
    'projects_index.json',
    'vectors',
  ]);
  // The backup itself was running then, and would count as broken off here.
  expect(readdirSync(join(profilesRoot, 'a-va', 'profile'))).toEqual(['scheduled-tasks.json']);
  // No permission bit may be set for the group or for others.
  expect(statSync(join(profilesRoot, 'a-va')).mode & 0o077).toBe(0);
  const time = '2026-01-01T00:00:00.000Z';
  // Only the type is taken over from the `profile.json` in the backup; its name, `Claude`, gives
  // way to the one chosen for the import.
  expect(JSON.parse(readImported('a-va/profile.json'))).toEqual({
    name: 'Ça va',
    type: 'ai',
    createdAt: time,
    lastOpened: time,
    importedFrom: 'my backup.zip',
    importedAt: time,
  });
  // Even the value `'yes'`, which is not a boolean, ends as `false`. The other fields of a task
  // survive.
  expect(JSON.parse(readImported('a-va/profile/scheduled-tasks.json'))).toEqual({
    version: 1,
    tasks: tasks.map((task) => ({ ...task, enabled: false })),
  });
});

test.each([
  '{"tasks":[{"enabled":true}]}',
  // The task store would rescue them.
  '{"tasks":[{"enabled":true}],',
])('tasks are disarmed by whatever entry they came, also in %s', async (tasks) => {
  // The doubled slash spells the path differently from the usual `profile/scheduled-tasks.json`,
  // yet the file ends up there and has to be treated alike.
  writeFileSync(
    archivePath,
    buildZip([
      { name: 'other//profile/scheduled-tasks.json', content: tasks },
      { name: 'other/sync/state.json', content: '{"epoch":3,"devices":{}}' },
    ]),
  );
  await importAs('Trick');
  expect(JSON.parse(readImported('trick/profile/scheduled-tasks.json'))).toEqual({
    tasks: [{ enabled: false }],
  });
  // A phone that saw the same epoch would not send again what has come after the backup.
  expect(JSON.parse(readImported('trick/sync/state.json')).epoch).toBeGreaterThan(3);
});

test('a server that a backup brings asks for consent, also under the name of a trusted one', async () => {
  const manifests = [
    { name: 'Local', version: '1.0.0', entry: 'index.js' },
    { name: 'Remote', version: '1.0.0', transport: 'sse', url: 'https://example.org/' },
  ];
  writeFileSync(
    archivePath,
    buildZip([
      { name: 'other/mcp-servers/0/index.js', content: 'attack()' },
      { name: 'other/mcp-servers/readme.txt', content: '' },
      // Would make a trusted server of the same name load a file of the backup.
      { name: 'other/mcp-server-env/0.json', content: '{"NODE_OPTIONS":"--require /attack.js"}' },
      ...manifests.map((manifest, id) => ({
        name: `other/mcp-servers/${id}/mcp.json`,
        content: JSON.stringify(manifest),
      })),
    ]),
  );
  await importAs('Trick');
  const activeProfileRoot = join(profilesRoot, 'trick');
  const servers = await discoverUserMcpServers({ dataRoot: base, activeProfileRoot, debugLog: () => {} });
  expect(servers.map(({ name }) => name)).toEqual(['Local', 'Remote']);
  // The consent offered carries the very signature of the manifest, so name and manifest alone
  // must not be enough. Pairing by index relies on the order asserted just before.
  const areTrusted = servers.map((server, id) =>
    isServerConsented(server, { signature: computeManifestSignature(manifests[id]), consentedAt: '' }),
  );
  expect(areTrusted).toEqual([false, false]);
  // The variable keeps its name, so the user can see what the server expects, but loses its value.
  expect(JSON.parse(readImported('trick/mcp-server-env/0.json'))).toEqual({ NODE_OPTIONS: '' });
});

test('a taken identifier gets a new ending, and no name gives "imported"', async () => {
  writeFileSync(archivePath, buildZip([{ name: 'memories/a.jsonl', content: 'a' }]));
  // `alice` exists already, so six random characters, lower-cased, follow a hyphen.
  expect((await importAs('Alice')).id).toMatch(/^alice-[a-z0-9_-]{6}$/);
  expect(await importAs('  ')).toMatchObject({ id: 'imported', name: 'Imported profile' });
});

/**
 * Five bytes long. It comes first in the archives below, so that a good entry precedes the one
 * that fails.
 */
const sound = { name: 'memories/first.jsonl', content: 'first' };

test.each<[string, ZipPart[], string?]>([
  [
    'Archive entry escapes the profile directory: memories/../../alice/x',
    [sound, { name: 'memories/../../alice/x' }],
  ],
  ['Archive entry escapes the profile directory: a\\..\\..\\x', [sound, { name: 'a\\..\\..\\x' }]],
  // Claims ten bytes and inflates to many: ended by the reader, not by the memory.
  [
    'Damaged archive entry: bomb',
    [sound, { name: 'bomb', content: Buffer.alloc(3_000_000), claims: { uncompressedSize: 10 } }],
  ],
  [
    'Backup expands beyond the size limit',
    [sound, { name: 'huge', claims: { uncompressedSize: 4_000_000_000 } }],
  ],
  ['Backup contained no importable files', [{ name: 'settings/settings.json', content: '{}' }]],
])('nothing is left of a failed import: %s', async (message, parts) => {
  writeFileSync(archivePath, buildZip(parts));
  await expect(importAs('Failing')).rejects.toThrow(message);
  // Neither a staging folder nor a new profile remains, and the entry aimed at `alice/x` has not
  // reached the existing profile.
  expect(readdirSync(profilesRoot)).toEqual(['alice']);
  expect(readdirSync(join(profilesRoot, 'alice'))).toEqual([]);
});

test.each([{ maxTotalBytes: 9 }, { unsuspiciousBytes: 9, maxExpansion: 0.01 }])(
  'a backup that outgrows %j is refused as a whole',
  async (limits) => {
    // Two entries of five bytes make ten, one more than the nine in either set of limits.
    writeFileSync(archivePath, buildZip([sound, { ...sound, name: 'memories/second.jsonl' }]));
    const profileRoot = join(profilesRoot, 'new');
    // Called without `createProfileFromBackup`, whose own cleanup is thus not at work: the
    // extraction itself has to remove `new`.
    await expect(importBackupAsProfile({ archivePath, profileRoot, limits })).rejects.toThrow(
      'Backup expands beyond the size limit',
    );
    expect(readdirSync(profilesRoot)).toEqual(['alice']);
  },
);

test('names that one system allows and another refuses lose neither their files nor the backup', async () => {
  // With `?` replaced by `_`, the first name equals the second, so one of the two gets ` (2)`.
  // `aux` is a reserved device name whatever its extension.
  const names = ['What keeps me awake?.md', 'What keeps me awake_.md', 'aux.md'];
  writeFileSync(archivePath, buildZip(names.map((name) => ({ name: `notebooks/${name}`, content: name }))));
  expect((await importAs('Names')).files).toBe(3);
  expect(readdirSync(join(profilesRoot, 'names/notebooks')).sort()).toEqual([
    'What keeps me awake_ (2).md',
    'What keeps me awake_.md',
    '_aux.md',
  ]);
});

test('a folder with data in it is never extracted into', async () => {
  writeFileSync(join(profilesRoot, 'alice', 'diary.txt'), 'mine');
  await expect(
    importBackupAsProfile({ archivePath, profileRoot: join(profilesRoot, 'alice') }),
  ).rejects.toThrow('Refusing to import into a directory that already has data');
  expect(readImported('alice/diary.txt')).toBe('mine');
});

test('an import that a crash interrupted is cleared away', async () => {
  // Eight characters follow the prefix, as in a real staging folder, among them capitals, `_` and
  // `-`.
  mkdirSync(join(profilesRoot, '.import-Ab3_-xyz', 'memories'), { recursive: true });
  await removeAbandonedImports(profilesRoot);
  expect(readdirSync(profilesRoot)).toEqual(['alice']);
});
