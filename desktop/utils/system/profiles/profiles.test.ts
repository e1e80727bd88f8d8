import { mkdirSync, readdirSync, readFileSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import {
  addPartnership,
  getPartnerMemoryPath,
  getPartnerProfileId,
  getPartnerships,
  removePartnership,
  resolveActiveProfileId,
} from './partnerships.js';
import { createProfileRegistry } from './profile-registry.js';
import { createTestProfiles } from './test-profiles.js';

const { profilesRoot, settings, reset, remove } = createTestProfiles();
const clock = createTestClock(Date.UTC(2026, 0, 1));
const registry = createProfileRegistry({ profilesRoot, clock });
afterAll(remove);
beforeEach(reset);

function writeProfile(id: string, metadata: string): void {
  mkdirSync(join(profilesRoot, id));
  writeFileSync(join(profilesRoot, id, 'profile.json'), metadata);
}

const readMetadata = (id: string) => JSON.parse(readFileSync(join(profilesRoot, id, 'profile.json'), 'utf8'));

test('a created profile has its folders, is private and can be selected', async () => {
  const created = await registry.create({ id: 'alice', name: ' Alice\nSmith ' });
  expect(created).toEqual({ ok: true, id: 'alice', path: join(profilesRoot, 'alice') });
  expect(readdirSync(join(profilesRoot, 'alice')).sort()).toEqual([
    'backups',
    'logs',
    'memories',
    'profile.json',
    'projects',
    'projects_index.json',
    'vectors',
  ]);
  expect(statSync(join(profilesRoot, 'alice')).mode & 0o077).toBe(0);
  const time = '2026-01-01T00:00:00.000Z';
  expect(registry.list()).toEqual([
    { id: 'alice', name: 'AliceSmith', type: 'human', createdAt: time, lastOpened: time },
  ]);
  expect(registry.resolveSelection('alice')).toEqual({ ok: true, path: join(profilesRoot, 'alice') });
});

test('only real folders with a safe name are profiles', async () => {
  await registry.create({ id: 'real' });
  for (const name of ['.import-abc', 'with blank']) mkdirSync(join(profilesRoot, name));
  writeFileSync(join(profilesRoot, 'file'), '');
  symlinkSync(join(profilesRoot, 'real'), join(profilesRoot, 'linked'));
  expect(registry.list().map(({ id }) => id)).toEqual(['real']);
  const codes = ['linked', 'file', 'missing', '../users', '.import-abc'].map((id) => {
    const selection = registry.resolveSelection(id);
    return selection.ok ? 'selected' : selection.error.code;
  });
  expect(codes).toEqual([
    'profile_link_not_allowed',
    'profile_not_found',
    'profile_not_found',
    'invalid_id',
    'invalid_id',
  ]);
  expect(await registry.create({ id: 'file' })).toMatchObject({
    ok: false,
    error: { code: 'profile_exists' },
  });
});

test('metadata of any shape is shown safely', () => {
  const unknown = { type: 'human', createdAt: '', lastOpened: '' };
  writeProfile('damaged', '{"name": "Dam');
  writeProfile('list', '[]');
  writeProfile('long', JSON.stringify({ name: 'n'.repeat(300), type: 'AI', createdAt: 5 }));
  writeProfile('agent', JSON.stringify({ name: '\u0007', type: 'ai' }));
  const profiles = registry.list().sort((a, b) => a.id.localeCompare(b.id));
  expect(profiles).toEqual([
    { ...unknown, id: 'agent', name: 'agent', type: 'ai' },
    { ...unknown, id: 'damaged', name: 'damaged' },
    { ...unknown, id: 'list', name: 'list' },
    { ...unknown, id: 'long', name: 'n'.repeat(200) },
  ]);
});

test('opening a profile changes its last time and nothing else', async () => {
  writeProfile('imported', JSON.stringify({ name: 'Ann', importedFrom: 'old.zip', lastOpened: 'once' }));
  writeProfile('damaged', '{"name": "Dam');
  for (const id of ['imported', 'damaged', 'missing']) await registry.markOpened(id);
  expect(readMetadata('imported')).toEqual({
    name: 'Ann',
    importedFrom: 'old.zip',
    lastOpened: '2026-01-01T00:00:00.000Z',
  });
  expect(readFileSync(join(profilesRoot, 'damaged', 'profile.json'), 'utf8')).toBe('{"name": "Dam');
});

test('the first partnership that names a profile decides about its partner', async () => {
  const now = new Date(0);
  await addPartnership(settings, { human: 'writer', agent: 'agent-1' }, now);
  await addPartnership(settings, { human: 'agent-1', agent: 'reviewer' }, now);
  await addPartnership(settings, { human: 'lost', agent: '../outside' }, now);
  await registry.create({ id: 'agent-1' });

  const partners = ['writer', 'agent-1', 'reviewer', 'nobody', ''].map((id) =>
    getPartnerProfileId(settings, id),
  );
  expect(partners).toEqual(['agent-1', 'writer', 'agent-1', null, null]);
  const memoryPaths = ['writer', 'agent-1', 'lost'].map((id) =>
    getPartnerMemoryPath(settings, id, profilesRoot),
  );
  expect(memoryPaths).toEqual([join(profilesRoot, 'agent-1', 'memories'), null, null]);
  expect(getPartnerProfileId(null, 'writer')).toBeNull();
});

test('what partners do not share, neither finds at the other', async () => {
  const shared = { keystones: true, decisions: true, notebook: false };
  await addPartnership(settings, { human: 'writer', agent: 'agent-1', shared }, new Date(0));
  expect(getPartnerProfileId(settings, 'writer', 'notebook')).toBeNull();
  expect(getPartnerProfileId(settings, 'agent-1', 'keystones')).toBe('writer');
});

test('partnerships whose names run together do not replace or remove each other', async () => {
  const add = async (human: string, agent: string, time: number) =>
    (await addPartnership(settings, { human, agent }, new Date(time))).id;
  expect(await Promise.all([add('a-b', 'c', 1), add('a', 'b-c', 2), add('a-b', 'c', 3)])).toEqual([
    'a-b-c',
    'a-b-c-2',
    'a-b-c',
  ]);
  expect(getPartnerships(settings).map(({ id }) => id)).toEqual(['a-b-c-2', 'a-b-c']);
  expect(getPartnerships(settings)[1]).toEqual({
    id: 'a-b-c',
    name: 'a-b + c',
    human: 'a-b',
    agent: 'c',
    shared: { keystones: true, decisions: true, notebook: true },
    createdAt: '1970-01-01T00:00:00.003Z',
  });
  await removePartnership(settings, 'a-b-c');
  expect(getPartnerships(settings).map(({ human }) => human)).toEqual(['a']);
});

test.each([
  [{ body: { profileId: ' named ' }, query: { profileId: 'other' } }, 'named'],
  [{ body: {}, query: { profileId: 'other' } }, 'other'],
  [{ body: { profileId: '  ' }, query: { profileId: 'other' } }, 'live'],
  [{ body: { profileId: 5 }, query: {} }, 'live'],
  [undefined, 'live'],
])('the request %j works on the profile "%s"', async (request, expected) => {
  await settings.saveSettings({ activeProfileId: 'live' });
  const context = { settingsManager: settings, activeProfileId: 'start' };
  expect(resolveActiveProfileId(request, context)).toBe(expected);
});

test('without a live profile the one of the start serves, then "default"', () => {
  expect(resolveActiveProfileId(null, { settingsManager: settings, activeProfileId: 'start' })).toBe('start');
  expect(resolveActiveProfileId(null, {})).toBe('default');
});
