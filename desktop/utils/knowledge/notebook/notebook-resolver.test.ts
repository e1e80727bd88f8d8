/*
 * Checks how a stored page becomes a search result: markup, missing fields and length.
 */
import { expect, test } from 'vitest';
import { createNotebookResolver } from './notebook-resolver.js';
import type { NotebookPage } from './notebook-types.js';

test('a notebook page joins the search results as plain text', async () => {
  const createdAt = '2026-01-01T00:00:00.000Z';
  // As an old list of pages may describe one.
  const page = { createdAt, content: `<p>Honey</p>\n<b>is</b> sweet${'.'.repeat(2000)}` } as NotebookPage;
  // Only `anna` gets the page, so passing on another profile id would make the result null.
  const resolvePage = createNotebookResolver({
    activeProfileId: 'anna',
    notebookManager: { getPage: async (profileId) => (profileId === 'anna' ? page : null) },
  });
  const hit = await resolvePage('n1');
  expect(hit).toMatchObject({ id: 'nb_n1', timestamp: createdAt, tags: ['notebook', 'domain:unknown'] });
  // "Honey is sweet" has 14 characters, so 986 dots fill the limit of 1000. The prefix is not
  // counted.
  expect(hit?.content).toMatch(/^\[Notebook: Untitled\] Honey is sweet\.{986}$/);
});
