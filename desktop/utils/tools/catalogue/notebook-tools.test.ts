import { expect, test } from 'vitest';
import { createTestNotebook } from '../../knowledge/notebook/test-notebook.js';
import type { ToolCall } from './built-in-tool.js';
import { notebookTools } from './notebook-tools.js';

test('pages of the notebook are listed, found and read', async () => {
  const notebookManager = createTestNotebook().open();
  const create = (domain: string, title: string, content: string) =>
    notebookManager.createPage('anna', domain, null, title, content);
  const trip = await create(
    'Boats',
    'Trip',
    `<h2>Plan</h2><ul><li>Sail</li></ul><p>${'😀'.repeat(30_000)}</p>`,
  );
  await create('Cars', 'Old', '# Plan\n\nDrive');

  // biome-ignore lint/suspicious/noExplicitAny: each line knows its tool and says what it expects
  const call = async (name: string, args = {}): Promise<any> =>
    notebookTools
      .find((tool) => tool.name === name)!
      .run(args, { notebookManager, activeProfileId: 'anna' } as unknown as ToolCall);

  const all = await call('list-notebook-pages');
  expect(all.total).toBe(2);
  expect(all.domains).toContainEqual({ name: 'Boats', subdomains: [] });
  expect((await call('list-notebook-pages', { domain: 'Cars' })).pages).toMatchObject([{ title: 'Old' }]);

  const { pages } = await call('search-notebook-pages', { query: 'SAIL' });
  expect(pages).toMatchObject([{ id: trip.id, snippet: expect.stringMatching(/^Plan Sail/) }]);
  expect((await call('search-notebook-pages', { query: 'sailing trips' })).pages).toHaveLength(1);

  const beginning = await call('read-notebook-page', { pageId: trip.id });
  expect(beginning).toMatchObject({ title: 'Trip', domain: 'Boats', clipped: true });
  expect(beginning.text).toMatch(/^## Plan\n\n- Sail\n\n/);
  // From the middle of a letter on.
  const rest = await call('read-notebook-page', { pageId: trip.id, start: 60_000 - 1 });
  expect(rest.text.isWellFormed()).toBe(true);
  await expect(call('read-notebook-page', { pageId: 'gone' })).rejects.toThrow('Page not found: gone');
});
