/*
 * Drives the notebook view in a real browser, with its API requests answered by a test server that
 * runs beside the tests. Server, profile and the `page` variable are shared by the whole file, so
 * the tests must run one after another; before each one the folders in the tree are deleted. A
 * test usually creates its pages straight on the server, calls `openNotebook`, acts through the
 * locator helpers and then reads the server again to see what was really stored.
 */
import type { Page, Route } from 'playwright-core';
import { beforeEach, expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openPage } from '#desktop/testing/browser.js';
import { servePage } from '#desktop/testing/serve-page.js';
import type { NotebookTree } from '#shared/notebook/notebook.js';

const address = await servePage('src/frontend/src/app/testing/view-page.tsx');
const server = await startTestServer();
const { id: profileId } = (await server.get('/active-profile')).body;
/**
 * Serves in two forms: within data addresses in a page's HTML, and decoded to bytes as a pasted
 * file.
 */
const IMAGE =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

/**
 * Set by `openNotebook`. The helpers below are functions, so they look up the page of the current
 * test when called, and they can be used only after it is open.
 */
let page: Page;
/**
 * Exact, because names are otherwise matched by any part of them: "Delete" would also find "Delete
 * Page".
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const row = (name: string) => page.getByRole('treeitem', { name, exact: true });
/** Of the first folder. */
const chooseInMenu = async (name: string) => {
  await button('More').first().click();
  await page.getByRole('menuitem', { name }).click();
};
const text = () => page.getByRole('textbox', { name: 'Page', exact: true });
const title = () => page.getByLabel('Page title');

/**
 * Goes to the server without the browser, so a window that is already open does not hear of it by
 * this call.
 */
const createPage = async (place: object, title: string, content = '') =>
  (await server.post('/notebook/pages', { profileId, ...place, title, content })).body.id as string;
const read = async (id: string) => (await server.get(`/notebook/pages/${id}?profileId=${profileId}`)).body;
const readTree = async (): Promise<NotebookTree> =>
  (await server.get(`/notebook/tree?profileId=${profileId}`)).body;
/**
 * `evaluate` passes on a single argument, hence the array. The prefix is added here, so callers
 * give the bare event name.
 */
const raise = (name: string, detail: object) =>
  page.evaluate(
    ([name, detail]) => void window.dispatchEvent(new CustomEvent(name as string, { detail })),
    [`kestrelbay:${name}`, detail],
  );

/**
 * Pages that should be there from the start must be created before this is called, since it waits
 * for the text of an open page only if the tree counts any.
 */
async function openNotebook(): Promise<void> {
  page = await openPage();
  // The browser's requests are handed to the test server. Playwright asks the route added last
  // first, so a route that a test adds later comes before this one and can pass a request on to it
  // with `fallback`.
  await page.route('**/api/**', async (route) => {
    const request = route.request();
    // Only path and query are kept, because the view is served from another address than the API.
    const { pathname, search } = new URL(request.url());
    const answer = await server.request(pathname + search, {
      method: request.method(),
      headers: { 'content-type': request.headers()['content-type'] ?? '' },
      body: request.postData() ?? undefined,
    });
    // The body is passed on as bytes, not as text, which would spoil images.
    await route.fulfill({
      status: answer.status,
      contentType: answer.headers.get('content-type') ?? '',
      body: Buffer.from(await answer.arrayBuffer()),
    });
  });
  await page.goto(`${address}?view=notebook`);
  // The newest page is open by itself, and so is its folder.
  if ((await readTree()).pageCount > 0) await text().waitFor();
}

/**
 * Clicks only a folder that is not yet unfolded, so it may also be called for one that the open
 * page has unfolded already.
 */
async function unfold(name: string): Promise<void> {
  await row(name).waitFor();
  if ((await row(name).getAttribute('aria-expanded')) !== 'true') await row(name).click();
}

// Deleting a folder takes its pages along, so this also clears the pages that the last test left
// in the tree.
beforeEach(async () => {
  for (const { id } of (await readTree()).domains) {
    await server.delete(`/notebook/domains/${id}?profileId=${profileId}`);
  }
});

/** A new folder takes until the returned function is called. */
async function holdNewFolder(): Promise<() => void> {
  // The promise runs its function at once, so `goOn` is set before it is returned. The compiler
  // cannot see that, hence the exclamation mark.
  let goOn!: () => void;
  const held = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  // The pattern has no wildcard at its end, so it catches the request that creates a folder but
  // not the list of folders, which is asked for with a query.
  await page.route('**/api/notebook/domains', async (route) => {
    await held;
    await route.fallback();
  });
  return goOn;
}

test('a notebook begins with a folder, and its first page is written at once', async () => {
  await openNotebook();
  await button('New folder').last().click();
  // Lumora keeps a folder of this name, which is another one.
  await page.getByPlaceholder('Folder name…').fill('Journal');
  // Must be in place before Enter sends the request, or the folder would be there at once and the
  // test would show nothing about waiting.
  const goOn = await holdNewFolder();
  await page.keyboard.press('Enter');
  // Nobody waits for the folder to be there.
  await button('New Page').click();
  await page.getByPlaceholder('Page title…').fill('Canoe');
  await page.keyboard.press('Enter');
  // Nor for the page.
  await page.keyboard.type('# Soil');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Green');
  await text().getByRole('heading', { name: 'Soil', exact: true }).waitFor();
  await text().getByText('Green', { exact: true }).waitFor();
  // Up to here the server has no folder, and all that was typed exists in the window alone.
  // "Saved" can appear only after both folder and page have been created.
  goOn();
  await page.getByText('Saved', { exact: true }).waitFor();
  // `toMatchObject` compares the length of an array too, so a second folder would fail here.
  expect((await readTree()).domains).toMatchObject([{ name: 'Journal', pageCount: 1 }]);
});

test('the first page of an empty notebook brings its folder along', async () => {
  await openNotebook();
  await button('New Page').click();
  await page.getByPlaceholder('Page title…').fill('Canoe');
  await page.keyboard.press('Enter');
  await text().waitFor();
  await row('Canoe').waitFor();
  // Nobody chose or named a folder, so the page lies in one called Notes.
  expect((await readTree()).domains).toMatchObject([{ name: 'Notes', pageCount: 1 }]);
});

test('a new page that the server refuses is written on, and created once it can be', async () => {
  await openNotebook();
  // Matches the request that creates a page, not those for a single page, whose addresses go on
  // with an id.
  const pages = '**/api/notebook/pages';
  await page.route(pages, (route) => route.fulfill({ status: 500, json: { error: 'The disk is full' } }));
  await button('New Page').click();
  await page.getByPlaceholder('Page title…').fill('Canoe');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Green');
  await page.getByText('Failed to create page: The disk is full').waitFor();
  // Nothing is clicked after this: the window has to try again by itself, with the text typed in
  // the meantime.
  await page.unroute(pages);
  await row('Canoe').waitFor();
  await page.getByText('Saved', { exact: true }).waitFor();
  // The window created the page, so the test does not know its id and asks the server for the
  // newest one.
  expect(await read((await server.get(`/notebook/tree/newest?profileId=${profileId}`)).body)).toMatchObject({
    title: 'Canoe',
    content: '<p>Green</p>',
  });
});

/** The server takes no page from this window until the returned function is called. */
async function refuseSaves(): Promise<() => Promise<void>> {
  // Only saving is refused, while loading a page still passes to the route of `openNotebook`. The
  // answer has no body, so the window has no reason to give beyond "Save failed (HTTP 500)".
  const refuse = (route: Route) =>
    route.request().method() === 'PUT' ? route.fulfill({ status: 500 }) : route.fallback();
  await page.route('**/api/notebook/pages/*', refuse);
  // `unroute` needs the same pattern and the same function, which is why the way back is returned
  // from here.
  return () => page.unroute('**/api/notebook/pages/*', refuse);
}

async function typeAtEnd(words: string): Promise<void> {
  await text().click();
  // The click gives the text the focus but puts the cursor wherever it lands. From the end, " and
  // fast" turns <p>Green</p> into <p>Green and fast</p>.
  await page.keyboard.press('Control+End');
  await page.keyboard.type(words);
}

const SAVED = () => page.getByText('Saved', { exact: true });

test('what is typed goes to its own page, also when another one is opened right away', async () => {
  const canoe = await createPage({ domain: 'Boats' }, 'Canoe', '<p>Green</p>');
  const raft = await createPage({ domain: 'Boats' }, 'Raft', '<p>Wet</p>');
  await openNotebook();
  await unfold('Boats');
  await row('Canoe').click();
  await text().getByText('Green').waitFor();
  await typeAtEnd(' and fast');
  await title().fill('Old canoe');
  // No wait for "Saved" before this, so the change to Canoe may still be on its way when Raft
  // opens.
  await row('Raft').click();
  await text().getByText('Wet').waitFor();
  // Polled, because the save leaves some time after the typing.
  await expect
    .poll(() => read(canoe))
    .toMatchObject({ title: 'Old canoe', content: '<p>Green and fast</p>' });
  expect((await read(raft)).content).toBe('<p>Wet</p>');
  await row('Old canoe').click();
  await text().getByText('Green and fast').waitFor();
});

test('what cannot be saved is said, also on the next page, and there after a crash', async () => {
  const id = await createPage({ domain: 'Boats' }, 'Canoe', '<p>Green</p>');
  await createPage({ domain: 'Boats' }, 'Raft', '<p>Wet</p>');
  await openNotebook();
  await unfold('Boats');
  await row('Canoe').click();
  await text().getByText('Green').waitFor();
  // Refused before the first letter, so that no part of the change can reach the server.
  const allowSaves = await refuseSaves();
  await typeAtEnd(' and fast');
  await page.getByText('Not saved — Save failed (HTTP 500)').waitFor();
  await row('Raft').click();
  await text().getByText('Wet').waitFor();
  // With another page open the message has to name the page it is about.
  await page.getByText('“Canoe” is not saved — Save failed (HTTP 500)').waitFor();
  // The reload throws away what the window held in memory. As saves are still refused, the words
  // can come back only from what the browser has stored.
  await page.reload();
  await allowSaves();
  await expect.poll(async () => (await read(id)).content).toBe('<p>Green and fast</p>');
  // Nothing is left that the next start would send over a newer text.
  await expect
    .poll(async () => JSON.stringify(await page.context().storageState()))
    .not.toContain('Green and fast');
});

test('the assistant and the user write the same page, and both texts stay', async () => {
  const id = await createPage({ domain: 'Boats' }, 'Canoe', '<p>Green</p><p>Slow</p>');
  await openNotebook();
  await unfold('Boats');
  await row('Canoe').click();
  await text().getByText('Slow').waitFor();
  // The server is written first and the event raised after it, as the event carries no text and
  // the window has to fetch the page.
  const rewrite = async (content: string) => {
    await server.put(`/notebook/pages/${id}`, { profileId, content });
    await raise('lumora-updated-page', { pageId: id, summary: '' });
  };
  // Saves are refused so that the user's words are still unsaved when the other text arrives. In
  // terms of `mergeBlocks`, theirs changes block 0 up to 1 and mine block 1 up to 2. They touch
  // but do not overlap, so both stay.
  let allowSaves = await refuseSaves();
  await typeAtEnd(' but safe');
  await rewrite('<p>Blue</p><p>Slow</p>');
  await text().getByText('Blue').waitFor();
  await allowSaves();
  await SAVED().waitFor();
  expect((await read(id)).content).toBe('<p>Blue</p><p>Slow but safe</p>');

  // No end of the editing is raised in this test: the update that follows has to take the notice
  // away.
  await raise('lumora-editing-page', { pageId: id, phase: 'start' });
  await page.getByText('The page will refresh once Lumora finishes writing.').waitFor();
  await rewrite('<p>The boat is red</p>');
  await text().getByText('red').waitFor();
  await page.getByText('Lumora is editing…').waitFor({ state: 'detached' });

  // Both have changed the same words: what the user wrote stays on the screen.
  allowSaves = await refuseSaves();
  // The double click selects the word, and typing replaces it. The page is a single block, so both
  // changes run from 0 to 1 and `mergeBlocks` would give null.
  await text().getByText('red').dblclick();
  await page.keyboard.type('green');
  await rewrite('<p>The boat is blue</p>');
  await allowSaves();
  await page.getByText('In “Canoe”, the same words were changed elsewhere.').waitFor();
  await expect.poll(async () => (await read(id)).content).toBe('<p>The boat is green</p>');
  // The user's text wins, but the one it replaced is not lost: it is the first in the list of
  // versions.
  const { versions } = (await server.get(`/notebook/pages/${id}/versions?profileId=${profileId}`)).body;
  const { body } = await server.get(
    `/notebook/pages/${id}/versions?profileId=${profileId}&id=${versions[0].id}`,
  );
  expect(body.text).toBe('<p>The boat is blue</p>');
});

test('coming back to a window shows what another one has written', async () => {
  const id = await createPage({ domain: 'Boats' }, 'Canoe', '<p>Green</p>');
  await openNotebook();
  await unfold('Boats');
  await row('Canoe').click();
  await text().getByText('Green').waitFor();
  await server.put(`/notebook/pages/${id}`, { profileId, title: 'Kayak', content: '<p>Green and fast</p>' });
  // Nothing else tells the window of the change made on the server, so this event alone must bring
  // both the new text and the new title.
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await text().getByText('Green and fast').waitFor();
  await row('Kayak').waitFor();
});

test('folders are renamed, moved between and deleted around an open page', async () => {
  const id = await createPage(
    { domain: 'Boats', subdomain: 'River', path: ['Old'] },
    'Canoe',
    '<p>Green</p>',
  );
  await createPage({ domain: 'Boats' }, 'Raft');
  await createPage({ domain: 'Ships' }, 'Liner');
  await createPage({ domain: 'Journal' }, 'Rome');
  await openNotebook();
  await unfold('Boats');
  await unfold('River');
  await unfold('Old');
  await row('Canoe').click();
  await text().getByText('Green').waitFor();
  await row('Journal').waitFor();

  await row('Boats').hover();
  // Ships is already taken, so the first try fails. The field must still be there afterwards,
  // since the second name is typed into it without opening the menu again.
  await chooseInMenu('Rename folder');
  await page.getByLabel('New name of Boats').fill('Ships');
  await page.keyboard.press('Enter');
  await page.getByText('Failed to rename domain: Domain with this name already exists').waitFor();
  await page.getByLabel('New name of Boats').fill('Wood');
  await page.keyboard.press('Enter');
  await row('Wood').waitFor();
  // Typing after the rename shows that the open page has followed it: the save must land in Wood
  // and keep River and Old.
  await typeAtEnd(' wood');
  await SAVED().waitFor();
  const { breadcrumb, content } = await read(id);
  expect(content).toBe('<p>Green wood</p>');
  expect(breadcrumb).toMatchObject({ domain: 'Wood', subdomain: 'River', path: ['Old'] });

  await button('Move to another folder').click();
  await page.getByRole('combobox', { name: 'New Folder *' }).click();
  await page.getByRole('option', { name: 'Ships' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Move Page' }).click();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  // `toEqual` allows no further names, so River and Old must be gone after a move to the folder
  // itself.
  expect((await read(id)).breadcrumb).toEqual({ identity: profileId, domain: 'Ships' });

  await row('Canoe').hover();
  // The second way to move a page, from its row in the tree, where a subfolder is picked directly.
  await button('Move page Canoe').click();
  await page.getByRole('dialog').getByRole('button', { name: 'River' }).click();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  expect((await read(id)).breadcrumb).toEqual({ identity: profileId, domain: 'Wood', subdomain: 'River' });

  await row('Wood').hover();
  await chooseInMenu('Delete folder (and everything inside)');
  // The two are Raft in Wood itself and Canoe in its subfolder River.
  await page
    .getByText('This will also permanently delete 2 pages inside it (including any subfolders).')
    .waitFor();
  await button('Delete').click();
  await page.getByText('Pick a page or start a new one').waitFor();
  // Sorted, because the order of the folders does not matter here. The deleted folder must not
  // return, though its page was open.
  expect((await readTree()).domains.map(({ name }) => name).sort()).toEqual(['Journal', 'Ships']);
});

test('a page can be moved into the journal, which the tree leaves out', async () => {
  // Sent with `request` to set the header that marks the writer as an agent. The journal that this
  // creates does not show in the tree.
  await server.request('/notebook/pages', {
    method: 'POST',
    headers: { 'content-type': 'application/json', 'x-kestrelbay-actor': 'llm-agent' },
    body: JSON.stringify({ profileId, domain: 'Journal', title: 'A calm day', content: '' }),
  });
  const id = await createPage({ domain: 'Boats' }, 'Canoe');
  await openNotebook();
  expect(await row('Journal').count()).toBe(0);
  await button('Move to another folder').click();
  await page.getByRole('combobox', { name: 'New Folder *' }).click();
  await page.getByRole('option', { name: 'Journal' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Move Page' }).click();
  // With a page of the user in it, the journal now has its row.
  await row('Journal').waitFor();
  expect((await read(id)).breadcrumb).toEqual({ identity: profileId, domain: 'Journal' });
});

test('looking into another folder moves no page, and the next new one lies there', async () => {
  await createPage({ domain: 'Ships' }, 'Liner');
  const id = await createPage({ domain: 'Boats' }, 'Canoe', '<p>Green</p>');
  await openNotebook();
  await unfold('Boats');
  await row('Canoe').click();
  await text().getByText('Green').waitFor();
  // Changes where the user is, but leaves Canoe open, so the words typed next still belong to a
  // page in Boats.
  await row('Ships').click();
  await row('Liner').waitFor();
  await typeAtEnd(' wood');
  await title().fill('Old canoe');
  await expect.poll(() => read(id)).toMatchObject({ title: 'Old canoe', content: '<p>Green wood</p>' });
  expect((await read(id)).breadcrumb.domain).toBe('Boats');
  await page.getByRole('navigation', { name: 'Location' }).getByText('Boats').waitFor();

  await button('New Page').click();
  await page.getByPlaceholder('Page title…').fill('Ferry');
  await page.keyboard.press('Enter');
  await row('Ferry').waitFor();
  // Ferry went to Ships beside Liner, where the user was looking, not to the folder of the open
  // page.
  expect((await readTree()).domains).toMatchObject([
    { name: 'Ships', pageCount: 2 },
    { name: 'Boats', pageCount: 1 },
  ]);
});

test('a page stays in its folder when somebody else gives that another name', async () => {
  const id = await createPage({ domain: 'Boats' }, 'Canoe', '<p>Green</p>');
  await openNotebook();
  await unfold('Boats');
  await row('Canoe').click();
  await text().getByText('Green').waitFor();
  const [folder] = (await readTree()).domains;
  // Renamed on the server alone, so the window still knows the folder as Boats while it saves.
  await server.put(`/notebook/domains/${folder!.id}/rename`, { profileId, newName: 'Wood' });
  // Typed in two rounds, so that a save also follows one made after the rename.
  for (const letters of [' wood', 'en']) {
    await typeAtEnd(letters);
    await expect.poll(async () => (await read(id)).content).toContain(letters);
    await SAVED().waitFor();
  }
  // A save that named the old folder would have brought Boats back as a second entry.
  expect((await readTree()).domains).toMatchObject([{ name: 'Wood', pageCount: 1 }]);
});

test('a link between imported notes leads to the other page', async () => {
  await createPage({ domain: 'Boats' }, 'My canoe: a tale', '<p>Green</p>');
  // Three pages share one title, so only the folder in the link, or else the folder of the page
  // with the link, can tell them apart.
  for (const domain of ['Alpha', 'Beta', 'Diary'])
    await createPage({ domain }, 'Notes', `<p>These are of ${domain}</p>`);
  // The first link says "My canoe" while the title is "My canoe: a tale", so it has to be found by
  // less than its full title.
  const links = '<a href="Boats/My%20canoe.md">the boat</a> <a href="Beta/Notes.md">others</a>';
  await createPage(
    { domain: 'Diary' },
    'Today',
    `<p>${links} <a href="Notes.md">mine</a> <a href="zotero://select/1">a paper</a></p>`,
  );
  await openNotebook();
  const follow = (link: string) =>
    text()
      .getByText(link)
      .click({ modifiers: ['ControlOrMeta'] });
  await follow('a paper');
  await page.getByText('This link cannot be opened from here').waitFor();
  await follow('the boat');
  await expect.poll(() => title().inputValue()).toBe('My canoe: a tale');
  // "others" names the folder Beta. "mine" names none and so leads to the Notes in Diary, where
  // Today lies.
  for (const [link, domain] of [
    ['others', 'Beta'],
    ['mine', 'Diary'],
  ]) {
    // Following a link has left Today, so each round has to open it again.
    await unfold('Diary');
    await row('Today').click();
    await follow(link!);
    await text().getByText(`These are of ${domain}`).waitFor();
  }
});

test('a page is found by what it says', async () => {
  await createPage({ domain: 'Boats' }, 'Canoe', '<p>The paddle is in the shed</p>');
  await createPage({ domain: 'Boats', subdomain: 'Sails' }, 'Jib');
  await openNotebook();
  const search = page.getByLabel('Search pages');
  await search.fill('paddle');
  // A locator is looked up when used, so it can be made before there are any results.
  const found = page.getByRole('grid', { name: 'Pages found' }).getByRole('row');
  // The line tells why it was found.
  await found.locator('mark', { hasText: 'paddle' }).waitFor();
  await found.filter({ hasText: 'Boats' }).click();
  await text().getByText('The paddle is in the shed').waitFor();
  // Polled to 1: the results stay after one is opened, and Jib is not among them.
  await expect.poll(() => found.count()).toBe(1);
  await search.press('Escape');
  await row('Canoe').waitFor();
});

test('images of the text become files, and can be removed and swapped', async () => {
  // The same picture stands in the page twice, to see that each gets a file of its own.
  const image = `<img src="data:image/png;base64,${IMAGE}">`;
  const id = await createPage({ domain: 'Boats' }, 'Canoe', `<p>${image}${image}</p><p>Green</p>`);
  await openNotebook();
  await unfold('Boats');
  await row('Canoe').click();
  // Selects by attributes: images that have an `alt` and no `class`.
  const images = text().locator('img[alt]:not([class])');
  await images.nth(1).waitFor();
  await SAVED().waitFor();
  const { content } = await read(id);
  // `String` turns each match, an array with one entry, into that entry, which leaves the list of
  // file addresses as plain text.
  const addresses = [...content.matchAll(/filePath=images%2Fnotebook_migrated_\w+\.png/g)].map(String);
  expect(new Set(addresses).size).toBe(2);

  // In the order of the text: the first image is removed, and the second is then swapped for the
  // file of the first. That file must therefore still be on offer after its image has gone.
  const [removed, swapped] = addresses;
  await images.first().hover();
  await button('Remove image').click();
  await expect.poll(() => images.count()).toBe(1);
  await images.hover();
  await button('Swap image — replace with one from the Media Library').click();
  // The button bears the file name, which is the part after the encoded slash: "images%2Fa.png"
  // gives "a.png".
  await page
    .getByRole('dialog')
    .getByRole('button', { name: removed!.split('%2F')[1] })
    .click();
  await expect.poll(async () => (await read(id)).content).toContain(removed);
  expect((await read(id)).content).not.toContain(swapped);
});

test('a picture can be copied right after it was pasted', async () => {
  await createPage({ domain: 'Boats' }, 'Canoe', '<p>Green</p>');
  await openNotebook();
  const copied: unknown[] = [];
  // Must come before the `evaluate` below, which takes the function from the window. Calls made in
  // the browser then arrive in `copied` here.
  await page.exposeFunction('copied', (image: unknown) => copied.push(image));
  await page.evaluate(() =>
    Object.assign(window, {
      kestrelbay: { copyImageToClipboard: Reflect.get(window, 'copied'), saveImageAs: () => null },
    }),
  );
  await unfold('Boats');
  await row('Canoe').click();
  // A `File` cannot be handed into the browser, so the text of the image is passed and decoded
  // there. `atob` gives one character per byte.
  await text().evaluate((field, image) => {
    const bytes = Uint8Array.from(atob(image), (letter) => letter.charCodeAt(0));
    const clipboardData = new DataTransfer();
    clipboardData.items.add(new File([bytes], 'bay.png', { type: 'image/png' }));
    field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  }, IMAGE);
  await text().locator('img:not([class])').hover();
  await button('Copy image to clipboard').click();
  // The copy is asked for by a path on the disk, so the pasted picture must have become a file by
  // then.
  await expect.poll(() => copied).toEqual([{ absPath: expect.stringMatching(/images.*\.png$/) }]);
});

/**
 * Raises the event on the text with a clipboard of its own, leaving that of the system alone. For
 * a copy the result is what the editor has put in; for a paste, `html` is what it finds there.
 */
const copyOrPaste = (kind: 'copy' | 'paste', html = '') =>
  text().evaluate(
    (field, { kind, html }) => {
      const clipboardData = new DataTransfer();
      clipboardData.setData('text/html', html);
      field.dispatchEvent(new ClipboardEvent(kind, { clipboardData, bubbles: true, cancelable: true }));
      return clipboardData.getData('text/html');
    },
    { kind, html },
  );

test('a copied passage has its pictures with it, and stores none a second time in the notebook', async () => {
  await createPage(
    { domain: 'Boats' },
    'Canoe',
    `<p>Green</p><p><img src="data:image/png;base64,${IMAGE}"></p>`,
  );
  await openNotebook();
  // Waits until the picture has been stored as a file, so that the copy has to turn it back into
  // data.
  await SAVED().waitFor();
  await text().press('ControlOrMeta+a');
  const copied = await copyOrPaste('copy');
  expect(copied).toContain('src="data:image/png;base64,');
  // Without this everything would still be selected, and the paste would replace the first picture
  // instead of adding a second.
  await text().press('ControlOrMeta+End');
  // The editor hears of the new place a moment later, and would replace what was selected.
  await page.waitForTimeout(500);
  await copyOrPaste('paste', copied);
  const images = text().locator('img[alt]:not([class])');
  await expect.poll(() => images.count()).toBe(2);
  const sources = await images.evaluateAll((images) => images.map((image) => image.getAttribute('src')));
  expect(sources[0]).toMatch(/^\/api\/fs\/raw/);
  // The same address twice means that the pasted data was recognised as the file already there.
  expect(sources[1]).toBe(sources[0]);
});

test('a picture outlasts the page from which it was copied', async () => {
  const picture = `<img src="data:image/png;base64,${IMAGE}">`;
  await createPage({ domain: 'Boats' }, 'Canoe', `<p>Green</p><p>${picture}</p>`);
  await openNotebook();
  await SAVED().waitFor();
  await text().press('ControlOrMeta+a');
  const copied = await copyOrPaste('copy');
  // The first button asks, the second one in the dialog confirms.
  await button('Delete Page').click();
  await button('Delete').click();
  await page.getByText('Pick a page or start a new one').waitFor();
  await button('New Page').click();
  await page.getByPlaceholder('Page title…').fill('Raft');
  await page.keyboard.press('Enter');
  await row('Raft').waitFor();
  await text().click();
  await copyOrPaste('paste', copied);
  await SAVED().waitFor();
  const address = await text().locator('img[alt]:not([class])').getAttribute('src');
  // It is not enough that the text has an image: its address must still lead to a file now that
  // the first page is deleted.
  expect((await server.request(address!)).status).toBe(200);
});

test('after the only page was deleted, the next one still has a place', async () => {
  await createPage({ domain: 'Boats' }, 'Canoe', '<p>Green</p>');
  await openNotebook();
  await button('Delete Page').click();
  await button('Delete').click();
  await page.getByText('Pick a page or start a new one').waitFor();
  await button('New Page').click();
  await page.getByPlaceholder('Page title…').fill('Raft');
  await page.keyboard.press('Enter');
  await row('Raft').waitFor();
  // Boats is still there without pages, and the user is still in it. Otherwise the page would have
  // brought Notes along, as in an empty notebook.
  expect((await readTree()).domains).toMatchObject([{ name: 'Boats', pageCount: 1 }]);
});

test('a folder that could not be read does not look empty', async () => {
  await createPage({ domain: 'Alpha' }, 'Anchor');
  // Created last, so this page and its folder are open at the start. Alpha stays folded, and its
  // pages are first asked for after the refusal is in place.
  await createPage({ domain: 'Boats' }, 'Canoe');
  await openNotebook();
  const refuse = (route: Route) => route.fulfill({ status: 403, json: { error: 'It is locked' } });
  // The star at the end covers the query, without which the pattern would not match.
  await page.route('**/api/notebook/tree/pages*', refuse);
  await unfold('Alpha');
  await page.getByText('“Alpha” could not be read: It is locked').waitFor();
  await page.unroute('**/api/notebook/tree/pages*', refuse);
  await button('Try again').click();
  await row('Anchor').waitFor();
});
