import type { Locator, Page } from 'playwright-core';
import sharp from 'sharp';
import { expect, test } from 'vitest';
import { startTestServer } from '../../server/test-server.js';
import { openInterface } from '../browser.js';

const server = await startTestServer();
const first = await openInterface({ shell: server.host.shell, url: server.url });
const address = first.url();
const profileId = 'tester';

type Kind = {
  /** How the navigation calls the screen. */
  screen: string;
  /** What the editor of the text is called there. */
  editor: string;
  /** Answers the new text's id. */
  create(title: string, paragraphs: string[]): Promise<string>;
  /** Its paragraphs, without any signs. */
  read(id: string): Promise<string[]>;
  /** Its address for whoever deletes it. */
  path(id: string): string;
  openRow(page: Page, title: string): Promise<void>;
};

const pressRow = (page: Page, title: string) =>
  page.getByRole('button', { name: title, exact: true }).click();
const splitMarkdown = (text: string) => text.split('\n\n').filter(Boolean);

const KINDS: Record<string, Kind> = {
  bio: {
    screen: 'Bio',
    editor: 'Draft',
    async create(title, paragraphs) {
      const { body } = await server.post('/bio', { title });
      await server.patch(`/bio/${body.id}`, { draft: paragraphs.join('\n\n') });
      return body.id;
    },
    read: async (id) => splitMarkdown((await server.get(`/bio/${id}`)).body.draft),
    path: (id) => `/bio/${id}`,
    openRow: pressRow,
  },
  piece: {
    screen: 'Writing',
    editor: 'Draft',
    async create(title, paragraphs) {
      const { body } = await server.post('/content/pieces', { title, draft: paragraphs.join('\n\n') });
      return body.piece.id;
    },
    read: async (id) => splitMarkdown((await server.get(`/content/pieces/${id}`)).body.piece.draft),
    path: (id) => `/content/pieces/${id}`,
    openRow: pressRow,
  },
  page: {
    screen: 'Notebook',
    editor: 'Page',
    async create(title, paragraphs) {
      const content = paragraphs.map((text) => `<p>${text}</p>`).join('');
      const { body } = await server.post('/notebook/pages', { profileId, domain: 'Boats', title, content });
      return body.id;
    },
    async read(id) {
      const { body } = await server.get(`/notebook/pages/${id}?profileId=${profileId}`);
      return body.content.split(/<\/?p>/).filter(Boolean);
    },
    path: (id) => `/notebook/pages/${id}?profileId=${profileId}`,
    async openRow(page, title) {
      const folder = page.getByRole('treeitem', { name: 'Boats', exact: true });
      const row = page.getByRole('treeitem', { name: title, exact: true });
      await folder.waitFor();
      // The page that was open last opens again, and its folder with it.
      await expect
        .poll(async () => {
          if ((await folder.getAttribute('aria-expanded')) !== 'true') await folder.click();
          return row.isVisible();
        })
        .toBe(true);
      await row.click();
      await row.and(page.locator('[aria-selected=true]')).waitFor();
    },
  },
};

async function openText(page: Page, kind: Kind, title: string): Promise<Locator> {
  await page.bringToFront();
  await page.goto(address);
  return showText(page, kind, title);
}

async function showText(page: Page, { screen, editor, openRow }: Kind, title: string): Promise<Locator> {
  await page.getByRole('button', { name: 'Content', exact: true }).click();
  await page.getByRole('menuitem', { name: screen, exact: true }).click();
  await openRow(page, title);
  const text = page.getByRole('textbox', { name: editor, exact: true });
  await text.locator('p').first().waitFor();
  return text;
}

async function typeAfter(text: Locator, words: string, more: string): Promise<void> {
  const page = text.page();
  await page.bringToFront();
  await text.getByText(words).click();
  await page.keyboard.press('End');
  await page.keyboard.type(more);
}

/** Nothing reaches the server until `unrouteAll`. */
async function typeOffline(text: Locator, words: string, more: string): Promise<void> {
  const page = text.page();
  await page.route('**/api/**', (route) => route.abort());
  await typeAfter(text, words, more);
  await page.getByText('Not saved').waitFor();
}

/** Types into the only window, which ends before anything of it is saved. */
async function typeAndCrash(kind: Kind, title: string, words: string, more: string): Promise<void> {
  await first.goto('about:blank');
  const page = await first.context().newPage();
  await typeOffline(await openText(page, kind, title), words, more);
  await page.goto('chrome://crash').catch(() => {});
  await page.close();
}

test.each(Object.entries(KINDS))(
  'a %s that two windows write is one text, and each undoes its own',
  async (name, kind) => {
    const id = await kind.create(`Tides of a ${name}`, ['Ebb', 'Flood']);
    const second = await first.context().newPage();
    const here = await openText(first, kind, `Tides of a ${name}`);
    const there = await openText(second, kind, `Tides of a ${name}`);
    await typeAfter(here, 'Ebb', ' comes');
    await there.getByText('Ebb comes').waitFor();

    // At the same moment: what the second window has typed is not saved yet when the first one's arrives.
    await typeAfter(there, 'Flood', ' goes');
    await typeAfter(here, 'Ebb comes', ' first');
    await expect.poll(() => kind.read(id)).toEqual(['Ebb comes first', 'Flood goes']);
    for (const text of [here, there]) await text.getByText('Flood goes').waitFor();

    await second.bringToFront();
    await there.press('Control+z');
    await expect.poll(() => kind.read(id)).toEqual(['Ebb comes first', 'Flood']);
    await second.close();
  },
);

test.each(Object.entries(KINDS))(
  'a %s that cannot be saved for a while is saved without another word, also after a crash',
  async (name, kind) => {
    const id = await kind.create(`Wind of a ${name}`, ['North']);
    const text = await openText(first, kind, `Wind of a ${name}`);
    await typeOffline(text, 'North', ' wind');
    await first.getByRole('button', { name: 'Home', exact: true }).click();
    await first.getByText(`“Wind of a ${name}” is kept on this computer`).waitFor();
    await first.unrouteAll();
    await expect.poll(() => kind.read(id)).toEqual(['North wind']);

    await typeAndCrash(kind, `Wind of a ${name}`, 'North wind', ' blows');
    expect(await kind.read(id)).toEqual(['North wind']);
    await first.goto(address);
    await expect.poll(() => kind.read(id)).toEqual(['North wind blows']);
  },
);

test('what a window leaves behind while another one is open is saved from there, and not given up', async () => {
  const kind = KINDS.page!;
  const id = await kind.create('Fog', ['Thick']);
  const leaving = await first.context().newPage();
  await typeOffline(await openText(leaving, kind, 'Fog'), 'Thick', ' fog');
  await first.goto(address);
  await first.getByRole('button', { name: 'Content', exact: true }).waitFor();
  const load = `**/notebook/pages/${id}?*`;
  await first.route(load, (route) => route.abort(), { times: 1 });
  const failure = first.waitForEvent('requestfailed', (request) => request.url().includes(id));
  await leaving.goto('chrome://crash').catch(() => {});
  await leaving.close();
  await failure;
  await expect.poll(() => kind.read(id)).toEqual(['Thick fog']);
});

test.each(Object.entries(KINDS))(
  'what a crash has kept of a %s is there as a new one, if somebody has deleted it meanwhile',
  async (name, kind) => {
    const id = await kind.create(`Sand of a ${name}`, ['Dune']);
    await typeAndCrash(kind, `Sand of a ${name}`, 'Dune', ' grass');
    expect((await server.delete(kind.path(id))).status).toBe(200);

    await first.goto(address);
    await first.getByRole('button', { name: 'Keep it as a new text' }).click();
    const saved = await showText(first, kind, `Sand of a ${name}`);
    await saved.getByText('Dune grass').waitFor();
  },
);

test('a page that somebody has replaced can be brought back, and that be undone', async () => {
  const id = await KINDS.page!.create('Log', ['Calm', 'Clear']);
  const text = await openText(first, KINDS.page!, 'Log');
  // As programs do that know of no base.
  await server.put(`/notebook/pages/${id}`, { profileId, content: '<p>Storm</p>' });
  await text.getByText('Storm').waitFor();
  await first.getByRole('button', { name: 'Earlier versions' }).click();
  await first.getByRole('dialog').getByText('Clear').waitFor();
  await first.getByRole('button', { name: 'Bring back' }).click();
  await expect.poll(() => KINDS.page!.read(id)).toEqual(['Calm', 'Clear']);
  await text.press('Control+z');
  await expect.poll(() => KINDS.page!.read(id)).toEqual(['Storm']);
});

/** A project whose canvas shows one file, and the way to open it. */
async function createProject(projectName: string, type: string, filePath: string, more: object = {}) {
  const { body: project } = await server.post('/projects/create', { projectName });
  const file = { projectId: project.id, filePath };
  const data = { ...file, fileName: filePath, status: 'attached', ...more };
  const graph = { nodes: [{ id: 'file', type, position: { x: 100, y: 100 }, data }], edges: [] };
  await server.post('/persist-graph', { graphId: project.primaryGraphId, graph });
  const open = async (page: Page) => {
    await page.goto(address);
    await page.getByRole('button', { name: projectName }).click();
  };
  return { file, open };
}

test('an image on the canvas is the one that its file holds now', async () => {
  const { file, open } = await createProject('Charts', 'imageContext', 'chart.png');
  const draw = async (width: number) => {
    const image = sharp({ create: { width, height: 20, channels: 3, background: 'teal' } });
    const base64 = (await image.png().toBuffer()).toString('base64');
    await server.post('/fs/write-binary', { ...file, base64 });
  };
  await draw(30);
  await open(first);
  await first.getByText('30 x 20').waitFor();
  await draw(40);
  await first.getByText('40 x 20').waitFor();
  await server.post('/fs/delete', file);
  await first.getByText('Failed to load image: File not found').waitFor();
  await draw(50);
  await first.getByText('50 x 20').waitFor();
});

test('a file on the canvas is one text, whoever writes it, and its node follows', async () => {
  const shown = { isPreviewMode: true, contentPreview: 'Old' };
  const { file, open } = await createProject('Harbour', 'file', 'tides.txt', shown);
  const write = (content: string) => server.post('/fs/write', { ...file, content });
  const read = async () => (await server.post('/fs/read', file)).body.content;
  await write('Ebb\r\n\r\nFlood\r\n');
  const second = await first.context().newPage();
  for (const page of [first, second]) await open(page);

  await second.getByText('Flood').waitFor();
  await first.getByRole('button', { name: 'Edit Code' }).click();
  const text = first.getByRole('textbox', { name: 'tides.txt' });
  await text.fill('Ebb comes\n\nFlood\n');
  // As a model does.
  await write('Ebb\r\n\r\nFlood goes\r\n');
  await expect.poll(() => text.inputValue()).toBe('Ebb comes\n\nFlood goes\n');
  await first.getByRole('button', { name: 'Save', exact: true }).click();
  await expect.poll(read).toBe('Ebb comes\r\n\r\nFlood goes\r\n');
  await second.getByText('Ebb comes').waitFor();

  await text.fill('Ebb');
  await first.goto('about:blank');
  await open(first);
  await first.getByText('Unsaved changes').waitFor();
  await expect.poll(() => text.inputValue()).toBe('Ebb');
  await expect.poll(() => read()).toMatch(/Flood/);
  await first.getByRole('button', { name: 'Save', exact: true }).click();
  await expect.poll(read).toBe('Ebb');
  await first.getByRole('button', { name: 'Earlier versions' }).click();
  await first.getByRole('dialog').getByText('Ebb comes').waitFor();
  await first.getByRole('button', { name: 'Bring back' }).click();
  await expect.poll(read).toMatch(/Ebb comes\r\n\r\nFlood/);

  await server.post('/fs/delete', file);
  await second.getByText('This file is no longer there.').waitFor();
  await second.close();
});
