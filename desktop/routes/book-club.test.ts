/*
 * Runs the book club routes on a test server over a real temporary folder. The first test fills
 * the store directly, reads everything back over HTTP and then deletes the book. The second asks
 * only for ids that were never stored, so it does not depend on the first. The folder is removed
 * when all tests are done.
 */
import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { startTestServer } from '../server/test-server.js';
import * as store from '../utils/knowledge/book-club/book-club-store.js';
import { createBookclubRoutes } from './book-club.js';

const folder = await mkdtemp(join(tmpdir(), 'bookclub-'));
afterAll(() => rm(folder, { recursive: true }));
// Profiles may lie in a hidden folder.
const root = join(folder, '.data', 'ann');
await mkdir(root, { recursive: true });

const changes: unknown[] = [];
/**
 * Only the memory path is given. The books are stored under its parent folder and the routes find
 * them there, so that parent is the profile root.
 */
const api = await startTestServer(
  createBookclubRoutes({
    resolvedPaths: { memoryPath: join(root, 'memories') } as never,
    recordChange: (...change) => changes.push(change),
  }),
);

test('a book is read page by page, exported and deleted', async () => {
  await store.upsertBook(root, { id: 'rose', title: 'The Name of the Rose!' });
  for (let seq = 1; seq <= 3; seq += 1) await store.appendPageLine(root, 'rose', { id: `p${seq}`, seq });
  await store.savePageImage(root, 'rose', 2, Buffer.from('a picture').toString('base64'));

  expect((await api.get('/bookclub/books')).body).toMatchObject({ books: [{ id: 'rose' }], tombstones: [] });
  expect((await api.get('/bookclub/books/rose')).body).toMatchObject({ worldModel: null });
  const countPages = async (query: string) => {
    const { body } = await api.get(`/bookclub/books/rose/pages?${query}`);
    return body.pages.length;
  };
  // With three pages stored, a limit of -3 is raised to 1, and 0 counts as not given and falls
  // back to the default, so all 3 come. An offset of 2 leaves one page, and -1 is raised to 0.
  expect(await Promise.all(['limit=-3', 'limit=0', 'offset=2', 'offset=-1'].map(countPages))).toEqual([
    1, 3, 1, 3,
  ]);

  // The newest page and the newest page with a picture may differ: here they are page 3 and page
  // 2.
  expect((await api.get('/bookclub/glances')).body).toEqual({
    rose: { latest: { id: 'p3', seq: 3 }, pictured: { seq: 2, imageMtime: expect.any(Number) } },
  });

  // The route does not read the v parameter, so it changes nothing in the answer.
  const image = await api.request('/bookclub/books/rose/pages/2/image?v=1');
  expect([image.headers.get('content-type'), await image.text()]).toEqual(['image/jpeg', 'a picture']);
  const exported = await api.request('/bookclub/books/rose/export');
  expect(exported.headers.get('content-disposition')).toBe(
    'attachment; filename="the-name-of-the-rose-book-club-export.json"',
  );

  const deleted = { status: 200, body: { deleted: true, bookId: 'rose' } };
  expect(await api.delete('/bookclub/books/rose')).toEqual(deleted);
  expect(changes).toEqual([['bookclub', 'Deleted book "The Name of the Rose!" (tombstoned for sync)']]);
  expect((await api.get('/bookclub/books')).body).toMatchObject({
    books: [],
    tombstones: [{ bookId: 'rose' }],
  });
});

// A malformed id gets the general answer of its route, hence the two wordings for "a.b". Refusals
// thrown on purpose keep their own status and text. Page "x" reads as 0 and is refused like 0,
// before any picture is looked for.
test.each([
  ['/a.b', 400, 'Invalid book id.'],
  ['/a.b/pages', 400, 'Invalid request.'],
  ['/gone', 404, 'Book not found'],
  ['/gone/discussions', 404, 'Book not found'],
  ['/gone/discussions/d1', 404, 'Discussion not found'],
  ['/gone/export', 404, 'Book not found'],
  ['/gone/pages/0/image', 400, 'Bad page number'],
  ['/gone/pages/x/image', 400, 'Bad page number'],
  ['/gone/pages/7/image', 404, 'No image for this page'],
])('%s answers %i "%s"', async (path, status, error) => {
  expect(await api.get(`/bookclub/books${path}`)).toMatchObject({ status, body: { error } });
});
