/*
 * Runs the notebook through its public functions against real files in a temporary home, and
 * checks both the answers and what is left on disk. The tests share that home, and both lists are
 * emptied before each of them. They cover the life of a page, renames, a damaged list, and ids
 * that point outside the folder of the texts.
 */
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { openTestHome } from '../test-home.js';
import * as notebook from './notebook-manager.js';

const { home, read, readJson, write } = await openTestHome();
/**
 * Relative to the test home, and the same place that `KESTRELBAY_USER_DATA_DIR` leads the notebook
 * to.
 */
const folder = 'kestrelbay/notebooks';

// Texts of earlier tests stay in `content`, but without a record they are not listed or searched.
beforeEach(async () => {
  await write(`${folder}/pages.json`, '[]');
  await write(`${folder}/domains.json`, '[]');
});

test('pages are filed, found, moved and deleted', async () => {
  const page = await notebook.createPage('me', ' Sea ', 'Tides', ' Hull ', '<p class="foam">High</p>', [
    '',
    ' 2026 ',
  ]);
  await notebook.createPage('me', 'Sea', '', 'Cork', '', [' ']);
  await notebook.createPage('you', 'Sea', null, 'Bergen');
  // The third value of a record is its breadcrumb, so this relies on `createPage` building the
  // page as id, title, breadcrumb.
  expect((await readJson(`${folder}/pages.json`)).map((record: object) => Object.values(record)[2])).toEqual([
    { identity: 'me', domain: 'Sea', subdomain: 'Tides', path: ['2026'] },
    { identity: 'me', domain: 'Sea' },
    { identity: 'you', domain: 'Sea' },
  ]);
  // Sorted by title, because pages made within the same millisecond have no order by date.
  const list = async (...place: [string?, (string | null)?, string[]?]) =>
    (await notebook.listPages('me', ...place)).map(({ title }) => title).sort();
  expect(await list()).toEqual(['Cork', 'Hull']);
  expect(await list('Sea', '')).toEqual(['Cork']);
  expect(await list('Sea', undefined, ['2026'])).toEqual(['Hull']);
  // A blank path is normalized to an empty one, which matches Cork and not Hull with its '2026'.
  expect(await list('Sea', undefined, [' '])).toEqual(['Cork']);
  expect((await notebook.searchPages('me', 'HIGH')).map(({ id }) => id)).toEqual([page.id]);
  // The word occurs only within a tag, as a class.
  expect(await notebook.searchPages('me', 'foam')).toEqual([]);

  const moved = await notebook.movePage('me', page.id, 'Land');
  expect(moved).toMatchObject({ breadcrumb: { identity: 'me', domain: 'Land' }, content: page.content });
  await notebook.deletePage('me', page.id);
  expect(await notebook.getPage('me', page.id)).toBeNull();
  expect(await readdir(join(home, folder, 'content'))).not.toContain(`${page.id}.html`);
});

test('a renamed domain takes its pages along, with all that the server knows of them', async () => {
  await notebook.getOrCreateDomain('me', 'Sea');
  await notebook.addSubdomain('me', 'Sea', ' Tides ');
  const { id } = await notebook.createPage('me', 'Sea', 'Tides', 'Hull', 'High');
  const [record] = await readJson(`${folder}/pages.json`);
  // Adds a field that this library does not write itself, to see it survive both renames.
  await write(`${folder}/pages.json`, JSON.stringify([{ ...record, mobileNoteId: 'n1' }]));
  await notebook.renameDomain('me', 'Sea', 'Ocean');
  expect(await notebook.renameSubdomain('me', 'Ocean', 'Tides', 'Ebb')).toMatchObject({
    name: 'Ocean',
    subdomains: ['Ebb'],
  });
  expect(await notebook.getPage('me', id)).toMatchObject({
    breadcrumb: { domain: 'Ocean', subdomain: 'Ebb' },
    mobileNoteId: 'n1',
    content: 'High',
  });
  await expect(notebook.renameDomain('me', 'Ocean', ' Ocean')).rejects.toThrow('must be different');
  // The domain exists, but it belongs to 'me'.
  await expect(notebook.renameDomain('you', 'Ocean', 'Sea')).rejects.toThrow('Domain not found');
});

test('a damaged list is never replaced by what is left of it', async () => {
  const { id } = await notebook.createPage('me', 'Sea', '', 'Hull', 'High');
  // Cut off in the middle of a record, so it is not valid JSON.
  await write(`${folder}/pages.json`, '[{"id": "a", "ti');
  expect(await notebook.listPages('me')).toEqual([]);
  await expect(notebook.createPage('me', 'Sea', '', 'Cork')).rejects.toThrow('left as it is');
  await expect(notebook.deletePage('me', id)).rejects.toThrow('left as it is');
  expect(await read(`${folder}/pages.json`)).toBe('[{"id": "a", "ti');
  // The failed deletion never came to the text, since the list is changed first.
  expect(await read(`${folder}/content/${id}.html`)).toBe('High');
});

test('the id of a page cannot lead to another file', async () => {
  // From `content`, '../secret' would lead to exactly this file.
  await write(`${folder}/secret.html`, 'secret');
  // The page has to be listed, or `getPage` would answer null before it looks at the path.
  await write(`${folder}/pages.json`, '[{"id": "../secret", "title": "x"}]');
  await expect(notebook.getPage('me', '../secret')).rejects.toThrow('Invalid notebook page id');
  await expect(notebook.deletePage('me', '../secret')).rejects.toThrow('Invalid notebook page id');
  // The title is 'x', and the refused text counts as empty, so neither holds the word and the
  // search still succeeds.
  expect(await notebook.searchPages('me', 'secret')).toEqual([]);
  expect(await read(`${folder}/secret.html`)).toBe('secret');
});
