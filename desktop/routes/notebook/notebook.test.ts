/*
 * Runs the notebook routes behind a test server and checks their answers over HTTP.
 * `startNotebook` gives each test a notebook, a server and a list of changes of its own, so the
 * tests need no order among themselves. Several tests write through one route and read back
 * through another, which shows that a change reached the store and not just the answer. One test
 * puts records straight into `pages.json`, to have exact subfolders and paths to ask for.
 */
import { expect, test } from 'vitest';
import { hashText } from '#shared/texts/hash-text.js';
import { startTestServer } from '../../server/test-server.js';
import { createTestNotebook, pageRecord } from '../../utils/knowledge/notebook/test-notebook.js';
import { createNotebookRoutes } from './index.js';

async function startNotebook() {
  const notebook = createTestNotebook();
  const changes: unknown[] = [];
  const context = {
    notebookManager: notebook.open(),
    // Joins category and detail into one line, so that tests can compare plain strings. The page
    // id that routes pass as a third argument is dropped here.
    recordChange: (category: string, detail: unknown) => void changes.push(`${category}: ${detail}`),
  };
  return { notebook, changes, api: await startTestServer(createNotebookRoutes(context)) };
}

const profileId = 'anna';

test('a page is written, found, moved and deleted, and agents hear of it', async () => {
  const { api, changes } = await startNotebook();
  const place = { profileId, domain: 'Boats', subdomain: 'River' };
  const created = await api.post('/notebook/pages', { ...place, title: 'Canoe', content: '<p>Green</p>' });
  const { id } = created.body;
  expect(created).toMatchObject({ status: 200, body: { title: 'Canoe', tags: [] } });
  await api.put(`/notebook/pages/${id}`, { profileId, content: '<p>Blue</p>' });
  // `limit=abc` is no number and must not empty the result. `titleOnly=yes` does not switch the
  // option on: "blue" stands in the content alone, so a search of titles would miss this page.
  const found = await api.get('/notebook/pages/search?profileId=anna&q=blue&limit=abc&titleOnly=yes');
  expect(found.body).toMatchObject([{ id, title: 'Canoe', content: '<p>Blue</p>' }]);

  const moved = await api.post(`/notebook/pages/${id}/move`, { profileId, newDomain: 'Ships' });
  // The page was in the subfolder River. A move that names no `newSubdomain` takes it out of there
  // and does not carry the old subfolder along.
  expect(moved.body.breadcrumb).toEqual({ identity: 'anna', domain: 'Ships' });
  expect((await api.get(`/notebook/pages/${id}?profileId=anna`)).body).toMatchObject(moved.body);
  // A page in a folder that the tree does not know would be out of reach.
  const { body: tree } = await api.get('/notebook/tree?profileId=anna');
  // Nobody made the folder Ships by hand: the move itself has to add it to the tree, here behind
  // the folder that was there before.
  expect(tree.domains[1]).toMatchObject({ name: 'Ships', pageCount: 1 });
  // Also the second time, for whoever missed the first answer.
  for (const _ of ['first', 'second']) {
    expect(await api.delete(`/notebook/pages/${id}?profileId=anna`)).toEqual({
      status: 200,
      body: { success: true },
    });
  }
  // The move leaves no line here, as its route does not call `recordChange`. The second delete
  // does leave one, although the page was gone by then.
  expect(changes).toEqual([
    'notebook: Created: Boats/Canoe',
    `notebook: Updated page ${id}`,
    ...Array(2).fill(`notebook: Deleted page ${id}`),
  ]);
});

test('no page lands in a folder that nobody can open', async () => {
  const { api } = await startNotebook();
  const { body: page } = await api.post('/notebook/pages', { profileId, domain: 'Boats', title: 'Canoe' });
  const path = `/notebook/pages/${page.id}`;
  const identity = profileId;
  // A blank is a text and not empty, so a check for missing fields alone would let it through.
  // Both ways of changing the place, update and move, have to refuse it.
  expect(await api.put(path, { profileId, breadcrumb: { identity, domain: ' ' } })).toMatchObject({
    status: 400,
  });
  expect(await api.post(`${path}/move`, { profileId, newDomain: ' ' })).toMatchObject({ status: 400 });
  // Proves that neither refusal changed the page. `toEqual` treats an undefined field as absent,
  // so this also says that a page read back without tags has no `tags`, while the answer to its
  // creation had an empty list.
  expect((await api.get(`${path}?profileId=anna`)).body).toEqual({ ...page, tags: undefined });
  // Blanks around the names must be gone before the page is stored, or the folder and the page
  // would go by different names. The query below asks for the trimmed ones.
  await api.post(`${path}/move`, { profileId, newDomain: ' Ships ', newSubdomain: ' Sail ' });
  const shown = await api.get('/notebook/tree/pages?profileId=anna&domain=Ships&subdomain=Sail');
  expect(shown.body).toEqual([[page.id, 'Canoe']]);
});

test('folders are made, renamed and deleted with their pages, whatever their names', async () => {
  const { api, changes } = await startNotebook();
  // The name holds a literal `%25`. Code that decodes it once too often would look for "100% wood"
  // and find nothing.
  const folder = { profileId, domainName: 'Boats', subdomainName: '100%25 wood' };
  const { body: domain } = await api.post('/notebook/domains', folder);
  expect(domain).toMatchObject({ name: 'Boats', subdomains: ['100%25 wood'] });
  await api.post('/notebook/pages', { profileId, domain: 'Boats', subdomain: '100%25 wood', title: 'Canoe' });
  // Lies in the folder itself, so that after the subfolder has gone with Canoe there is one page
  // left for the folder's own count.
  await api.post('/notebook/pages', { profileId, domain: 'Boats', title: 'Raft' });

  const path = `/notebook/domains/${domain.id}`;
  const renamed = await api.put(`${path}/rename`, { profileId, newName: 'Ships' });
  // Id and subfolders survive the renaming, which is why `path`, built from the id, still works
  // below.
  expect(renamed.body).toEqual({ ...domain, name: 'Ships' });
  // Encoding turns `100%25 wood` into `100%2525%20wood`; decoding that once gives the name back.
  const subfolder = `${path}/subdomains/${encodeURIComponent('100%25 wood')}?profileId=anna`;
  expect((await api.delete(subfolder)).body).toMatchObject({ success: true, deletedPages: 1 });
  expect((await api.delete(`${path}?profileId=anna`)).body).toEqual({
    success: true,
    deletedPages: 1,
    domainName: 'Ships',
  });
  expect(await api.get('/notebook/domains?profileId=anna')).toEqual({ status: 200, body: [] });
  // Skips the lines of the two created pages. Since just the deletions follow, making and renaming
  // a folder record nothing.
  expect(changes.slice(2)).toEqual([
    'notebook: Deleted subfolder "Ships/100%25 wood" (1 pages)',
    'notebook: Deleted folder "Ships" (1 pages)',
  ]);
});

test('pages are listed by the place that the address names', async () => {
  const { api, notebook } = await startNotebook();
  notebook.write('pages.json', [
    pageRecord('own'),
    pageRecord('river', { subdomain: 'River' }),
    pageRecord('deep', { subdomain: 'River', path: ['A', 'B'] }),
    pageRecord('comma', { path: ['A,B', 'C'] }),
  ]);
  const list = async (query: string) => {
    const { body } = await api.get(`/notebook/pages?profileId=anna&${query}`);
    return body.map(({ id }: { id: string }) => id);
  };
  // An empty `subdomain` counts as not given, so the pages of subfolders are listed too.
  expect(await list('domain=Boats&subdomain=')).toEqual(['own', 'river', 'deep', 'comma']);
  expect(await list('subdomain=River')).toEqual(['river', 'deep']);
  // A single `path` is split at its commas and the blank before B is dropped, which gives the
  // names A and B.
  expect(await list('path=A, B')).toEqual(['deep']);
  // A repeated `path` arrives as a list and is not split. That is the way to name a folder with a
  // comma in it: here "A,B" is one name and C the next.
  expect(await list('path=A,B&path=C')).toEqual(['comma']);

  const { body: tree } = await api.get('/notebook/tree?profileId=anna');
  // A folder's count includes its subfolders: 4 pages in Boats, 2 of them in River.
  expect(tree).toMatchObject({
    pageCount: 4,
    domains: [{ name: 'Boats', pageCount: 4, subdomains: [{ name: 'River', pageCount: 2 }] }],
  });
  const rows = (query: string) => api.get(`/notebook/tree/pages?profileId=anna&domain=Boats${query}`);
  expect((await rows('&limit=1')).body).toEqual([['own', 'Page own']]);
  // A row is the id, the title and then the names of the path, one after the other. For pages
  // without a path it ends after the title.
  expect((await rows('&subdomain=River')).body[1]).toEqual(['deep', 'Page deep', 'A', 'B']);
});

test('of two windows that write one page, neither loses its text', async () => {
  const { api } = await startNotebook();
  const { body: page } = await api.post('/notebook/pages', { profileId, domain: 'Boats', title: 'Canoe' });
  const path = `/notebook/pages/${page.id}`;
  // The page was created without content, so the hash of the empty text is the right base for the
  // first save.
  const baseHash = await hashText('');
  // Without `base` the field is undefined and JSON leaves it out, so the server sees a request
  // that has no `baseHash`.
  const save = (content: string, base?: string) =>
    api.put(path, { profileId, title: content, content, baseHash: base });
  await save('green', baseHash);
  const refusal = { status: 409, body: { error: 'The text has been changed meanwhile' } };
  // The base is still that of the empty text, but the page holds "green" by now, so the second
  // window is refused.
  expect(await save('blue', baseHash)).toEqual(refusal);
  // The refusal covers the whole update: the title, which has no hash of its own, stays as well.
  expect((await api.get(`${path}?profileId=anna`)).body).toMatchObject({ title: 'green', content: 'green' });
  // A program that knows nothing of all this replaces what is there.
  await save('blue');
  const { versions } = (await api.get(`${path}/versions?profileId=anna`)).body;
  // One version, the 5 bytes of "green" that "blue" replaced. The empty text before it was not
  // kept as a version.
  expect(versions).toMatchObject([{ bytes: 5 }]);
  // They hold what the user has taken out of the page since.
  const headers = { 'x-kestrelbay-actor': 'external-ai' };
  // The header marks the request as coming from an outside program, which `forUserOnly` turns away
  // although the page exists.
  expect((await api.request(`${path}/versions?profileId=anna`, { headers })).status).toBe(403);
  const version = await api.get(`${path}/versions?profileId=anna&id=${versions[0].id}`);
  expect(version.body).toEqual({ text: 'green' });
});

// Each row gives method, path below `/notebook`, body, status and error. The two updates of an
// unknown page show the order of checks: a wrong `content` answers 400 before anyone looks for the
// page. A title of one blank passes the check for missing fields and is refused with a different
// message.
test.each([
  ['GET', '/domains', {}, 400, 'profileId is required'],
  ['GET', '/pages/search?profileId=anna', {}, 400, 'query (q) is required'],
  ['GET', '/pages/unknown?profileId=anna', {}, 404, 'Page not found'],
  ['PUT', '/pages/unknown', { profileId }, 404, 'Page not found'],
  ['PUT', '/pages/unknown', { profileId, content: null }, 400, 'content must be a text'],
  ['PUT', '/domains/unknown/rename', { profileId }, 400, 'profileId and newName are required'],
  ['PUT', '/domains/unknown/rename', { profileId, newName: 'Ships' }, 404, 'Domain not found'],
  ['DELETE', '/domains/unknown?profileId=anna', {}, 404, 'Folder not found'],
  ['POST', '/pages', { profileId, domain: 'Boats' }, 400, 'profileId, domain, and title are required'],
  ['POST', '/pages', { profileId, domain: 'Boats', title: ' ' }, 400, 'Page title is required'],
])('%s %s with %j answers %i', async (method, path, body, status, error) => {
  const { api } = await startNotebook();
  const call = api[method.toLowerCase() as 'get' | 'put' | 'post' | 'delete'];
  expect(await call(`/notebook${path}`, method === 'GET' ? undefined : body)).toEqual({
    status,
    body: { error },
  });
});
