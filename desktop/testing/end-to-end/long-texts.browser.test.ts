import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { startTestServer } from '../../server/test-server.js';
import { openInterface } from '../browser.js';

const server = await startTestServer();
const first = await openInterface({ shell: server.host.shell, url: server.url });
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

const pressRow = (page: Page, title: string) => page.getByRole('button', { name: new RegExp(title) }).click();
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
      await folder.waitFor();
      if ((await folder.getAttribute('aria-expanded')) !== 'true') await folder.click();
      await page.getByRole('treeitem', { name: title, exact: true }).click();
    },
  },
};

async function openText(page: Page, { screen, editor, openRow }: Kind, title: string): Promise<Locator> {
  await page.bringToFront();
  await page.goto(first.url());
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
    await first.route('**/api/**', (route) => route.abort());
    await typeAfter(text, 'North', ' wind');
    await first.getByText('Not saved').waitFor();
    await first.unrouteAll();
    await expect.poll(() => kind.read(id)).toEqual(['North wind']);

    await first.route('**/api/**', (route) => route.abort());
    await typeAfter(text, 'North wind', ' blows');
    await first.getByText('Not saved').waitFor();
    await first.unrouteAll();
    await first.goto(first.url());
    await expect.poll(() => kind.read(id)).toEqual(['North wind blows']);
  },
);

test.each(Object.entries(KINDS))(
  'what a crash has kept of a %s is there as a new one, if somebody has deleted it meanwhile',
  async (name, kind) => {
    const id = await kind.create(`Sand of a ${name}`, ['Dune']);
    const text = await openText(first, kind, `Sand of a ${name}`);
    await first.route('**/api/**', (route) => route.abort());
    await typeAfter(text, 'Dune', ' grass');
    await first.getByText('Not saved').waitFor();
    await first.unrouteAll();
    await first.goto('about:blank');
    expect((await server.delete(kind.path(id))).status).toBe(200);

    const saved = await openText(first, kind, `Sand of a ${name}`);
    await saved.getByText('Dune grass').waitFor();
  },
);
