/*
 * Runs real server processes against a test host, from manifest and consent to start, tool call
 * and end. The tests share one host, one table of running servers, one consent store and one
 * profile folder, so they depend on their order: manifests, consents and processes of one test are
 * still there in the next.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { createTestHost } from '../../../server/test-host.js';
import { createMcpClient } from '../mcp-client/mcp-client.js';
import { createMcpConsentStore } from './consent-store.js';
import { McpServerManager, startMcpServer } from './index.js';

const SCRIPT = join(import.meta.dirname, '..', '..', '..', 'testing', 'fake-mcp-server.js');

const host = await createTestHost();
const profileDir = join(host.dataRoot, 'users', 'ada');
vi.stubEnv('KESTRELBAY_USER_DATA_DIR', profileDir);
// Set in our own environment so that the first test can show that neither this name nor the one
// above reaches a server.
vi.stubEnv('OPENAI_API_KEY', 'sk-secret');
const { userMcpServers } = host.state;
const client = createMcpClient({ userMcpServers, settingsManager: host.settings, isTaken: () => false });
const consents = createMcpConsentStore({ settingsManager: host.settings });
const { debugLog } = host.log;
const findRefusal = async () => undefined;

afterAll(async () => {
  // Does not wait for the processes to end, so some may still be ending while the host is removed.
  for (const handle of userMcpServers.values()) McpServerManager.stopUserMcpServer(handle);
  await host.remove();
});

async function writeServer(id: string, manifest: object, root = profileDir): Promise<object> {
  const folder = join(root, 'mcp-servers', id);
  // The defaults come first, so a test can replace them. The whole manifest is returned because
  // consent has to be granted for exactly what was written.
  const complete = { name: 'Harbour', version: '2.0', ...manifest };
  await mkdir(folder, { recursive: true });
  await writeFile(join(folder, 'mcp.json'), JSON.stringify(complete));
  return complete;
}

const command = (...args: string[]) => ({ transport: 'command', command: 'node', args: [SCRIPT, ...args] });

const discover = () =>
  McpServerManager.discoverUserMcpServers({
    dataRoot: host.dataRoot,
    activeProfileRoot: profileDir,
    debugLog,
  });

test('a server runs while the user agrees to what it runs, and learns nothing of ours', async () => {
  const manifest = await writeServer('harbour', command());
  await startMcpServer(host);
  expect([...userMcpServers.keys()]).toEqual([]);

  await mkdir(join(profileDir, 'mcp-server-env'));
  // One value of each kind: a sealed one that must arrive opened, a number that must arrive as
  // text, and a name that the application sets itself, where the user's "/" must lose.
  const env = { HARBOUR_TOKEN: host.encryption.encryptLocal('t-1'), PORT: 80, MCP_SERVER_DIR: '/' };
  await writeFile(join(profileDir, 'mcp-server-env', 'harbour.json'), JSON.stringify(env));
  await consents.grant('harbour', manifest);
  await startMcpServer(host);
  const answer = await client.executeMcpTool('environment', {}, debugLog, { findRefusal });
  const seen = JSON.parse((answer as { result: string }).result);
  expect(seen).toMatchObject({
    PATH: process.env.PATH,
    HARBOUR_TOKEN: 't-1',
    PORT: '80',
    MCP_SERVER_NAME: 'Harbour',
    MCP_SERVER_DIR: join(profileDir, 'mcp-servers', 'harbour'),
  });
  // `toMatchObject` accepts further names, so those that must not get through are looked for
  // separately.
  expect(Object.keys(seen).filter((name) => /KESTRELBAY|API_KEY|NODE_/.test(name))).toEqual([]);

  // Taken before the restart empties the table, or there would be no process left to watch.
  const { process: first } = userMcpServers.get('harbour')!;
  // The name is not part of the signature, so consent holds. The extra argument "paging" below
  // changes `args`, which is part of it, and makes the consent stale.
  await writeServer('harbour', { ...command(), name: 'New name' });
  expect(consents.statusFor((await discover())[0]!)).toBe('granted');
  await writeServer('harbour', command('paging'));
  expect(consents.statusFor((await discover())[0]!)).toBe('stale');
  await startMcpServer(host);
  expect([...userMcpServers.keys()]).toEqual([]);
  await vi.waitFor(() => expect(first.signalCode).toBe('SIGTERM'));

  // The second "harbour" finds its consent already gone. "constructor" is a name that plain
  // objects inherit, and it must not pass for a recorded consent.
  const revoked = await Promise.all(['harbour', 'harbour', 'constructor'].map(consents.revoke));
  expect(revoked).toEqual([true, false, false]);
  expect(consents.statusFor((await discover())[0]!)).toBe('none');
  expect(await client.executeMcpTool('environment', {}, debugLog, { findRefusal })).toBeUndefined();
});

test('a server that outlives a crash ends with the next start', async () => {
  await consents.grant('harbour', await writeServer('harbour', command('stubborn')));
  await startMcpServer(host);
  const { process: left } = userMcpServers.get('harbour')!;
  left.stdin!.destroy();
  // A crash leaves only what is on disk.
  userMcpServers.clear();
  await startMcpServer(host);
  // The signal code names what really ended the process: this one does not heed a request to end,
  // so it takes SIGKILL.
  await vi.waitFor(() => expect(left.signalCode).toBe('SIGKILL'));
  expect(userMcpServers.get('harbour')!.process.signalCode).toBeNull();
});

test("a script outside of the server's folder is no entry", async () => {
  // The target exists since the first test, so the entry is refused for where it lies, not for
  // being absent.
  await writeServer('neighbour', { entry: '../harbour/mcp.json' });
  expect((await discover()).map(({ id }) => id)).not.toContain('neighbour');
});

test('one server that cannot start does not keep the others from it', async () => {
  const entry = { entry: 'index.js' };
  const servers = {
    harbour: command(),
    broken: entry,
    'not-there': { ...command(), command: 'no-such-program' },
  };
  for (const [id, manifest] of Object.entries(servers))
    await consents.grant(id, await writeServer(id, manifest));
  await writeFile(join(profileDir, 'mcp-servers', 'broken', 'index.js'), 'process.exit(3)');
  // The data root's copy goes first.
  await writeServer('harbour', command(), host.dataRoot);

  const scan = () =>
    McpServerManager.scanUserMcpServers(userMcpServers, {
      dataRoot: host.dataRoot,
      activeProfileRoot: profileDir,
      debugLog,
      getConsent: consents.get,
      getServerEnv: async () => ({}),
    });
  // The queue runs the two in turn. The second ends the "harbour" of the first and starts it anew,
  // so both report it as started while the table holds one.
  const [first, second] = await Promise.all([scan(), scan()]);
  // Four are found: "harbour" in the data root, then "harbour", "broken" and "not-there" in the
  // profile. "neighbour" still lies there but is unusable. The profile's "harbour" is neither
  // started nor skipped, since its id is already running.
  expect(first).toMatchObject({
    servers: [{ path: join(host.dataRoot, 'mcp-servers', 'harbour') }, {}, {}, {}],
    started: ['harbour'],
  });
  // Sorted because the order of `skipped` follows the folder listing. The exit code for a missing
  // program differs between systems, so only the start of that reason is compared.
  expect(first.skipped.sort((a, b) => a.id.localeCompare(b.id))).toEqual([
    { id: 'broken', reason: 'start failed: Server process exited immediately with code 3' },
    { id: 'not-there', reason: expect.stringMatching(/^start failed: Server process exited immediately/) },
  ]);
  expect(second.started).toEqual(['harbour']);
  expect(userMcpServers.size).toBe(1);
});

// Only the first fault is reported: the transport, then the fields it needs, then the rest. So the
// `sse` case complains about its empty `url` although `name` and `version` are missing, too. An
// empty transport counts as `stdio`, and a `description` of null is a wrong type, not an absent
// field.
test.each([
  [[], 'Manifest must be an object'],
  [{ transport: 'http' }, 'Invalid transport "http". Must be one of: stdio, sse, command'],
  [{ transport: '', name: 'a', version: '1' }, /require an "entry" field$/],
  [{ transport: 'sse', url: '' }, /require a "url" field$/],
  [{ transport: 'command', command: 'npx', args: ['-y', 3] }, 'All entries in "args" must be strings'],
  [{ entry: 'a.js', name: 'a' }, 'Missing required field: version'],
  [{ entry: 'a.js', name: 'a', version: 1 }, 'Field version must be a string'],
  [{ entry: 'a.js', name: 'a', version: '1', description: null }, 'Field description must be a string'],
])('the manifest %j is refused', (manifest, error) => {
  const validation = McpServerManager.validateManifest(manifest);
  expect(validation).toEqual({ valid: false, error: expect.stringMatching(error) });
});
