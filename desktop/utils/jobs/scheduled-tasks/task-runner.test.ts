/*
 * Runs small scripts through the real runner, each in a child process, and checks the entry that
 * comes back: status, error, logs, files and preview. The scripts are strings, so what happens
 * inside them shows only through what they log, write, return or throw. All tests share one
 * temporary root, in which every run gets a task id and thus an output folder of its own. Tests
 * that need the application's API start a server and put its port into `process.env.PORT` before
 * the run, because the runner copies it when it starts the child.
 */
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Router } from 'express';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { TaskRunEntry } from '#shared/plans/scheduled-tasks.js';
import { serveTo } from '../../../server/router-audience.js';
import { startTestServer } from '../../../server/test-server.js';
import type { MemoRequest } from '../../models/memos/write-memo.js';
import { NoTextError } from '../../models/model-policy/no-text-error.js';
import { isStartedByHand } from '../../models/usage-log/started-by-hand.js';
import { createTaskLLMHelpers } from './task-models.js';
import { type RunOptions, runScheduledTask } from './task-runner.js';

let taskRoot: string;
let taskCount = 0;
beforeAll(async () => {
  taskRoot = await mkdtemp(join(tmpdir(), 'runner-'));
});
afterAll(() => rm(taskRoot, { recursive: true }));

/** Each task has a folder of its own. */
async function run(code: string, options: Partial<RunOptions> = {}) {
  taskCount += 1;
  const id = `task_${taskCount}`;
  const entry = await runScheduledTask({
    task: { id, name: 'Weather', code },
    taskRoot,
    runId: 'run_1',
    executionEnabled: true,
    debugLog: () => {},
    ...options,
  });
  // A refused run gives a result without logs or files. The cast hides that from the type, so a
  // test that switches execution off must look only at the fields of the refusal.
  return { ...(entry as TaskRunEntry), folder: join(taskRoot, 'scheduled-tasks-output', id, 'output') };
}

// The trailing comment in the second script would swallow the end of the generated function if no
// line break followed the code. The third shows that only null and undefined count as returning
// nothing: false is still stored.
test.each([
  ["return 'hello'", 'latest.txt', 'hello'],
  ['return { a: 1 } // the end', 'latest.json', '{\n  "a": 1\n}'],
  ['return false', 'latest.json', 'false'],
])('what `%s` returns is kept', async (code, name, content) => {
  // The contents are plain ASCII, so their length in characters equals their size in bytes.
  const { folder, ...entry } = await run(code);
  expect(entry).toMatchObject({
    status: 'success',
    error: null,
    triggeredBy: 'schedule',
    outputBytes: content.length,
    outputFiles: [{ name, bytes: content.length, source: 'auto-return' }],
    outputPreview: content,
  });
  expect(await readFile(join(folder, name), 'utf8')).toBe(content);
});

test('a script writes, reads and lists its files, and finds them again', async () => {
  // The file is written twice, first as 900 two-byte letters, which makes the 1800 bytes in the
  // log, then from an ArrayBuffer, which must arrive as its bytes and not as JSON. The slash
  // becomes %2F because the whole name is encoded as one part of the address.
  const { folder, ...entry } = await run(
    `
    kestrelbay.write('data.json', { a: 1 });
    const { url, path: file, bytes } = await kestrelbay.write('reports/today.md', 'é'.repeat(900));
    const { buffer } = new TextEncoder().encode('new');
    kestrelbay.write('reports/today.md', buffer);
    for (const name of ['../x', 'a..b.txt', '/x', '']) {
      try { kestrelbay.write(name, ''); } catch (error) { console.warn(error.message); }
    }
    console.log(url, path.basename(file), bytes, kestrelbay.read('gone'), kestrelbay.read('reports/today.md'));
    return kestrelbay.listOutputs();
  `,
    { outputUrlBase: 'http://localhost:1/out' },
  );
  expect(entry.logs.map(({ level, text }) => `${level}: ${text}`)).toEqual([
    'warn: kestrelbay.write: unsafe filename "../x"',
    'warn: kestrelbay.write: unsafe filename "a..b.txt"',
    'warn: kestrelbay.write: unsafe filename "/x"',
    'warn: kestrelbay.write: unsafe filename ""',
    'log: http://localhost:1/out/reports%2Ftoday.md today.md 1800 null new',
  ]);
  expect(entry.outputFiles.map(({ name }) => name)).toEqual([
    'data.json',
    'reports/today.md',
    'reports/today.md',
    'latest.json',
  ]);
  // The first preview that is not null stays. data.json was given as an object and has none, so
  // the first text of today.md supplies it, cut from 900 to 800 letters; the later writes change
  // nothing.
  expect(entry.outputPreview).toBe('é'.repeat(800));
  // readdir also shows names with a leading dot, so a temporary file left over from a write would
  // turn up here.
  expect((await readdir(folder)).sort()).toEqual(['data.json', 'latest.json', 'reports']);
});

test.each([
  ['new Response("picture")', 'This Response has no JSON form: give its text or its bytes'],
  ['{ page: fetch("data:,text") }', 'This Promise has no JSON form: give its text or its bytes'],
])('a script is not told that `%s` is stored', async (content, error) => {
  // In a direct write the conversion fails before anything touches the disk, and the script ends
  // with that error. The promise sits one level down because the check must reach nested values
  // too.
  expect(await run(`kestrelbay.write('a.png', ${content})`)).toMatchObject({ status: 'error', error });
  // As a return value the same content costs the task only its file: the script has already run,
  // so the failure becomes a warning.
  const { outputFiles, logs } = await run(`return ${content}`);
  expect(outputFiles).toEqual([]);
  expect(logs).toMatchObject([{ level: 'warn', text: expect.stringContaining(error) }]);
});

test('logs are kept within their limits', async () => {
  const { logs } = await run(`
    const circle = {}; circle.self = circle;
    console.error('a', { b: 1 }, undefined, circle, new Error('c'));
    for (let count = 0; count < 600; count += 1) kestrelbay.log('x'.repeat(5000));
  `);
  // 601 entries are logged, one from the console and 600 from the loop. The first 500 are kept, so
  // the last one comes from the loop.
  expect(logs).toHaveLength(500);
  // undefined has no JSON and becomes an empty text, hence the two spaces. The circle cannot be
  // turned into JSON and falls back to String.
  expect(logs[0]).toMatchObject({ level: 'error', text: 'a {"b":1}  [object Object] Error: c' });
  expect(logs[499]?.text).toBe(`${'x'.repeat(4000)}… [truncated]`);
});

test('a failure names the line of the script', async () => {
  const { folder: _, ...entry } = await run("const a = 1;\nthrow new Error('boom');");
  expect(entry).toMatchObject({ status: 'error', error: 'boom', outputFiles: [] });
  expect(entry.logs).toMatchObject([
    { level: 'error', text: expect.stringMatching(/^Error: boom\n.*task:2:7/) },
  ]);
});

// The status is read from the beginning of the error text, which is why a script's own "task timed
// out…" counts as a timeout. A script that exits by itself sends no outcome, so its exit code has
// to explain the end.
test.each([
  ['const = 1', 'error', /^compile error: /],
  ["throw 'plain'", 'error', /^plain$/],
  ["throw new Error('task timed out waiting')", 'timeout', /waiting/],
  ['process.exit(3)', 'error', /ended early \(code 3\)/],
  ["await fetch('http://127.0.0.1:1')", 'error', /^fetch failed: .*(ECONNREFUSED|bad port)/],
  ["await kestrelbay.llm('hi')", 'error', /^kestrelbay\.llm is not configured for this run$/],
])('`%s` ends as %s', async (code, status, error) => {
  expect(await run(code)).toMatchObject({ status, error: expect.stringMatching(error) });
});

// The pause gives the rejection time to be reported before the outcome is sent, since the runner
// drops every message after that.
test('what fails beside the script does not end it', async () => {
  const { status, logs } = await run(`
    void Promise.reject(new Error('forgotten'));
    await new Promise((resolve) => setTimeout(resolve, 1));
  `);
  expect([status, logs[0]?.text]).toEqual(['success', expect.stringContaining('forgotten')]);
});

// The endless loop blocks the child's own event loop, so the limit has to come from the runner's
// clock and the end from a kill of the whole process tree. The script logs the grandchild's id
// before the loop so that the test can look for it.
test('a script that never ends is ended, with what it has started, and stops nobody else', async () => {
  const entry = await run(
    `
    const child = require('node:child_process').spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)']);
    console.log(child.pid);
    for (;;);
  `,
    { timeoutMs: 3000 },
  );
  expect(entry).toMatchObject({ status: 'timeout', error: 'task timed out after 3000ms' });
  // Signal 0 sends nothing and only asks whether the process exists; kill throws once it is gone.
  // The end takes a moment, so the test polls.
  const isAlive = () => {
    try {
      return process.kill(Number(entry.logs[0]?.text), 0);
    } catch {
      return false;
    }
  };
  await expect.poll(isAlive).toBe(false);
});

test('nothing runs without a plain yes', async () => {
  const refused = { code: 'V1_EXECUTION_DISABLED', disabled: true };
  // The explicit undefined replaces the `true` that `run` sets and then takes the runner's
  // default, which is false.
  for (const executionEnabled of [false, 'true', 1, undefined]) {
    expect(await run('return 1', { executionEnabled: executionEnabled as boolean })).toMatchObject(refused);
  }
});

test("a script knows none of the application's secrets, and reaches its API", async () => {
  process.env.A_PROVIDER_KEY = 'secret';
  const router = Router().get('/todos', (_req, res) => void res.json({ todos: ['milk'] }));
  const { url } = await startTestServer(router);
  process.env.PORT = new URL(url).port;
  // A key that got through would be appended and make "milksecret".
  const { outputPreview } = await run(`
    const address = 'http://localhost:' + process.env.PORT + '/api/todos';
    const { todos } = await (await fetch(address)).json();
    return todos[0] + (process.env.A_PROVIDER_KEY ?? '');
  `);
  delete process.env.PORT;
  delete process.env.A_PROVIDER_KEY;
  expect(outputPreview).toBe('milk');
});

test('a script tells the time by the clock that its schedule follows', async () => {
  // The runner passes TZ on when it starts the child, so it must be set before the run. Tokyo is
  // nine hours ahead of UTC, and the offset counts the other way: -540 minutes.
  vi.stubEnv('TZ', 'Asia/Tokyo');
  const { outputPreview } = await run('return String(new Date().getTimezoneOffset())');
  vi.unstubAllEnvs();
  expect(outputPreview).toBe('-540');
});

// The answer is checked on both paths: a request to the API carries it in a header, a model call
// gets it from the runner around the call. A manual run therefore returns "truetrue", a scheduled
// one "falsefalse".
test.each([
  ['manual', true],
  ['schedule', false],
] as const)('what a %s run costs is counted as started by hand: %s', async (triggeredBy, isByHand) => {
  const router = Router().get('/starter', (_req, res) => void res.json(isStartedByHand()));
  const { url } = await startTestServer(serveTo('everybody', router));
  process.env.PORT = new URL(url).port;
  const { outputPreview } = await run(
    `
    const answer = await fetch('http://localhost:' + process.env.PORT + '/api/starter');
    return (await answer.text()) + (await kestrelbay.llm(''));
  `,
    { triggeredBy, llm: async () => String(isStartedByHand()) },
  );
  delete process.env.PORT;
  expect(outputPreview).toBe(`${isByHand}${isByHand}`);
});

test('a script asks the models', async () => {
  const requests: MemoRequest[] = [];
  const failures = [new NoTextError('no-credit', 'No credit'), new NoTextError('empty', 'No text')];
  let loaded: string | null = null;
  const asked: unknown[] = [];
  const helpers = createTaskLLMHelpers({
    settingsManager: { getSettings: () => ({ lumoraLocalBaseModel: 'SMALL' }) as never },
    debugLog: () => {},
    async writeMemo(request) {
      requests.push(request);
      // The second request meets the first failure and the third the second, hence the 2.
      if (requests.length > 1) throw failures[requests.length - 2];
      return { memo: 'Sunny.', provider: 'openai', model: 'gpt-5.4' };
    },
    localInference: {
      getStatus: async () => ({ loaded: loaded !== null }) as never,
      listModels: async () => [{ filename: 'big.gguf' }, { filename: 'small.gguf' }] as never,
      loadModel: async (filename) => {
        loaded = filename;
        return {} as never;
      },
      simpleGenerate: async (prompt, maxTokens) => {
        asked.push([prompt, maxTokens]);
        // The loaded file's name serves as the model's answer, so the output shows which model was
        // chosen: small.gguf by the setting, although big.gguf comes first.
        return loaded;
      },
    },
  });
  const { outputPreview, error } = await run(
    `
    const texts = [await kestrelbay.llm('Weather?', { provider: 'openai' })];
    for (const ask of [kestrelbay.llm, kestrelbay.llm]) texts.push(await ask().catch(({ message }) => message));
    return [...texts, await kestrelbay.localLLM('Hi', { maxTokens: 0 })].join('|');
  `,
    helpers,
  );
  expect(error).toBeNull();
  expect(outputPreview).toBe(
    'Sunny.|kestrelbay.llm failed: No credit|kestrelbay.llm: the model returned an empty response|small.gguf',
  );
  // The script's limit of 0 has become the default of 300.
  expect(asked).toEqual([['Hi', 300]]);
  expect(requests[0]).toEqual({
    messages: [{ role: 'user', content: 'Weather?' }],
    targetGenus: 'openai',
    skipKeystones: true,
    feature: 'scheduled-task',
    signal: expect.any(AbortSignal),
  });
});

test('a model writes no longer than the task that has asked it runs', async () => {
  const stop = new AbortController();
  let writing: AbortSignal | undefined;
  // The run is stopped from within the question, so the model is surely being asked at that
  // moment. Its promise never settles, which leaves the signal as the only way to end the writing.
  const localLLM: RunOptions['localLLM'] = (_prompt, _options, signal) => {
    writing = signal;
    stop.abort();
    return new Promise(() => {});
  };
  const entry = await run("return await kestrelbay.localLLM('Hi')", { signal: stop.signal, localLLM });
  expect(entry).toMatchObject({ status: 'error' });
  // The run resolves as soon as it is stopped, but the model's signal is aborted only when the
  // process has closed, so this may come later.
  await expect.poll(() => writing?.aborted).toBe(true);
});
