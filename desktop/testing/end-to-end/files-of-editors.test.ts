import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { type BuiltApplication, moveInto, startBuiltApplication } from './built-application.js';

const folder = await mkdtemp(join(tmpdir(), 'editors-'));
let application: BuiltApplication | undefined;
afterAll(async () => {
  await application?.quit();
  await rm(folder, { recursive: true, maxRetries: 3 });
});

const graph = { nodes: [{ id: 'n', type: 'memo', data: { content: 'Lichen' } }], edges: [] };
const message = { id: 'm', type: 'chat', content: 'Lichen', timestamp: '2026-03-01T08:00:00.000Z' };

/** A file of the profile, what it holds, and where the word in it is to be found again. */
const FILES: [path: string, content: object, route: string][] = [
  ['memories/Kestrelbay/source/pond.json', graph, '/graph/pond'],
  ['memories/Claude/imported/pond.jsonl', { ...message, title: 'Lichen' }, '/converter/sources'],
  ['memories/Lumora/revisions.jsonl', { reason: 'Lichen' }, '/lumora/keystones/revisions'],
  ['lumora-identity-brief.json', { brief: 'Lichen' }, '/lumora/identity/brief'],
  [
    'profile/kestrelbAY-profile.json',
    { kestrelbAY_profile: { core_profile: { primary_focus: 'Lichen' } } },
    '/context-profile',
  ],
  [
    'profile/tweet-drafts/tone-profile.json',
    { profile: { summary: 'Lichen' } },
    '/tweet-drafts/tone-profile',
  ],
  ['profile/tweet-drafts/posted.jsonl', { id: 'post', text: 'Lichen' }, '/tweet-drafts/posted'],
  [
    'roundtable_runs/rt_1_a.json',
    { runId: 'rt_1_a', input: { message: 'Lichen' } },
    '/roundtable/transcripts',
  ],
  ['glimmerwork-piece/pieces/pond/manifest.json', { slug: 'pond', title: 'Lichen' }, '/glimmerwork/pieces'],
  ['book-club/books.json', { books: [{ id: 'pond', title: 'Lichen' }], tombstones: [] }, '/bookclub/books'],
  ['book-club/pond/pages.jsonl', { id: 'p', seq: 1, model: 'Lichen' }, '/bookclub/books/pond/pages'],
];

test('a profile is read whole after an editor on Windows has saved each of its files', async () => {
  const home = await moveInto(folder);
  const profileDir = join(home.dataRoot, 'users', 'alice');
  for (const [path, content] of FILES) {
    const text = path.endsWith('.jsonl') ? JSON.stringify(content) : JSON.stringify(content, null, 2);
    await mkdir(dirname(join(profileDir, path)), { recursive: true });
    await writeFile(join(profileDir, path), `\uFEFF${text}\n`.replaceAll('\n', '\r\n'));
  }
  await writeFile(join(home.userDataDir, 'settings.json'), '\uFEFF{ "activeProfileId": "alice" }\r\n');
  application = startBuiltApplication(home);
  const api = await application.connect();
  const unread = [];
  for (const [path, , route] of FILES) {
    const answer = await api(route);
    if (!(await answer.text()).includes('Lichen')) unread.push(path);
  }
  expect(unread).toEqual([]);
});
