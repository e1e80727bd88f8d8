/*
 * The built-in server is started against a test host, with streams in place of the process's own,
 * so that a test can play the agent. What counts is the handle in `host.state` and the statuses
 * that the window receives. The first three tests serve from this process, the last one from a
 * real child.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { PassThrough } from 'node:stream';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestHost, type TestHost } from '../../../server/test-host.js';
import type { ShellWindow } from '../../../shell/desktop-shell.js';
import { startBuiltInServer } from './built-in-server.js';
// Loaded on demand otherwise, in the time of the first test.
import '../../../../src/backend/mcp-servers/memory-search/memory-search-server.js';

const greeting = {
  jsonrpc: '2.0',
  id: 1,
  method: 'initialize',
  params: { protocolVersion: '2025-06-18', capabilities: {}, clientInfo: { name: 'agent', version: '1' } },
};

let host: TestHost;
let window: ShellWindow;
let stdin: PassThrough;
let stdout: PassThrough;

beforeEach(async () => {
  // The window is made by the host's own shell, so the host gets a function that looks it up
  // later.
  host = await createTestHost({ getMainWindow: () => window });
  window = host.shell.createWindow({ title: 'Main', width: 100, height: 100, page: {} });
  stdin = new PassThrough();
  stdout = new PassThrough();
  // The start writes to these variables itself where they are unset; stubbing them first lets
  // `unstubAllEnvs` put the old values back.
  vi.stubEnv('KESTRELBAY_DATA_ROOT', host.dataRoot);
  vi.stubEnv('KESTRELBAY_MEMORY_PATH', join(host.dataRoot, 'memories'));
  vi.stubEnv('KESTRELBAY_BASE_PATH', '');
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(process, 'stdin', 'get').mockReturnValue(stdin as never);
  vi.spyOn(process, 'stdout', 'get').mockReturnValue(stdout as never);
});

afterEach(async () => {
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
  await host.remove();
});

const statuses = () => host.shell.user.received(window, 'mcp-server-status').map(([status]) => status);

test('the application itself answers an agent at its other end', async () => {
  startBuiltInServer(host);
  // The second start finds the handle of the first and returns, hence the single status below.
  startBuiltInServer(host);
  expect(host.state.mcpServerProcess).toEqual({ kind: 'in-process', pid: process.pid, killed: false });
  expect(statuses()).toEqual([{ status: 'running', pid: process.pid, timestamp: expect.any(String) }]);

  // Split after the first character: that alone sets off the loading, and it must be put back in
  // front of the rest for the message to parse.
  const [first, ...rest] = `${JSON.stringify(greeting)}\n`;
  stdin.write(first);
  stdin.write(rest.join(''));
  const answer = await new Promise((resolve) => stdout.once('data', resolve));
  expect(JSON.parse(String(answer))).toMatchObject({
    id: 1,
    result: { serverInfo: { name: 'memory-search' } },
  });
});

test('a server that cannot be loaded is reported, and the application runs on', async () => {
  // A file where the folder of memories should be makes the start fail, after `running` has
  // already been sent.
  await writeFile(join(host.dataRoot, 'memories'), 'not a folder');
  startBuiltInServer(host);
  stdin.write(`${JSON.stringify(greeting)}\n`);
  await vi.waitFor(() => expect(host.state.mcpServerProcess).toBeNull());
  expect(statuses()).toMatchObject([{ status: 'running' }, { status: 'failed', error: expect.any(String) }]);
});

test('a terminal is left alone: reading it would suspend an application in the background', () => {
  Object.assign(stdin, { isTTY: true });
  startBuiltInServer(host);
  expect(stdin.listenerCount('data')).toBe(0);
});

test('in development the server is a child, forgotten when it ends', async () => {
  const script = join(host.dataRoot, 'server.js');
  // The copy is shallow, so both hosts share one `state`.
  const developing = { ...host, isDev: true };
  // The script does not exist yet, so nothing is spawned and no handle is set.
  startBuiltInServer(developing, script);
  expect(host.state.mcpServerProcess).toBeNull();

  // Reading its open input keeps the child alive until it is killed.
  await writeFile(script, 'process.stdin.resume()');
  startBuiltInServer(developing, script);
  const child = host.state.mcpServerProcess!;
  expect(child.pid).not.toBe(process.pid);
  child.kill!();
  await vi.waitFor(() => expect(host.state.mcpServerProcess).toBeNull());
  // A child is never announced to the window, neither at its start nor at its end.
  expect(statuses()).toEqual([]);
});
