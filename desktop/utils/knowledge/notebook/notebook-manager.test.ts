/*
 * Drives the notebook manager through its public methods over a test notebook whose files the
 * tests also write, cut short and remove directly. Expectations therefore go two ways: what the
 * manager answers, and what lies in the folder afterwards. Opening the notebook again gives a
 * manager that has to learn everything from those files, which is how restarts and second programs
 * are played. Small notebooks are folded into their lists before a change answers. Large or
 * damaged ones are folded in the background, so tests of those poll or move the clock on before
 * they look at the files.
 */
import { appendFileSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { describe, expect, test, vi } from 'vitest';
import { hashText } from '#shared/texts/hash-text.js';
import { runAs } from '#store/privacy/audience.js';
import { countPages } from './notebook-tree.js';
import type { PageUpdates } from './notebook-types.js';
import { createTestNotebook, pageRecord } from './test-notebook.js';

/**
 * Keeps the order of the pages, so comparing its answer with a plain array checks the sorting as
 * well as the content.
 */
const idsOf = (pages: { id: string }[]) => pages.map(({ id }) => id);

test('a small notebook lies in plain files that other programs read', async () => {
  const notebook = createTestNotebook();
  const manager = notebook.open(() => 'varnish');
  // Only `source` and `depth` turn up in the expected record below: a `password` among the extra
  // fields must not reach the list.
  const origin = { source: 'onenote', depth: 2, password: 'never' };
  // The spaces around the names and the blank entry of the path are there on purpose. The record
  // is expected with "Boats" and "Varnish", and with "Old" as the whole path.
  const page = await manager.createPage(
    'anna',
    ' Boats ',
    'Canoe',
    'Varnish ',
    '<p>Two</p>',
    [' ', 'Old'],
    origin,
  );
  // Text and tags come with the answer but not from the list: `record`, which is compared with
  // `pages.json` below, has neither of them.
  const { content, tags, ...record } = page;
  expect(record).toEqual({
    id: 'varnish',
    title: 'Varnish',
    breadcrumb: { identity: 'anna', domain: 'Boats', subdomain: 'Canoe', path: ['Old'] },
    createdAt: '2026-01-01T00:00:00.000Z',
    updatedAt: '2026-01-01T00:00:00.000Z',
    source: 'onenote',
    depth: 2,
  });
  expect([content, tags]).toEqual(['<p>Two</p>', []]);
  // Compared as text, so the order of the fields and the indentation by two spaces count too.
  // Lists of up to `PRETTY_INDEX_MAX_PAGES` pages are written like this.
  expect(notebook.read('pages.json')).toBe(JSON.stringify([record], null, 2));
  expect(JSON.parse(notebook.read('domains.json'))).toEqual([
    { id: expect.any(String), name: 'Boats', profileId: 'anna', subdomains: ['Canoe'] },
  ]);
  expect(notebook.read('content/varnish.html')).toBe('<p>Two</p>');
  // No `pages-changes.jsonl` is left: with so few pages, `change` waits for the fold, which
  // removes that file once its lines are in the lists.
  expect(notebook.list()).toEqual(['content', 'domains.json', 'pages.json']);
});

test('a folder from a Mac is the one that is typed, and stays private', async () => {
  // NFD writes "ü" as a "u" followed by a combining mark. Both names look the same, but `===`
  // tells them apart.
  const fromMac = 'Küche'.normalize('NFD');
  const notebook = createTestNotebook();
  // Two records for what is one folder to the user, and only the second is private. When they
  // become one, the stricter setting has to win.
  notebook.write('domains.json', [
    { id: 'typed', name: 'Küche', subdomains: ['Öfen'] },
    { id: 'mac', name: fromMac, subdomains: ['Öfen'.normalize('NFD')], isPrivate: true },
  ]);
  notebook.write('pages.json', [pageRecord('old', { domain: fromMac })]);
  const manager = notebook.open();
  await manager.createPage('anna', fromMac, null, 'New');
  expect(await manager.listDomains('anna')).toMatchObject([
    { name: 'Küche', subdomains: ['Öfen'], isPrivate: true },
  ]);
  // The page that was stored under the decomposed name and the one just created are both found by
  // the typed name.
  expect(await manager.listPages('anna', 'Küche')).toHaveLength(2);
  // Privacy applies to the page with the typed name as well, although only the record with the
  // other spelling was marked.
  expect(await runAs('outside', () => manager.listPages('anna', 'Küche'))).toEqual([]);
});

test('changes of a large notebook survive a crash, and reach its files when it is quiet', async () => {
  const notebook = createTestNotebook();
  // One more than `PRETTY_INDEX_MAX_PAGES`. The count goes from 2001 to 2002 and back to 2001
  // below, so after each change the fold is put off instead of awaited.
  const records = Array.from({ length: 2001 }, (_, number) => pageRecord(`p${number}`));
  notebook.write('pages.json', records);
  // Without its folders, a notebook is put in order at once.
  notebook.write('domains.json', [{ id: 'boats', name: 'Boats', profileId: 'anna', subdomains: [] }]);
  notebook.write('content/p0.html', 'first');
  const before = notebook.read('pages.json');
  const manager = notebook.open();
  const page = await manager.createPage('anna', 'Boats', null, 'New');
  await manager.updatePage('anna', 'p1', { title: 'Renamed' });
  await manager.deletePage('anna', 'p0');
  // The three changes stand only as lines of `pages-changes.jsonl` so far; the large list has not
  // been touched.
  expect(notebook.read('pages.json')).toBe(before);
  // Texts do not wait for the fold. The one of `p0` is removed before `deletePage` answers, and
  // what remains belongs to the new page.
  expect(notebook.listTexts()).toEqual([`${page.id}.html`]);

  // Cut short by the crash, and the text of the deleted page was still there.
  notebook.write('pages-changes.jsonl', `${notebook.read('pages-changes.jsonl')}{"pages":[{"id":"ha`);
  // The line of the deletion is still among the changes. Reading it again puts `p0` back among the
  // deleted ids, and the next fold removes this text.
  notebook.write('content/p0.html', 'first');
  const restarted = notebook.open();
  // 2001 written, one created, one deleted. The half line at the end adds nothing and does not
  // spoil the lines before it.
  expect(await restarted.listPages('anna')).toHaveLength(2001);
  expect(await restarted.getPage('anna', 'p1')).toMatchObject({ title: 'Renamed' });

  // As long as `FOLD_AFTER_QUIET_MS`. Loading found lines of changes and so started this wait by
  // itself, without a new change.
  await notebook.advance(60_000);
  // The timer starts the fold without anyone waiting for it, so the files have to be polled.
  await expect.poll(() => notebook.list()).toEqual(['content', 'domains.json', 'pages.json']);
  const written = notebook.read('pages.json');
  // `p1` keeps its place although it was renamed, because setting a known key of a `Map` does not
  // move it. The new page comes last.
  expect(idsOf(JSON.parse(written))).toEqual([...idsOf(records).slice(1), page.id]);
  // Above the limit the list is written in parts and without indentation, so it has no line
  // breaks.
  expect(written).not.toContain('\n');
  expect(notebook.listTexts()).toEqual([`${page.id}.html`]);
});

test('nothing that others change is lost while many pages are created', async () => {
  const notebook = createTestNotebook();
  const manager = notebook.open();
  const old = await manager.createPage('anna', 'Old', null, 'Old');
  await manager.createPage('anna', 'Gone', null, 'Gone');
  const entries = Array.from({ length: 200 }, (_, number) => ({ domain: 'Import', title: `Page ${number}` }));
  // All five start before any has finished. The entry with the blank title must be reported by
  // itself and not hold up the other 200.
  const [imported] = await Promise.all([
    manager.createPagesBulk('anna', [...entries, { domain: 'Import', title: ' ' }]),
    manager.deleteDomain('anna', 'Gone'),
    manager.renameDomain('anna', 'Old', 'New'),
    manager.updatePage('anna', old.id, { content: 'Written meanwhile' }),
    manager.createPage('anna', 'Other', null, 'Other'),
  ]);
  expect(imported.errors).toEqual([{ title: '', error: 'domain and title are required' }]);

  // A fresh manager has no records in memory, so what follows is what really reached the files.
  const restarted = notebook.open();
  expect((await restarted.listDomains('anna')).map(({ name }) => name).sort()).toEqual([
    'Import',
    'New',
    'Other',
  ]);
  // The 200 imported pages with "Old" and "Other"; the page in "Gone" went with its folder.
  expect(await restarted.listPages('anna')).toHaveLength(202);
  // The rename and the new text concern the same page. Each must build on the records as they are
  // in its turn, or one would undo the other.
  expect(await restarted.getPage('anna', old.id)).toMatchObject({
    breadcrumb: { domain: 'New' },
    content: 'Written meanwhile',
  });
});

test('what another program writes is there at the next look', async () => {
  const notebook = createTestNotebook();
  const manager = notebook.open();
  const page = await manager.createPage('anna', 'Boats', null, 'Own');
  // Written past the manager. `isKnown` compares the version of the file with the one it was read
  // from, finds another, and the next look loads it again.
  notebook.write('pages.json', [...JSON.parse(notebook.read('pages.json')), pageRecord('theirs')]);
  expect(idsOf(await manager.listPages('anna'))).toEqual([page.id, 'theirs']);
  await manager.updatePage('anna', 'theirs', { title: 'Read' });
  // The update writes the whole list, so a manager working from its old records would have dropped
  // the foreign page here.
  expect(idsOf(JSON.parse(notebook.read('pages.json')))).toEqual([page.id, 'theirs']);
});

test('two programs that change a notebook at once lose nothing of each other', async () => {
  const notebook = createTestNotebook();
  // Each manager has records of its own and hears of the other's pages only through the files, as
  // two programs would.
  const [ours, theirs] = [notebook.open(), notebook.open()];
  const add = (manager: typeof ours, beginning: string) =>
    Array.from({ length: 30 }, (_, number) => manager.createPage('anna', 'Boats', null, beginning + number));
  await Promise.all([...add(ours, 'a'), ...add(theirs, 'b')]);
  // Thirty from each side. Asking both and a third shows that the two agree with each other and
  // with the files.
  for (const manager of [ours, theirs, notebook.open()]) {
    expect(await manager.listPages('anna')).toHaveLength(60);
  }
});

test('a notebook that comes back from a backup under another id is whole', async () => {
  const notebook = createTestNotebook();
  // The profile had another id when the backup was made. Such a page must count as one of "anna",
  // like `raft` beside it.
  const breadcrumb = { identity: 'anna-before', domain: 'Boats' };
  notebook.write('pages.json', [{ ...pageRecord('canoe'), breadcrumb }, pageRecord('raft')]);
  // Makes two records named "Boats" under the profile ids "0" and "1", with "River" in one and
  // "Sea" in the other. One folder with both is expected.
  const subdomains = [['River'], ['Sea']];
  const domains = subdomains.map((names, id) => ({
    id: `${id}`,
    name: 'Boats',
    profileId: `${id}`,
    subdomains: names,
  }));
  notebook.write('domains.json', domains);
  const manager = notebook.open();
  expect(await manager.listDomains('anna')).toMatchObject([{ name: 'Boats', subdomains: ['River', 'Sea'] }]);
  await manager.renameDomain('anna', 'Boats', 'Ships');
  // Both pages move along, also the one whose breadcrumb still named the former profile.
  expect(await manager.listPages('anna', 'Ships')).toHaveLength(2);
  expect(await manager.deleteDomain('anna', 'Ships')).toEqual({ deletedPages: 2, domainName: 'Ships' });
});

test('of damaged lists everything readable is shown, and the damaged files are kept', async () => {
  const notebook = createTestNotebook();
  const pages = JSON.stringify([pageRecord('a', { subdomain: 'River' }), pageRecord('b')]);
  // The cut goes through the end of the second record. `a` is complete before the damage and can
  // be read; `b` has no text in `content` from which it could be found again.
  notebook.write('pages.json', pages.slice(0, -20));
  // Valid JSON, but no list: its items come with a key, which `readWhole` answers with a
  // `TypeError` and so counts as damage.
  notebook.write('domains.json', '{"not": "a list"}');
  const manager = notebook.open();
  // The folder and its "River" come from the breadcrumb of page `a`, since the list of folders
  // gives nothing.
  expect(await manager.listDomains('anna')).toMatchObject([{ name: 'Boats', subdomains: ['River'] }]);
  await manager.updatePage('anna', 'a', { title: 'Kept' });
  expect(JSON.parse(notebook.read('pages.json'))).toMatchObject([{ id: 'a', title: 'Kept' }]);
  // Relies on the names being in alphabetical order, so the file set aside for the domains comes
  // before the one for the pages.
  const [domains, damagedPages] = notebook.list().filter((name) => name.includes('.damaged-'));
  expect(notebook.read(domains!)).toBe('{"not": "a list"}');
  expect(notebook.read(damagedPages!)).toBe(pages.slice(0, -20));
});

test('texts that a damaged list has lost are found again, in a folder that no program outside can read', async () => {
  const notebook = createTestNotebook();
  // `a` survives the cut, while the record of `b` is lost and only its text remains. Only `b` may
  // therefore turn up among the recovered pages.
  notebook.write('pages.json', JSON.stringify([pageRecord('a'), pageRecord('b')]).slice(0, -20));
  notebook.write('content/a.html', '<p>Out at nine</p>');
  notebook.write('content/b.html', '<h1>Berth</h1><p>It is ours.</p>');
  const manager = notebook.open();
  // With the record its title is gone too, so the page is named after the beginning of its text,
  // with the heading and the paragraph joined by a space.
  expect(await manager.listPages('anna', 'Recovered pages')).toMatchObject([
    { id: 'b', title: 'Berth It is ours.' },
  ]);
  // Nobody can tell any more whether the lost page was in a private folder, so the one that takes
  // it in is private.
  expect(await manager.listDomains('anna')).toMatchObject([
    { name: 'Recovered pages', isPrivate: true },
    { name: 'Boats' },
  ]);
  // Reading starts the fold but does not wait for it, so the damaged file is set aside some time
  // after the answer.
  await vi.waitFor(() => expect(notebook.list().join()).toContain('pages.json.damaged-'));
  expect(await notebook.open().listPages('anna')).toHaveLength(2);

  // Now the list is missing rather than damaged. That `domains.json` still has content tells this
  // apart from a new notebook, and both texts count as lost.
  notebook.remove('pages.json');
  expect(await notebook.open().listPages('anna', 'Recovered pages')).toHaveLength(2);
  // Waits for the new list, so that the last look finds it written instead of recovering once
  // more.
  await expect.poll(() => notebook.list().includes('pages.json')).toBe(true);
  expect(await notebook.open().listPages('anna')).toHaveLength(2);
});

test('a list that another program is still writing is not damaged', async () => {
  const notebook = createTestNotebook();
  const pages = JSON.stringify(['a', 'b', 'c'].map((id) => pageRecord(id)));
  // Gives the test its teeth: were the half list taken for damaged, `b` would be found by this
  // text and put among the recovered pages instead of "Boats".
  notebook.write('content/b.html', '<p>Out at nine</p>');
  notebook.write('pages.json', pages.slice(0, 200));
  // Not awaited, so that the reading meets the list while it ends after 200 characters. The rest
  // follows 50 ms later.
  const reading = notebook.open().listPages('anna', 'Boats');
  await delay(50);
  appendFileSync(join(notebook.folder, 'pages.json'), pages.slice(200));
  expect(idsOf(await reading)).toEqual(['a', 'b', 'c']);
  expect(notebook.list().join()).not.toContain('damaged');
});

test('folders stay private when their list is lost, and where nobody knows any more whether they were', async () => {
  const notebook = createTestNotebook();
  const manager = notebook.open();
  for (const domain of ['Diary', 'Boats']) await manager.createPage('anna', domain, null, 'Page');
  await manager.setDomainPrivacy('anna', 'Diary', true);
  // Opens a new manager for each look, as one that is already open might answer from memory.
  const listPrivate = async () =>
    (await notebook.open().listDomains('anna'))
      .flatMap(({ name, isPrivate }) => (isPrivate ? name : []))
      .sort();
  // The copy in `content/domains.json` is still there, and recovery takes from it that "Diary" is
  // private.
  notebook.remove('domains.json');
  expect(await listPrivate()).toEqual(['Diary']);
  // The list has to be back before it is removed again, or the running fold could write it after
  // the removal.
  await expect.poll(notebook.list).toEqual(['content', 'domains.json', 'pages.json']);
  notebook.remove('domains.json');
  notebook.remove('content/domains.json');
  // Without the list and its copy the folders are known from their pages alone. "Boats" was open
  // before, yet it comes back private, as a wrong guess the other way would show a diary.
  expect(await listPrivate()).toEqual(['Boats', 'Diary']);
});

test('a profile is known by its id and by its name, and there is no other', async () => {
  const manager = createTestNotebook().open();
  // The name leads to the same profile as its id "anna". The record is expected to hold the id,
  // also after the breadcrumb below was sent with the name.
  const { id } = await manager.createPage('Anna Berg', 'Boats', null, 'Canoe');
  const breadcrumb = { identity: 'Anna Berg', domain: 'Ships' };
  await manager.updatePage('Anna Berg', id, { breadcrumb });
  expect(await manager.listPages('anna')).toMatchObject([{ breadcrumb: { identity: 'anna' } }]);
  // Reading for an unknown profile finds nothing, while creating a page for one fails, so that no
  // page is written to a place nobody looks at.
  expect(await manager.listPages('ben')).toEqual([]);
  expect(await manager.listPages('../anna')).toEqual([]);
  const refused = 'Failed to get notebooks directory';
  await expect(manager.createPage('nobody', 'Boats', null, 'Canoe')).rejects.toThrow(refused);
});

describe('texts', () => {
  test('moving a page leaves a text alone that cannot be read at the moment', async () => {
    const notebook = createTestNotebook();
    notebook.write('pages.json', [pageRecord('a')]);
    const manager = notebook.open();
    // A read fails with something else than "missing".
    notebook.write('content/b.html', '');
    // A folder in the place of the file makes the read fail with `EISDIR`. If that passed for a
    // missing text, the page would seem to be empty.
    mkdirSync(`${notebook.folder}/content/a.html`);
    await expect(manager.movePage('anna', 'a', 'Ships')).rejects.toThrow('EISDIR');
    // The move failed as a whole: the page is still listed in its old folder.
    expect(await manager.listPages('anna', 'Boats')).toHaveLength(1);
  });

  test('a text that others have changed meanwhile is not replaced', async () => {
    const manager = createTestNotebook().open();
    const { id } = await manager.createPage('anna', 'Boats', null, 'Canoe', 'green');
    const baseHash = await hashText('green');
    const save = (content: string) => manager.updatePage('anna', id, { content, baseHash });
    // Both saves name "green" as the text they started from. The first makes that untrue, so the
    // second is refused instead of overwriting it.
    const saves = await Promise.allSettled([save('green and long'), save('blue')]);
    expect(saves.map(({ status }) => status)).toEqual(['fulfilled', 'rejected']);
    // Its first answer was lost on the way.
    await save('green and long');
    // The repeated save still names "green" as its base, but it is accepted because the stored
    // text is already the one it brings.
    expect(await manager.getPage('anna', id)).toMatchObject({ content: 'green and long' });
  });

  test('what nobody can type back is kept for as long as the page is there', async () => {
    const notebook = createTestNotebook();
    const manager = notebook.open();
    const { id } = await manager.createPage('anna', 'Boats', null, 'Canoe', '<p>One</p>');
    // Reads the present text and sends its hash, like an editor that is up to date. `more` is
    // spread last, so a step can replace the hash or leave it out.
    const write = async (content: string, more: PageUpdates = {}) => {
      const page = await manager.getPage('anna', id);
      await manager.updatePage('anna', id, { content, baseHash: await hashText(page!.content), ...more });
    };
    await write('<p>One, two</p>');
    // A save that knows the present text and only adds to it loses nothing, so no version is kept.
    expect(await manager.listVersions('anna', id)).toEqual([]);
    // Three ways to lose a text follow: a rewrite, a save that does not say what it started from,
    // and one that empties the page. Each keeps the text that stood there before it.
    await write('<p>A model’s</p>', { isRewritten: true });
    await write('<p>Theirs</p>', { baseHash: undefined });
    await write('<p></p>');
    const versions = await manager.listVersions('anna', id);
    const texts = await Promise.all(versions.map((version) => manager.readVersion('anna', id, version.id)));
    // The newest comes first. The first text is missing because the second one still contained it.
    expect(texts).toEqual(['<p>Theirs</p>', '<p>A model’s</p>', '<p>One, two</p>']);
    // An id that leads out of the folder of versions is answered like an unknown one.
    expect(await manager.readVersion('anna', id, '../../pages.json')).toBeNull();
    await manager.deletePage('anna', id);
    expect(notebook.listVersions()).toEqual([]);
  });

  test('a text saved while its page is deleted does not outlive it', async () => {
    const notebook = createTestNotebook();
    const manager = notebook.open();
    const { id } = await manager.createPage('anna', 'Boats', null, 'Canoe', 'private');
    // Either may come first, and the save may fail; what counts is that no text is left behind in
    // either case.
    await Promise.allSettled([
      manager.updatePage('anna', id, { content: 'more' }),
      manager.deletePage('anna', id),
    ]);
    expect(notebook.listTexts()).toEqual([]);
  });

  test('older ids stay in use, new ones must be safe, and none leaves the folder', async () => {
    const notebook = createTestNotebook();
    notebook.write('pages.json', [pageRecord('-old'), pageRecord('../domains')]);
    notebook.write('content/-old.html', 'text');
    // New pages get the id "-new", which has the same form as the old one in the list.
    // `createText` checks it with the stricter `validatePathId`; the other methods use the legacy
    // check.
    const manager = notebook.open(() => '-new');
    expect(await manager.movePage('anna', '-old', 'Ships')).toMatchObject({ content: 'text' });
    const refused = 'Identifier must be a safe Windows filename component';
    await expect(manager.createPage('anna', 'Boats', null, 'Canoe')).rejects.toThrow(
      `Invalid notebook page id "-new": ${refused}`,
    );
    await expect(manager.getPage('anna', '../domains')).rejects.toThrow(refused);
    await expect(manager.deletePage('anna', '../domains')).rejects.toThrow(refused);
    // The folder that holds it goes all the same.
    await manager.deleteDomain('anna', 'Boats');
    // Removing the text of `../domains` fails and is merely logged, so its record still goes.
    // `-old` had been moved to "Ships" before and is not affected.
    expect(idsOf(await manager.listPages('anna'))).toEqual(['-old']);
  });
});

test('pages are listed by place, the last changed first', async () => {
  const notebook = createTestNotebook();
  notebook.write('pages.json', [
    pageRecord('own'),
    pageRecord('river', { subdomain: 'River' }),
    pageRecord('deep', { subdomain: 'River', path: ['A', 'B'] }),
    pageRecord('other', { domain: 'Trains' }),
  ]);
  const manager = notebook.open();
  // Makes `river` the last changed, which brings it to the front of each list it belongs to.
  await manager.updatePage('anna', 'river', { tags: ['wet'] });
  // An omitted place means that it does not matter, while an empty subdomain means the pages
  // directly in the folder, as the calls below show.
  const listIds = async (...place: [string?, (string | null)?, string[]?]) =>
    idsOf(await manager.listPages('anna', ...place));
  expect(await listIds()).toEqual(['river', 'own', 'deep', 'other']);
  expect(await listIds('Boats')).toEqual(['river', 'own', 'deep']);
  expect(await listIds('Boats', '')).toEqual(['own']);
  expect(await listIds('Boats', 'River', [' '])).toEqual(['river']);
  // A path has to match as a whole: `['A']` does not find the page below `['A', 'B']`.
  expect(await listIds('Boats', 'River', ['A'])).toEqual([]);
  expect(await listIds('Boats', undefined, ['A', 'B'])).toEqual(['deep']);
});

test('a renamed folder keeps the order of its pages', async () => {
  const notebook = createTestNotebook();
  const manager = notebook.open();
  for (const title of ['Old', 'Middle', 'New']) {
    await manager.createPage('anna', 'Boats', 'River', title);
    // Gives each page a time of its own. If renaming a folder renewed these times, the order
    // expected at the end would be lost.
    await notebook.advance(1000);
  }
  await manager.renameDomain('anna', 'Boats', 'Ships');
  await manager.renameSubdomain('anna', 'Ships', 'River', 'Sea');
  const pages = await manager.listPages('anna', 'Ships', 'Sea');
  expect(pages.map(({ title }) => title)).toEqual(['New', 'Middle', 'Old']);
});

test('the user may have a folder that is called like the journal, and neither touches the other', async () => {
  const notebook = createTestNotebook();
  const manager = notebook.open();
  // The `source` makes this an entry of the journal, not the name of its folder, which the user
  // may use as well.
  const entry = await manager.createPage('anna', 'Journal', null, 'A calm day', '', [], {
    source: 'journal-skill',
  });
  expect(await manager.searchPages('anna', 'calm')).toHaveLength(1);
  expect(await manager.searchPages('anna', 'calm', { withoutJournal: true })).toEqual([]);
  const listTree = async () =>
    countPages(await manager.listDomains('anna'), await manager.listPages('anna')).domains;
  // The folder holds nothing but the journal's entry, so the tree does not show it as one of the
  // user's.
  expect(await listTree()).toEqual([]);

  await manager.createPagesBulk('anna', [{ domain: 'Journal', subdomain: '2019', title: 'Rome' }], {
    extraMeta: { source: 'onenote' },
  });
  expect(await listTree()).toMatchObject([{ name: 'Journal', pageCount: 1, subdomains: [{ name: '2019' }] }]);
  // Takes only the user's pages along. The journal's entry stays where it is, and so the way back
  // to the old name below is free.
  await manager.renameDomain('anna', 'Journal', 'Travels');
  await manager.createPage('anna', 'Travels', null, 'Oslo');
  expect(await listTree()).toMatchObject([{ name: 'Travels', pageCount: 2 }]);
  await manager.renameDomain('anna', 'Travels', 'Journal');
  expect(await listTree()).toMatchObject([{ name: 'Journal', pageCount: 2, subdomains: [{ name: '2019' }] }]);

  const { id } = await manager.createPage('anna', 'Boats', null, 'Canoe');
  await manager.movePage('anna', id, 'Journal');
  // "Rome", "Oslo" and "Canoe"; the entry of the journal is not counted and is still there
  // afterwards.
  expect(await manager.deleteDomain('anna', 'Journal')).toMatchObject({ deletedPages: 3 });
  expect(await listTree()).toMatchObject([{ name: 'Boats' }]);
  expect(idsOf(await manager.listPages('anna'))).toEqual([entry.id]);
  // An empty one is there, too.
  await manager.getOrCreateDomain('anna', 'Journal');
  expect(await listTree()).toMatchObject([{ name: 'Boats' }, { name: 'Journal', pageCount: 0 }]);
});

test('a search finds titles first, then texts as they are read', async () => {
  const notebook = createTestNotebook();
  notebook.write(
    'pages.json',
    ['text', 'tag', 'split', 'markdown', 'unread', 'Canoe'].map((id) => pageRecord(id)),
  );
  notebook.write('content/text.html', '<p>A <b>green</b><br>CANOE of AT&amp;T</p>');
  // The word stands only in an attribute, which no reader sees, so a search for "canoe" must pass
  // this page over.
  notebook.write('content/tag.html', '<p class="canoe">A raft</p>');
  notebook.write('content/split.html', '<p>ca<i>noe</i></p>');
  notebook.write('content/markdown.html', 'For a < b: **a** [red](https://example.org)\nraft');
  // A tag that never ends, as pasted code has them, must not stop the application.
  notebook.write('content/unread.html', '<'.repeat(1_000_000));
  const manager = notebook.open();
  const search = async (query: string, options = {}) =>
    idsOf(await manager.searchPages('anna', query, options));
  // The title comes first. `split` is found because a tag within a word does not part it, whereas
  // the `<br>` in `text` separates words.
  expect(await search(' canoe ')).toEqual(['Canoe', 'text', 'split']);
  expect(await search('green canoe of AT&T')).toEqual(['text']);
  // The lone "<" opens no tag, the marks of the Markdown and the address of the link are left out,
  // and the line break counts as a space.
  expect(await search('b: a red raft')).toEqual(['markdown']);
  expect(await search('canoe', { titleOnly: true })).toEqual(['Canoe']);
  expect(await search('page', { limit: 2 })).toEqual(['text', 'tag']);
  expect(await search(' ')).toEqual([]);
  expect(await search('nothing')).toEqual([]);
});

test('a search finds whole words before longer ones, and knows it before it has found enough', async () => {
  const manager = createTestNotebook().open();
  const entries = [
    ['Resources', ''],
    ['Sources', ''],
    ['Sour', ''],
    ['a', 'The soil is sour.'],
    ['b', 'resource'],
    ['c', 'source'],
  ].map(([title, content]) => ({ domain: 'Garden', title: title!, content: content! }));
  await manager.createPagesBulk('anna', entries);
  // Adds "b" and "c" a second time, so that the order among equal titles in the results can be
  // seen too.
  await manager.createPagesBulk('anna', entries.slice(4));
  const search = async (options = {}) =>
    (await manager.searchPages('anna', 'sour', options)).map(({ title }) => title);
  // Titles before texts, and within each the whole word, then the words that begin with it, then
  // those that contain it: "Sour", "Sources", "Resources".
  expect(await search()).toEqual(['Sour', 'Sources', 'Resources', 'a', 'c', 'c', 'b', 'b']);
  expect(await search({ limit: 4 })).toEqual(['Sour', 'Sources', 'Resources', 'a']);
});

test('a search asks for words as people type them, however they were pasted', async () => {
  const manager = createTestNotebook().open();
  const pasted = [
    'Research &amp; Development',
    'costs 5\u202f000&nbsp;euros',
    'H<sub>2</sub>O',
    'Cafe\u0301 au lait',
    'Danube steam\u00adship',
    'We don’t sail',
  ];
  const { id } = await manager.createPage('anna', 'Boats', null, 'Pasted', pasted.join('<br>'));
  // Typed with a plain space, a straight apostrophe or without the accent, while the page has a
  // narrow space, a curly apostrophe and a combining mark.
  const typed = ['research & development', '5 000 euros', 'H2O', 'café au', 'cafe', 'steamship', "don't"];
  for (const query of typed) {
    // Also where there was no time to look.
    expect([query, idsOf(await manager.searchPages('anna', query, { timeBudgetMs: 0 }))]).toEqual([
      query,
      [id],
    ]);
    // All three ways of searching have to agree on how a text is read, or a page found by one
    // would be missing from another.
    expect([query, idsOf(await manager.findPages('anna', query))]).toEqual([query, [id]]);
    expect([query, idsOf(await manager.listPagesWith('anna', query))]).toEqual([query, [id]]);
  }
});

test('words that stand in every page lead to those where they stand together', async () => {
  const notebook = createTestNotebook();
  const ids = Array.from({ length: 1200 }, (_, place) => `p${place}`);
  // Both words stand in each of these pages, but apart. Only the two that are overwritten next
  // have them side by side, with a tag between them.
  for (const id of ids) notebook.write(`content/${id}.html`, '<p>the old, and the boat</p>');
  for (const id of ['p7', 'p1100']) notebook.write(`content/${id}.html`, '<p>the old <b>boat</b></p>');
  notebook.write(
    'pages.json',
    ids.map((id) => pageRecord(id)),
  );
  const manager = notebook.open();
  // `p1100` stands near the end of 1200 pages, so the search must not give up after the many that
  // merely contain both words.
  expect(idsOf(await manager.searchPages('anna', 'old boat'))).toEqual(['p7', 'p1100']);
  expect(idsOf(await manager.searchPages('anna', 'old boat', { limit: 1 }))).toEqual(['p7']);
  // Who leafs through them is told how many there are.
  const second = await manager.searchAllPages('anna', 'old boat', { limit: 1, offset: 1 });
  // The total counts what was found in all, not what this one answer holds.
  expect([idsOf(second.pages), second.total]).toEqual([['p1100'], 2]);
});

test('a search knows what has changed since the last one, also after many', async () => {
  const notebook = createTestNotebook();
  const manager = notebook.open();
  const entries = Array.from({ length: 40 }, (_, place) => ({
    domain: 'Boats',
    title: `Boat ${place}`,
    content: 'has oars',
  }));
  const { created } = await manager.createPagesBulk('anna', entries);
  const count = async (query: string) => (await manager.searchPages('anna', query)).length;
  const counts = [await count('oars')];
  for (const { id } of created) {
    notebook.advance(1000);
    await manager.updatePage('anna', id, { content: 'has an engine' });
    // Puts two counts into one number: after three changes, 37 pages with oars and 3 with an
    // engine give 337.
    counts.push((await count('oars')) + 100 * (await count('engine')));
  }
  // The first value, 40, was taken before any change, hence 41 values for 40 pages. A stale text
  // in the search would show in the exact step where it happened.
  expect(counts).toEqual(Array.from({ length: 41 }, (_, changed) => 40 - changed + 100 * changed));
  await manager.deleteDomain('anna', 'Boats');
  expect(await count('engine')).toBe(0);
});

test.each([
  ['getOrCreateDomain', [' '], 'A folder needs a name'],
  ['addSubdomain', ['Nowhere', 'Canoe'], 'Domain not found'],
  ['renameDomain', ['Boats', ' Boats '], 'Old and new domain names must be different'],
  ['renameDomain', ['Boats', 'Trains'], 'Domain with this name already exists'],
  ['renameSubdomain', ['Boats', 'Canoe', 'Raft'], 'Subdomain with this name already exists'],
  ['renameSubdomain', ['Boats', 'Ship', 'Ark'], 'Subdomain not found'],
  ['deleteSubdomain', ['Boats', 'Ship'], 'Subdomain not found'],
  ['deleteSubdomain', ['Boats', ''], 'profileId, domainName, and subdomainName are required'],
] as const)('%s %j is refused', async (operation, names, message) => {
  const manager = createTestNotebook().open();
  for (const name of ['Canoe', 'Raft']) await manager.createPage('anna', 'Boats', name, name);
  await manager.getOrCreateDomain('anna', 'Trains');
  // The methods take different parameters, so the cast gives them one form. `run` is called
  // without `manager` before it, which works only as long as they do not need `this`.
  const run = manager[operation] as (...texts: string[]) => Promise<unknown>;
  await expect(run('anna', ...names)).rejects.toThrow(message);
  // A refusal must come before anything is written: the folders are the ones that were set up
  // above.
  expect(await manager.listDomains('anna')).toMatchObject([
    { name: 'Boats', subdomains: ['Canoe', 'Raft'] },
    { name: 'Trains' },
  ]);
});
