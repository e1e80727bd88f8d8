/*
 * Tests the to-do routes through HTTP, and some rules of the store directly, on real files in a
 * temporary folder. Requests that name no profile work on 'anna', whose folder is made anew before
 * each test along with an empty list of changes. The clock is shared and is not set back, so the
 * test that expects exact times has to run first.
 */
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { startTestServer } from '../../server/test-server.js';
import { createTodoStore } from '../../utils/profile/todos/todo-store.js';
import { createTodoRoutes } from './index.js';

const profilesRoot = await mkdtemp(join(tmpdir(), 'todos-'));
const profileRoot = join(profilesRoot, 'anna');
const file = join(profileRoot, 'todos.json');
const clock = createTestClock();
const todoStore = createTodoStore({ profilesRoot, clock });
/**
 * Replaced before each test; the callback below looks the variable up at each call and so fills
 * the current array.
 */
let changes: string[] = [];
const api = await startTestServer(
  createTodoRoutes({
    todoStore,
    resolvedPaths: { memoryPath: join(profileRoot, 'memories'), projectsPath: '', codebasePath: '' },
    recordChange: (...change) => void changes.push(change.join(': ')),
  }),
);
afterAll(() => rm(profilesRoot, { recursive: true }));
beforeEach(async () => {
  changes = [];
  // The whole root goes, not just anna's folder, because a test may have made other profiles.
  await rm(profilesRoot, { recursive: true });
  await mkdir(profileRoot, { recursive: true });
});

/** A second later than the one before. */
async function add(text: string, more = {}) {
  // Gives each to-do its own creation time, without which the order of a list would not be
  // settled.
  await clock.advance(1000);
  return (await api.post('/todos', { text, ...more })).body.todo;
}
const list = async (query = '') => (await api.get(`/todos?${query}`)).body;
const textsOf = async (query = '') => (await list(query)).todos.map(({ text }: { text: string }) => text);

test('a to-do is added, edited, closed, reopened and deleted, and agents hear of it', async () => {
  // The id sent is ignored in favour of a made one, the text is trimmed, the source becomes lower
  // case, and blank notes become an empty string, not null.
  const todo = await add('  Call the dentist ', { id: 'mine', source: 'Extracted', notes: ' ' });
  expect(todo).toEqual({
    id: expect.stringMatching(/^todo_[0-9a-z]+_[0-9a-z]{6}$/),
    text: 'Call the dentist',
    status: 'open',
    source: 'extracted',
    createdAt: '2026-01-01T00:00:01.000Z',
    completedAt: null,
    conversationId: null,
    notes: '',
    extractorMessage: null,
  });
  const path = `/todos/${todo.id}`;
  await api.patch(path, { text: 'Call Ann', notes: null });
  expect((await api.get(path)).body).toMatchObject({ text: 'Call Ann', notes: null, completedAt: null });
  // The clock has not moved since the to-do was added, so it is closed at the very second of its
  // creation.
  const closed = { status: 'done', completedAt: '2026-01-01T00:00:01.000Z' };
  expect((await api.post(`${path}/complete`, {})).body.todo).toMatchObject(closed);
  expect((await api.post(`${path}/dismiss`, {})).body.todo.status).toBe('dismissed');
  expect((await api.post(`${path}/reopen`, {})).body.todo).toMatchObject({
    status: 'open',
    completedAt: null,
  });
  expect((await api.delete(path)).body).toEqual({ success: true, deleted: todo.id });
  expect(JSON.parse(await readFile(file, 'utf8'))).toEqual([]);
  expect(changes).toEqual([
    'todos: Added (extracted): Call the dentist',
    'todos: Updated: Call Ann',
    'todos: Completed: Call Ann',
    'todos: Dismissed: Call Ann',
    'todos: Reopened: Call Ann',
    'todos: Deleted: Call Ann',
  ]);
});

test('the newest come first: open ones by when they were added, others by when they were closed', async () => {
  const first = await add('first');
  const second = await add('second', { source: 'mobile' });
  await add('third');
  await clock.advance(1000);
  await api.post(`/todos/${first.id}/complete`, {});

  // Counted from the start of this test, the to-dos are added at seconds 1, 2 and 3, and the first
  // is closed at second 4. Among all of them it therefore leads with 4, before the third with 3
  // and the second with 2.
  expect(await textsOf()).toEqual(['third', 'second']);
  expect(await textsOf('status=ALL')).toEqual(['first', 'third', 'second']);
  // The count is that of the page, while the total ignores the filters: one to-do is from
  // 'mobile', but the list has three.
  expect(await list('status=all&source=Mobile&limit=1')).toMatchObject({
    todos: [{ id: second.id }],
    count: 1,
    total: 3,
  });
  expect((await api.get('/todos/stats')).body).toEqual({ open: 2, done: 1, dismissed: 0, total: 3 });
  // Here the source does narrow the total, unlike in the list above.
  expect((await api.get('/todos/stats?source=mobile')).body).toMatchObject({ open: 1, done: 0, total: 1 });
});

test('a page has 200 to-dos unless asked otherwise', async () => {
  // Written straight to the file, as adding 600 through the route would be slow. The copies share
  // one id and have no dates, and are listed all the same.
  await writeFile(
    file,
    JSON.stringify(Array(600).fill({ id: 'a', text: 'a', status: 'open', source: 'mined' })),
  );
  const lengths = ['', 'limit=0', 'limit=-3', 'limit=abc', 'limit=7x', 'limit=900'].map(
    async (query) => (await list(query)).todos.length,
  );
  // Zero, negative numbers and words fall back to 200, and '7x' is read as 7. A limit of 900 is
  // honoured, so it gives all 600.
  expect(await Promise.all(lengths)).toEqual([200, 200, 200, 200, 7, 600]);
});

test('of many at once only open ones are dismissed', async () => {
  const [open, done] = [await add('open'), await add('done')];
  await api.post(`/todos/${done.id}/complete`, {});
  // The closed to-do keeps its status, and the unknown id is passed over without an error.
  const { body } = await api.post('/todos/bulk-dismiss', { ids: [open.id, done.id, 'unknown'] });
  expect(body).toEqual({ success: true, dismissed: 1 });
  expect(changes.at(-1)).toBe('todos: Bulk dismissed 1 item(s)');
  expect((await api.get('/todos/stats')).body).toMatchObject({ open: 0, done: 1, dismissed: 1 });
});

// Each row holds method, path, body, status and message. A malformed profile id gives 400 when
// adding but 404 when deleting, where the folder has to exist already.
test.each([
  ['POST', '', { text: '  ' }, 400, 'text is required'],
  ['POST', '', { text: 'a', source: 'fax' }, 400, 'Invalid source: fax'],
  ['POST', '', { text: 'a', profileId: '../bob' }, 400, 'Profile not resolved'],
  ['POST', '', undefined, 400, 'A JSON body is required'],
  ['POST', '/unknown/complete', undefined, 400, 'A JSON body is required'],
  ['POST', '/unknown/complete', {}, 404, 'To-do not found'],
  ['POST', '/unknown/complete', { profileId: 'nobody' }, 404, 'Profile not found'],
  ['POST', '/bulk-dismiss', { ids: [] }, 400, 'ids array is required'],
  ['PATCH', '/unknown', { text: 'a' }, 404, 'To-do not found'],
  ['DELETE', '/unknown?profileId=..', undefined, 404, 'Profile not found'],
  ['GET', '/unknown', undefined, 404, 'To-do not found'],
  ['GET', '?status=closed', undefined, 400, 'Invalid status: closed'],
])('%s /todos%s with %j is refused', async (method, path, content, status, error) => {
  const call = api[method.toLowerCase() as 'get' | 'post' | 'patch' | 'delete'];
  expect(await call(`/todos${path}`, content)).toEqual({ status, body: { error } });
  expect(changes).toEqual([]);
  // The recursive listing shows just anna's folder, so a refused request has made neither a list
  // file nor a folder for another profile.
  expect(await readdir(profilesRoot, { recursive: true })).toEqual(['anna']);
});

test('another profile has a list of its own', async () => {
  // Bob has no folder before this; adding his first to-do makes it.
  await add('For Bob', { profileId: 'bob' });
  expect(await textsOf('profileId=bob')).toEqual(['For Bob']);
  expect(await textsOf()).toEqual([]);
  // An id that points outside its place gives an empty list, not anna's.
  expect(await list('profileId=../anna')).toEqual({ todos: [], count: 0, total: 0 });
});

test('a damaged list is kept beside the new one, and one that cannot be read is left alone', async () => {
  await writeFile(file, '[{"text": "Cut sho');
  expect(await list()).toEqual({ todos: [], count: 0, total: 0 });
  await add('New');
  expect(await textsOf()).toEqual(['New']);
  // The end of the name varies, so the kept file is found by its beginning.
  const kept = (await readdir(profileRoot)).find((name) => name.startsWith('todos.json.damaged-'))!;
  expect(await readFile(join(profileRoot, kept), 'utf8')).toBe('[{"text": "Cut sho');

  await rm(file);
  // A folder in the file's place makes reading fail without the content being damaged. Adding must
  // then fail too, and not begin a new list.
  await mkdir(file);
  // The phone sends a to-do again only when its failure has the system's code.
  await expect(todoStore.addTodo(profileRoot, { text: 'Lost?' })).rejects.toMatchObject({ code: 'EISDIR' });
});

test('the phone may send a to-do twice', async () => {
  // These calls go to the store itself, because the route does not pass an id on.
  const sent = { id: 'phone-1', text: 'Milk', source: 'mobile' };
  const added = await todoStore.addTodo(profileRoot, sent);
  expect(added.id).toBe('phone-1');
  // The known id gives back the stored to-do, so the text stays 'Milk' and 'Bread' is dropped.
  expect(await todoStore.addTodo(profileRoot, { ...sent, text: 'Bread' })).toEqual(added);
  // The text is checked even when the id is already known.
  await expect(todoStore.addTodo(profileRoot, { ...sent, text: ' ' })).rejects.toThrow('text is required');
  // An id of an unfit form is replaced by a made one, so this counts as a new to-do.
  expect((await todoStore.addTodo(profileRoot, { ...sent, id: '../1' })).id).toMatch(/^todo_/);
  expect(todoStore.readTodos(profileRoot)).toHaveLength(2);
});
