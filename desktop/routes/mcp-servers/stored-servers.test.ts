/*
 * Checks what the management routes keep on disk and what they refuse: variables, notes, manifests
 * and the creation of servers. The tests share one application and one profile folder. Only the
 * servers' folders are cleared between them, so saved variables outlive a test unless something
 * deletes them.
 */
import { mkdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { scriptServer, startManagementServer } from './test-management-server.js';

const api = await startManagementServer();
const { profileDir, addFolder, readServer } = api;

test('secret values are sealed on disk, and every value comes back as it was', async () => {
  // Each entry is a case of its own. MONKEY is sealed because its name contains KEY, my_token
  // shows that case does not matter and that a number comes back as text, and PATH stays readable.
  // RELEASE has a harmless name, but its value begins like a sealed one, so it is sealed too and
  // cannot be mistaken for one when read.
  const envVars = { MONKEY: 'm', my_token: 5, API_KEY: '', PATH: '/bin', RELEASE: 'v1:beta' };
  // No folder named notes exists at this point: variables can be saved by id alone.
  expect((await api.post('/mcp-server-env/notes', { envVars })).body).toEqual({
    success: true,
    message: 'Environment variables saved',
  });
  const path = join(profileDir, 'mcp-server-env', 'notes.json');
  const sealed = expect.stringMatching(/^v1:.+:.+:/);
  expect(JSON.parse(await readFile(path, 'utf8'))).toEqual({
    ...envVars,
    MONKEY: sealed,
    my_token: sealed,
    RELEASE: sealed,
  });
  // The mask keeps the bits for group and others, so 0o600 gives 0, while 0o644 would give 0o044
  // and fail.
  expect((await stat(path)).mode & 0o077).toBe(0);
  expect((await api.get('/mcp-server-env/notes')).body).toEqual({
    success: true,
    envVars: { ...envVars, my_token: '5' },
  });
  expect((await api.get('/mcp-server-env/others')).body).toEqual({ success: true, envVars: {} });
});

test('notes are kept in the manifest and cost no consent; deleting leaves the files of the server', async () => {
  // The key mine means nothing to the application; it is there to show that saving notes leaves
  // foreign keys alone.
  const folder = await addFolder('notes', { 'mcp.json': { ...scriptServer, mine: 1 }, 'index.js': '' });
  const save = (llmInstructions: string) =>
    api.post('/mcp-server-llm-instructions/notes', { llmInstructions });
  const readNotes = async () => (await api.get('/mcp-server-llm-instructions/notes')).body.llmInstructions;
  await save(' Ask first. ');
  expect(await readNotes()).toBe('Ask first.');
  await save('   ');
  expect(await readNotes()).toBe('');
  // Blank notes remove their key, so the manifest equals the one that was put there.
  expect(JSON.parse(await readFile(join(folder, 'mcp.json'), 'utf8'))).toEqual({ ...scriptServer, mine: 1 });

  expect(await api.delete('/mcp-server-user/notes')).toMatchObject({ status: 200 });
  expect(await readServer('notes')).toBeUndefined();
  expect(await readFile(join(folder, 'index.js'), 'utf8')).toBe('');
  // The first test saved variables under this id and nothing cleared them since, so it is the
  // deletion that emptied them.
  expect((await api.get('/mcp-server-env/notes')).body.envVars).toEqual({});
  // The name Notes leads to the id notes, whose folder is still there after the deletion, so it
  // cannot be used again.
  expect(await api.post('/mcp-server-create-remote', { name: 'Notes', url: 'https://a.org' })).toEqual({
    status: 400,
    body: { success: false, error: 'Server "notes" already exists' },
  });
});

// Three stages at which a manifest can fail: it is not valid JSON, it lacks the entry, or it names
// an entry file that the folder does not hold.
test.each([
  ['{"name": "Notes",', /JSON/],
  [{ name: 'Notes' }, /require an "entry" field$/],
  [scriptServer, /names a file that is not there: index.js$/],
])('of a server with the manifest %j the user is told what is wrong', async (manifest, fault) => {
  const path = await addFolder('notes', { 'mcp.json': manifest });
  // A folder without a manifest is no fault: it appears in neither list.
  await addFolder('deleted', {});
  const { body } = await api.get('/mcp-server-list-user');
  expect(body).toMatchObject({
    servers: [],
    faulty: [{ id: 'notes', path, fault: expect.stringMatching(fault) }],
  });
});

const named = { name: 'New' };
const invalidId = 'Invalid MCP server ID';

// The encoded ids keep their slash or backslash hidden from the URL parser and the router. Express
// decodes the parameter afterwards, so the handler receives ../notes and has to refuse it itself.
test.each([
  ['POST', 'consent/ghost', undefined, 404, 'Server ghost not found'],
  ['GET', 'env/..%2Fnotes', undefined, 400, invalidId],
  ['POST', 'env/%2E%2E%5C', { envVars: {} }, 400, invalidId],
  ['POST', 'env/notes', { envVars: [] }, 400, 'envVars must be an object'],
  ['GET', 'env/damaged', undefined, 500, expect.stringContaining('JSON')],
  ['GET', 'llm-instructions/ghost', undefined, 404, 'Server ghost not found'],
  ['POST', 'llm-instructions/ghost', {}, 400, 'llmInstructions must be a string'],
  ['DELETE', 'user/a.b', undefined, 400, invalidId],
  ['DELETE', 'user/ghost', undefined, 404, 'Server ghost not found'],
  ['POST', 'install/ghost', undefined, 404, 'Server ghost not found'],
  ['GET', 'install-log/%00', undefined, 400, invalidId],
  ['POST', 'create-remote', named, 400, 'Name and URL are required'],
  ['POST', 'create-remote', { ...named, url: 'a.org' }, 400, 'Invalid URL format'],
  // Its manifest would never be listed.
  ['POST', 'create-remote', { ...named, url: 'https://a.org', version: 2 }, 400, /version must be a string/],
  ['POST', 'create-command', { command: 'npx' }, 400, 'Name is required'],
  ['POST', 'create-command', named, 400, /^Command is required/],
  ['POST', 'create-command', { ...named, command: 'npx', args: '-y' }, 400, /^Args must be/],
  ['POST', 'create-command', { ...named, command: 'npx', args: [3] }, 400, /^All entries in args/],
  ['POST', 'create-command', { ...named, command: 'npx', env: null }, 400, /^Env must be/],
])('%s %s with %j is refused', async (method, path, body, status, error) => {
  await mkdir(join(profileDir, 'mcp-server-env'), { recursive: true });
  // Cut off in the middle, for the one case that expects a 500. It is written anew for each case,
  // so none depends on another having run.
  await writeFile(join(profileDir, 'mcp-server-env', 'damaged.json'), '{"A":');
  // Where the table has no body, undefined is passed on and the request goes out without one.
  const response = await api.request(`/mcp-server-${path}`, {
    method,
    headers: { 'content-type': 'application/json' },
    body: body && JSON.stringify(body),
  });
  expect(response.status).toBe(status);
  const message = error instanceof RegExp ? expect.stringMatching(error) : error;
  expect(await response.json()).toEqual({ success: false, error: message });
  // Checked after every case, so a refused creation must not leave a server behind.
  expect((await api.get('/mcp-server-list-user')).body.servers).toEqual([]);
});

test('a server whose secrets cannot be stored is not created, and its name stays free', async () => {
  const envDir = join(profileDir, 'mcp-server-env');
  await rm(envDir, { recursive: true, force: true });
  // A plain file where the folder should be makes storing the variables fail. Whatever earlier
  // tests left there has to be removed first.
  await writeFile(envDir, 'in the way');
  const form = { name: 'Vault', command: 'npx', env: { KEY: 'k' } };
  expect(await api.post('/mcp-server-create-command', form)).toMatchObject({ status: 500 });
  await rm(envDir);
  // The same form succeeds once the obstacle is gone, so the failed attempt left nothing that
  // occupies the name.
  expect(await api.post('/mcp-server-create-command', form)).toMatchObject({ status: 200 });
});

test('a new server does not take over the secrets of another of its name', async () => {
  // This server lies under the data root, not in the profile's folder, so a new server's name must
  // be checked against both places.
  const folder = join(api.host.dataRoot, 'mcp-servers', 'shared');
  await mkdir(folder, { recursive: true });
  await writeFile(join(folder, 'mcp.json'), JSON.stringify({ ...scriptServer, transport: 'sse', url: 'a' }));
  await api.post('/mcp-server-env/shared', { envVars: { KEY: 'old' } });
  const form = { name: 'Shared', command: 'npx', env: { KEY: 'new' } };
  expect(await api.post('/mcp-server-create-command', form)).toMatchObject({ status: 400 });
  // The refusal has to come before the variables are stored, or KEY would now read new.
  expect((await api.get('/mcp-server-env/shared')).body.envVars).toEqual({ KEY: 'old' });
  // The clearing before each test does not reach this folder, so the test removes it itself.
  await rm(folder, { recursive: true });
});

test('the built-in server tells its tools and needs no packages', async () => {
  const { body } = await api.get('/mcp-server-tools/built-in');
  expect(body.tools).toHaveLength(12);
  expect(body.tools[5]).toEqual({
    name: 'get-specific-chunk-content',
    description: expect.any(String),
    inputSchema: {
      type: 'object',
      properties: {
        sourceName: {
          type: 'string',
          description: 'The exact source name of the document (e.g., MyStory.md)',
        },
        section: {
          type: 'string',
          enum: ['user-summary', 'ai-analysis', 'full-text', 'metadata'],
          default: 'full-text',
          description: 'Which section to retrieve',
        },
      },
      required: ['sourceName'],
    },
    source: 'memory-search-mcp-server',
  });
  // An id with a suffix after the colon is treated as built-in too, and gets a note instead of a
  // 404.
  expect((await api.get('/mcp-server-install-log/built-in:memory')).body).toMatchObject({
    exists: false,
    note: 'Built-in servers do not require dependency installation',
  });
});
