import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { afterEach, expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { createTestSettings } from '../../../settings/test-settings.js';
import { measureWorkMs } from '../../../testing/measure-work.js';
import { showingProgress } from '../../models/tool-loop/tool-progress.js';
import { createYesAsker } from '../consent/ask-first.js';
import { createTestConsent } from '../consent/test-consent.js';
import { askToChange } from './ask-to-change.js';
import { createMcpClient } from './mcp-client.js';

const SCRIPT = join(import.meta.dirname, '..', '..', '..', 'testing', 'fake-mcp-server.js');
const debugLog = () => {};

const started: ChildProcess[] = [];
afterEach(() => {
  for (const server of started.splice(0)) server.kill('SIGKILL');
});

/** Each server is named after its habits. */
async function startServers(...habits: string[]) {
  return startAgain(createTestSettings('/'), habits);
}

/** With the settings that an earlier start has left. */
async function startAgain(settingsManager: ReturnType<typeof createTestSettings>, habits: string[]) {
  const clock = createTestClock();
  const userMcpServers = new Map<string, { process: ChildProcess }>();
  for (const habit of habits) {
    const server = spawn(process.execPath, [SCRIPT, ...habit.split(' ')], { stdio: 'pipe' });
    started.push(server);
    userMcpServers.set(habit, { process: server });
  }
  await Promise.all([...userMcpServers.values()].map(({ process }) => once(process.stderr!, 'data')));
  const isTaken = (name: string) => name === 'web_search';
  const client = createMcpClient({ userMcpServers, settingsManager, isTaken, clock });
  const userConsent = createTestConsent();

  /** Lets time pass until the answer is there. The servers need some real time, too. */
  async function passTime<T>(answer: Promise<T>, stepMs = 100): Promise<T> {
    let isOpen = true;
    const close = () => {
      isOpen = false;
    };
    answer.then(close, close);
    while (isOpen) {
      await new Promise((resolve) => setTimeout(resolve, 25));
      await clock.advance(stepMs);
    }
    return answer;
  }

  return {
    clock,
    passTime,
    processOf: (habit: string) => userMcpServers.get(habit)!.process,
    async list() {
      const tools = await client.listMcpTools(debugLog);
      // One that is not would make a provider refuse the whole request.
      expect(tools.filter(({ parameters }) => parameters?.type !== 'object')).toEqual([]);
      // They go out with every message.
      expect(JSON.stringify(tools).length).toBeLessThan(6000);
      return tools.map(({ name }) => name);
    },
    call: (name: string, args = {}) =>
      client.executeMcpTool(name, args, debugLog, {
        findRefusal: createYesAsker(userConsent),
        askAboutCall: async (called, args) => askToChange(called, args),
      }),
    settingsManager,
    userConsent,
    query: (habit: string) => client.queryMcpServerTools(userMcpServers.get(habit)!),
  };
}

const OWN = ['tide-table', 'environment', 'sleep', 'dredge', 'die'];
const toolsOf = (server: string) => [...OWN, `${server}_web_search`, 'harbour_master'];
const prefixed = (server: string) =>
  [...OWN, 'web_search', 'harbour_master'].map((name) => `${server}_${name}`);

test.each(['polite', 'paging', 'flooding', 'deep', 'forgetful'])(
  'a %s server is listed and called',
  async (habit) => {
    const { list, call } = await startServers(habit);
    expect(await list()).toEqual(toolsOf(habit));
    expect(await list()).toEqual(toolsOf(habit));
    expect(await call('tide-table', { harbours: 'Hull, Cork' })).toEqual({
      result: 'Hull: high water at noon\n\nCork: high water at noon',
    });
    expect(await call('tide-table', { harbours: '["Hull, east"]' })).toEqual({
      result: 'Hull, east: high water at noon',
    });
    // The dot in its own name would make a provider refuse the whole request.
    expect(await call('harbour_master')).toEqual({ result: 'Welcome' });
    expect(await call('unheard-of')).toBeUndefined();
  },
);

test('a server that never answers the greeting is asked all the same', async () => {
  const { passTime, list } = await startServers('curt');
  expect(await passTime(list())).toEqual(toolsOf('curt'));
});

test('a server that hangs is waited for once and costs nobody else anything', async () => {
  const { passTime, list, query, call, clock } = await startServers('silent', 'polite');
  expect(await passTime(list())).toEqual(toolsOf('polite'));
  // From here on the clock stands still but for the moment that the silent server gets.
  const listing = list();
  await clock.advance(250);
  expect(await listing).toEqual(toolsOf('polite'));
  const answer = call('tide-table', { harbours: ['Hull'] });
  await clock.advance(250);
  expect(await answer).toEqual({ result: 'Hull: high water at noon' });
  await expect(passTime(query('silent'))).rejects.toThrow('Timeout waiting for tools list');
});

test('a server that asks without end whether we are there holds nobody up', async () => {
  const { list } = await startServers('pinging');
  const workMs = await measureWorkMs(async () => {
    expect(await list()).toEqual(toolsOf('pinging'));
    await new Promise((resolve) => setTimeout(resolve, 1000));
  });
  expect(workMs).toBeLessThan(3000);
});

test('of two servers of one kind each gets what is meant for it, whichever starts first the next time', async () => {
  const { passTime, list, call, processOf, settingsManager } = await startServers('tiring', 'polite');
  const all = [...toolsOf('tiring'), ...prefixed('polite')];
  expect(await list()).toEqual(all);
  expect(await call('polite_tide-table', { harbours: ['Hull'] })).toEqual({
    result: 'Hull: high water at noon',
  });
  // The second server would answer at once.
  const hanging = passTime(call('tide-table', { harbours: ['Hull'] }), 1000);
  expect(await hanging).toEqual({ error: expect.stringContaining('Timeout') });
  expect(await passTime(list())).toEqual(prefixed('polite'));
  processOf('tiring').kill('SIGKILL');
  await once(processOf('tiring'), 'close');
  expect(await call('tide-table')).toEqual({ error: expect.stringContaining('tiring has ended') });

  const later = await startAgain(settingsManager, ['polite', 'tiring']);
  expect((await later.list()).toSorted()).toEqual(all.toSorted());
});

test('a tool that tells how far it is may take its time', async () => {
  const { call, clock } = await startServers('polite');
  const told: string[] = [];
  const look = (text: string) => {
    told.push(text);
    void clock.advance(20_000);
  };
  expect(await showingProgress(look, () => call('dredge'))).toEqual({ result: 'Deep enough' });
  expect(told).toEqual(['Casting off', 'Digging', 'Back in port']);
});

test('a server that dies as it is asked costs its own tools only', async () => {
  const { list, processOf } = await startServers('paging', 'polite');
  await list();
  process.kill(processOf('paging').pid!, 'SIGKILL');
  // It is gone after this, and nobody here has been told yet.
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 200);
  expect(await list()).toEqual(prefixed('polite'));
});

test('a tool that hangs ends with an error, as does one that the user lets take its server along', async () => {
  const { passTime, list, query, call, processOf, userConsent } = await startServers('polite');
  await list();
  expect(await passTime(call('sleep'), 1000)).toEqual({
    error: 'MCP tool execution failed: Timeout waiting for tool execution',
  });
  expect(userConsent.asked).toEqual([]);
  userConsent.outcome = 'declined';
  expect(await call('die', { at: 'once' })).toEqual({ error: expect.stringContaining('said no') });
  expect(userConsent.asked).toMatchObject([{ message: expect.stringContaining('at: once') }]);
  userConsent.outcome = 'granted';
  expect(await call('die')).toEqual({ error: expect.stringContaining('Connection closed') });
  expect(processOf('polite').exitCode).toBe(1);
  expect(await list()).toEqual([]);
  await expect(query('polite')).rejects.toThrow('Server process is not running');
});
