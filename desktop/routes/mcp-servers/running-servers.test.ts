/*
 * Runs real child processes behind the whole application and follows them through consent, tool
 * calls, failure, sign-in and package installation. A fake model provider scripts what the model
 * asks for, so a chat shows both which tools were offered and what a call returned. Server,
 * provider and settings are shared by all tests here, while the folders of the user's servers are
 * cleared before each one. Many steps overlap on purpose, so the order of awaited and unawaited
 * calls is part of what is tested.
 */
import { readFileSync } from 'node:fs';
import { readFile, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { readNdjson } from '#shared/values/ndjson.js';
import { startFakeProvider } from '../../testing/fake-provider.js';
import { scriptServer, startManagementServer } from './test-management-server.js';

/**
 * An absolute path, so the script is found whatever folder the server is started in.
 */
const SCRIPT = join(import.meta.dirname, '..', '..', 'testing', 'fake-mcp-server.js');

const provider = await startFakeProvider();
// Set before the application starts, so the provider's variables are in place whenever it reads
// them.
Object.assign(process.env, provider.env);
afterAll(() => provider.stop());
const api = await startManagementServer({ anthropicApiKey: 'a' });
const { host, serversDir, addFolder, readServer } = api;

/** Lets a model call the tool; answers what it was offered and what it got. */
async function chat(tool: string) {
  // Earlier requests have to go first, as requests[0] below must be the first one of this chat.
  // The two replies are the model's two turns: a tool call, then the closing text once the result
  // is in.
  provider.reset();
  provider.reply([{ tool, arguments: { harbours: ['Hull'] } }]);
  provider.reply('At noon.');
  const response = await api.request('/claude-chat/stream', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ messages: [{ role: 'user', content: 'When can we sail?' }] }),
  });
  // biome-ignore lint/suspicious/noExplicitAny: the test knows its stream
  const events: any[] = [];
  for await (const event of readNdjson(response.body!)) events.push(event);
  // The quotes make this an exact match: "tide-table" is not found inside "second_tide-table".
  const offered = JSON.stringify(provider.requests[0]!.body.tools).includes(`"${tool}"`);
  return { offered, result: events.find(({ type }) => type === 'tool-result')?.result };
}

// One long story whose steps build on each other: create, consent, use, a second server with
// clashing names, withdrawal. The id comes from the name in lower case, with the space and the
// exclamation mark each turned into a hyphen, hence the one at the end.
test('models can use a server from the moment the user agrees to it until the consent is withdrawn', async () => {
  const form = { name: 'My Harbour!', command: 'node', args: [SCRIPT], env: { HARBOUR_TOKEN: 't-1' } };
  expect(await api.post('/mcp-server-create-command', form)).toMatchObject({
    status: 200,
    body: { success: true, serverId: 'my-harbour-', path: join(serversDir, 'my-harbour-') },
  });
  // The exact comparison also shows that the list does not give away HARBOUR_TOKEN, which was part
  // of the form.
  expect(await readServer('my-harbour-')).toEqual({
    id: 'my-harbour-',
    name: 'My Harbour!',
    version: '1.0.0',
    description: 'Command MCP server: My Harbour!',
    path: join(serversDir, 'my-harbour-'),
    type: 'javascript',
    transport: 'command',
    url: null,
    command: 'node',
    args: [SCRIPT],
    auth: 'none',
    consent: 'none',
    executionState: 'awaiting-consent',
    isRunning: false,
  });
  // The model calls the tool anyway, as its reply is scripted; what counts is that the request did
  // not offer it.
  expect((await chat('tide-table')).offered).toBe(false);
  const notRunning = {
    code: 'V1_EXECUTION_DISABLED',
    disabled: true,
    tools: [],
    message: 'Server is not running. Enable it to list its tools.',
  };
  expect((await api.get('/mcp-server-tools/my-harbour-')).body).toEqual(notRunning);

  expect((await api.post('/mcp-server-consent/my-harbour-')).body).toEqual({
    success: true,
    serverId: 'my-harbour-',
    consent: 'granted',
    running: true,
  });
  expect(await readServer('my-harbour-')).toMatchObject({ executionState: 'consented', isRunning: true });
  expect((await api.get('/mcp-server-status')).body).toEqual({
    builtIn: { running: true, pid: process.pid },
    userServers: [
      {
        id: 'my-harbour-',
        name: 'My Harbour!',
        version: '1.0.0',
        running: true,
        started: expect.stringMatching(/Z$/),
      },
    ],
  });
  const { body } = await api.get('/mcp-server-tools/my-harbour-');
  expect(body.tools[0]).toMatchObject({ name: 'tide-table', source: 'my-harbour-' });
  expect(await chat('tide-table')).toEqual({
    offered: true,
    result: { result: 'Hull: high water at noon' },
  });
  // The value given at creation has to reach the child process, which reports its own environment
  // here.
  expect((await chat('environment')).result.result).toContain('"HARBOUR_TOKEN":"t-1"');

  // Each of two servers with the same tools gets what is meant for it.
  await addFolder('second', {
    'mcp.json': { name: 'Second', version: '1', transport: 'command', command: 'node', args: [SCRIPT] },
  });
  await api.post('/mcp-server-consent/second');
  // Asked anew at each use, because allowing a tool changes asksFirst while the name offered stays
  // the same.
  const listOffers = async () => (await api.get('/mcp-server-tools/second')).body.offers;
  expect(await listOffers()).toEqual(
    expect.arrayContaining([
      { name: 'tide-table', offeredAs: 'second_tide-table' },
      { name: 'run_command', offeredAs: null },
      { name: 'web_search', offeredAs: 'second_web_search' },
      { name: 'die', offeredAs: 'second_die', asksFirst: true },
    ]),
  );
  // This body was fetched before the second server was added, when tide-table had no rival. The
  // same tool of the second server carries the prefix second_.
  expect(body.offers).toContainEqual({ name: 'tide-table', offeredAs: 'tide-table' });
  // Taken while the server runs, so that its exit code can still be read after it has died.
  const { process: second } = host.state.userMcpServers.get('second')!;
  // The tool is offered, but a call is turned down until the user allows it, so the process is
  // still alive after this line.
  expect((await chat('second_die')).result.error).toContain('only the user can allow this');
  const allow = { tool: 'die', isAllowed: true };
  expect(await api.post('/mcp-server-allowed-tool/second', allow)).toMatchObject({ status: 200 });
  expect(await listOffers()).toContainEqual({ name: 'die', offeredAs: 'second_die', asksFirst: false });
  // Now the call gets through. The server exits in the middle of it, which the caller sees as a
  // closed connection and the process as exit code 1.
  expect((await chat('second_die')).result.error).toContain('Connection closed');
  expect(second.exitCode).toBe(1);
  // Without this the rescan below would discover two servers instead of one.
  await api.delete('/mcp-server-user/second');

  const { process: child } = host.state.userMcpServers.get('my-harbour-')!;
  const withdrawn = { success: true, serverId: 'my-harbour-', consent: 'none', running: false };
  const withdraw = () => api.delete('/mcp-server-consent/my-harbour-');
  expect((await withdraw()).body).toEqual({ ...withdrawn, revoked: true });
  // Withdrawing twice is no error; revoked tells whether there was a consent to take back.
  expect((await withdraw()).body).toEqual({ ...withdrawn, revoked: false });
  expect((await chat('tide-table')).offered).toBe(false);
  expect((await api.post('/mcp-server-reload-user')).body).toEqual({
    success: true,
    discovered: 1,
    started: [],
    skipped: [{ id: 'my-harbour-', reason: 'no consent recorded' }],
    message: 'Scanned 1 MCP server manifest(s); started 0.',
  });
  // The answer can come before the process has ended, so its end is waited for. SIGTERM shows that
  // it was stopped from outside and did not exit by itself.
  await vi.waitFor(() => expect(child.signalCode).toBe('SIGTERM'));
});

test('a server that is disabled while it starts does not run on, however often it was enabled', async () => {
  // Each process adds its id to a file in the server's folder, its working directory, so that none
  // that was ever started escapes the check at the end. Resuming stdin keeps it alive until it is
  // stopped.
  const script = "require('fs').appendFileSync('started', process.pid + ' '); process.stdin.resume()";
  const folder = await addFolder('busy', { 'mcp.json': scriptServer, 'index.js': script });
  const enable = () => api.post('/mcp-server-consent/busy');
  // Neither call is awaited, so the two starts overlap.
  const enabled = [enable(), enable()];
  // The read throws until the file exists, and waitFor tries again after each throw. From here on
  // at least one process has been started.
  await vi.waitFor(() => readFileSync(join(folder, 'started')));
  // Left unawaited as well, so that the withdrawal on the next line meets a rescan under way.
  const rescan = api.post('/mcp-server-reload-user');
  await api.delete('/mcp-server-consent/busy');
  await Promise.all([...enabled, rescan]);

  expect((await api.get('/mcp-server-status')).body.userServers).toEqual([]);
  const pids = (await readFile(join(folder, 'started'), 'utf8')).trim().split(' ').map(Number);
  // Signal 0 delivers nothing and only asks whether the process exists; ESRCH means it is gone.
  await vi.waitFor(() => {
    for (const pid of pids) expect(() => process.kill(pid, 0)).toThrow('ESRCH');
  });
});

// Consent and running are separate facts: the failed start adds a warning but does not undo the
// consent. What the script wrote to stderr comes back as lastWords.
test('a server that cannot start is enabled all the same, and tells why it ended', async () => {
  await addFolder('broken', {
    'mcp.json': scriptServer,
    'index.js': 'console.error("No key"); process.exit(1)',
  });
  expect((await api.post('/mcp-server-consent/broken')).body).toEqual({
    success: true,
    serverId: 'broken',
    consent: 'granted',
    running: false,
    warning:
      'Consent recorded, but the server failed to start: Server process exited immediately with code 1',
  });
  expect(await readServer('broken')).toMatchObject({
    consent: 'granted',
    isRunning: false,
    lastWords: 'No key',
  });
});

/**
 * Answers the first message on stdin with an empty result under the same id, then asks for the
 * sign-in 200 ms later. The function ask is defined by the test that puts this text into index.js.
 */
const GREET = `process.stdin.once('data', (line) => {
  const { id } = JSON.parse(line);
  console.log(JSON.stringify({ jsonrpc: '2.0', id, result: {} }));
  setTimeout(ask, 200);
})`;

test.each([
  ['at once', 'ask(); process.stdin.resume()'],
  ['after the greeting', GREET],
])('a server that %s waits until the user has signed in says where', async (_when, script) => {
  const address = 'https://sea.example/authorize?client=1';
  // Two addresses are printed, ending in client=0 and client=1, and the last one must be reported.
  const text = ['https://sea.example/authorize?client=0', address]
    .map((each) => `Please authorize this client by visiting:\n${each}\n`)
    .join('');
  await addFolder('remote', {
    'mcp.json': scriptServer,
    'index.js': `const ask = () => console.error(${JSON.stringify(text)}); ${script}`,
  });
  await api.post('/mcp-server-consent/remote');
  // Polled because the text may arrive after the consent has been answered, above all in the case
  // that asks after a delay.
  await expect.poll(() => readServer('remote')).toMatchObject({ isRunning: true, signInAddress: address });
});

test('packages are installed without their scripts, which counts as consent unless that is withdrawn', async () => {
  // If npm ran the install script, it would leave a file named ran in this folder.
  const folder = await addFolder('packaged', {
    'mcp.json': scriptServer,
    'index.js': 'process.stdin.resume()',
    'package.json': { name: 'packaged', scripts: { install: 'echo > ran' } },
  });
  const readLog = async () => (await api.get('/mcp-server-install-log/packaged')).body;
  expect(await readLog()).toEqual({ success: true, log: '', exists: false });
  /** Answers the log once it is complete. */
  async function install(meanwhile = async () => {}): Promise<string> {
    // The answer comes while npm is still at work. That leaves a gap in which meanwhile can change
    // the server or withdraw the consent before the installation ends.
    const { body } = await api.post('/mcp-server-install/packaged');
    expect(body.logPath).toBe(join(folder, 'npm-install.log'));
    await meanwhile();
    return vi.waitFor(async () => {
      const { log } = await readLog();
      // Matches the closing line of each outcome: consent recorded, consent not recorded, or npm
      // failed to start. The first letter is left out so that both Consent and consent fit.
      expect(log).toMatch(/onsent|failed to start/);
      return log;
    });
  }

  const log = await install();
  expect(log).toMatch(/^Starting npm install for packaged at .+Z\nWorking directory: .+packaged\n\n/);
  expect(log).toMatch(
    /\n\nnpm install exited with code 0\nConsent recorded — this server may now be started\.\n$/,
  );
  await expect(stat(join(folder, 'ran'))).rejects.toThrow('ENOENT');
  // Installing records consent but starts nothing.
  expect(await readServer('packaged')).toMatchObject({ consent: 'granted', isRunning: false });

  // Whoever replaces the script would else have it run with the user's rights.
  const replaceScript = () => writeFile(join(folder, 'index.js'), `// ${Math.random()}`);
  // The random number makes the content differ each time, so the consent given for the earlier
  // script no longer fits.
  await replaceScript();
  expect(await readServer('packaged')).toMatchObject({ consent: 'stale' });
  const rescan = await api.post('/mcp-server-reload-user');
  expect(rescan.body.skipped).toEqual([
    { id: 'packaged', reason: 'consent void (manifest changed since consent)' },
  ]);
  // Here the script changes during the installation, so consent must not be recorded for content
  // that was not there at the start.
  expect(await install(replaceScript)).toContain('Could not record consent: the server was changed');

  const withdraw = async () => void (await api.delete('/mcp-server-consent/packaged'));
  expect(await install(withdraw)).toContain('Could not record consent: it was withdrawn');
  expect(await readServer('packaged')).toMatchObject({ consent: 'none' });

  // The variables saved for the server also apply to its installation: with this PATH npm cannot
  // be found.
  await api.post('/mcp-server-env/packaged', { envVars: { PATH: '/nowhere' } });
  expect(await install()).toContain('\n\nnpm install failed to start: ');
});
