/*
 * Runs the acquisition of a model and the embedding of texts in real child processes and a real
 * thread, with a tiny model in place of a download. The scripts are first built into a temporary
 * folder, which the first two tests share, each with a cache of its own. The other tests give
 * `waitForAcquisitionProcess` small programs through `node -e`, to see how it judges their output
 * and exit, and that it leaves none of them running.
 */
import { type ChildProcess, type SpawnOptions, spawn } from 'node:child_process';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { build } from 'vite';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { acquireModelInIsolatedProcess, waitForAcquisitionProcess } from './acquisition-process.js';
import { ACQUISITION_PROGRESS_PREFIX, ACQUISITION_RESULT_PREFIX } from './acquisition-protocol.js';
import { EMBEDDING_MODEL } from './embedding-model.js';
import { createEmbeddingProvider } from './embedding-provider.js';
import { openExtractorInThread } from './embedding-thread.js';
import { tinyModelFiles } from './tiny-model.js';

// Beside the packages, which the built script has to find.
const root = join(import.meta.dirname, '../../../..');
/**
 * Set by `beforeAll`, so only hooks and tests may read it, not code that runs while the file
 * loads.
 */
let outDir: string;

beforeAll(async () => {
  outDir = await mkdtemp(join(root, 'node_modules', '.embedding-test-'));
  await build({
    configFile: false,
    logLevel: 'error',
    build: {
      ssr: true,
      outDir,
      rollupOptions: {
        input: {
          script: join(import.meta.dirname, 'embedding-acquisition-process.ts'),
          worker: join(import.meta.dirname, 'embedding-worker.ts'),
          model: join(import.meta.dirname, 'tiny-model.ts'),
        },
        output: { entryFileNames: '[name].js' },
      },
    },
  });
  // Written after the build, as Vite by default empties an output folder inside its root. It
  // imports `model.js`, which is why the entries keep plain names.
  await writeFile(
    join(outDir, 'hub.js'),
    `import { createFakeHub } from './model.js'; globalThis.fetch = createFakeHub();`,
  );
});
afterAll(() => rm(outDir, { recursive: true }));

test('a provider that may download gets the model through a process of its own', async () => {
  const children: ChildProcess[] = [];
  // `--import` loads the fake hub before the script runs, so `fetch` is already replaced when the
  // download begins.
  const startProcess = (program: string, args: string[], options: SpawnOptions) => {
    const child = spawn(program, ['--import', join(outDir, 'hub.js'), ...args], options);
    children.push(child);
    return child;
  };
  const provider = createEmbeddingProvider({
    cacheDir: join(outDir, 'cache'),
    allowRemoteModels: true,
    acquireModel: (request) =>
      acquireModelInIsolatedProcess(request, {
        startProcess,
        scriptPath: join(outDir, 'script.js'),
        // Would end the child with an error if it got there.
        environment: { ...process.env, NODE_OPTIONS: '--no-such-option' },
      }),
  });
  expect(await provider.embed('tea')).toHaveLength(384);
  // One child, which ended by itself without an error. Had `NODE_OPTIONS` reached it, Node.js
  // would have refused to start.
  expect(children.map(({ exitCode }) => exitCode)).toEqual([0]);
});

test('texts are embedded in a thread of its own, which tells what went wrong', async () => {
  const cacheDir = join(outDir, 'thread-cache');
  const open = () => openExtractorInThread(cacheDir, { scriptPath: join(outDir, 'worker.js') });
  for (const [name, content] of Object.entries(tinyModelFiles)) {
    const path = join(cacheDir, EMBEDDING_MODEL, name);
    await mkdir(dirname(path), { recursive: true });
    // Only the model itself is damaged, so the failure comes from loading it, not from a file that
    // is absent.
    await writeFile(path, name.endsWith('.onnx') ? 'damaged' : content);
  }
  await expect(open()).rejects.toThrow(/protobuf/i);
  // The same folder is mended and opened again: an earlier failure must not stick.
  await writeFile(
    join(cacheDir, EMBEDDING_MODEL, 'onnx/model_quantized.onnx'),
    tinyModelFiles['onnx/model_quantized.onnx']!,
  );
  const extract = await open();
  const options = { pooling: 'mean', normalize: true } as const;
  // All three are asked for at once, so an answer given to the wrong request would show: "tea"
  // must differ from the other two, which this model does not tell apart.
  const vectors = await Promise.all(['tea', 'garden', 'gardens'].map((text) => extract(text, options)));
  expect(vectors[0]).toHaveLength(384);
  expect(vectors[1]).not.toEqual(vectors[0]);
  expect(vectors[2]).toEqual(vectors[1]);
});

const success = `${ACQUISITION_RESULT_PREFIX}{"ok":true}`;
// What the child does, its code, the expected message and, for the one that hangs, a short time
// limit. The others get a minute, so that the limit cannot be what ends them. In the last row, 300
// letters and a line feed make 301 bytes, one more than allowed, and the interval keeps the child
// alive until it is ended.
test.each([
  ['prints nothing', '', 'returned an invalid bounded result'],
  ['prints two results', `console.log('${success}\\n${success}')`, 'returned an invalid bounded result'],
  ['prints a broken result', `console.log('${ACQUISITION_RESULT_PREFIX}{')`, 'returned invalid JSON'],
  [
    'reports a failure',
    `console.log('${ACQUISITION_RESULT_PREFIX}{"ok":false,"error":"offline"}')`,
    'offline',
  ],
  ['fails after its result', `console.log('${success}'); process.exitCode = 1`, 'exited with code 1'],
  ['is ended from outside', `console.log('${success}'); process.kill(process.pid)`, 'code null (SIGTERM)'],
  ['hangs', 'setInterval(() => {}, 1000)', 'timed out after 300ms', 300],
  ['writes too much', `console.error('x'.repeat(300)); setInterval(() => {}, 1000)`, 'exceeded 300 bytes'],
])('a child that %s fails and leaves no process behind', async (_, code, message, timeoutMs = 60_000) => {
  const child = spawn(process.execPath, ['-e', code], { stdio: ['ignore', 'pipe', 'pipe'] });
  // Listened for before the watching starts, so that the event cannot be missed.
  const closed = new Promise((resolve) => child.on('close', resolve));
  const watching = waitForAcquisitionProcess(child, { timeoutMs, maxOutputBytes: 300 });
  await expect(watching).rejects.toThrow(message);
  // A child left running would never close, and the test would run into its own time limit.
  await closed;
});

test('a child tells how far the download is', async () => {
  const code = [30, 100]
    .map((percent) => `console.log('${ACQUISITION_PROGRESS_PREFIX}${percent}');`)
    .join('');
  const child = spawn(process.execPath, ['-e', `${code} console.log('${success}')`]);
  const told: number[] = [];
  await waitForAcquisitionProcess(child, { onProgress: (percent) => told.push(percent) });
  // Only the last number is checked, as both lines may arrive in one piece of output.
  expect(told.at(-1)).toBe(100);
});

test('a cancelled acquisition ends the child', async () => {
  const child = spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)']);
  const closed = new Promise((resolve) => child.on('close', (_, signal) => resolve(signal)));
  // This signal is aborted from the start and fires no event any more, so its state has to be
  // looked at as well.
  const watching = waitForAcquisitionProcess(child, { signal: AbortSignal.abort(new Error('not now')) });
  await expect(watching).rejects.toThrow('not now');
  expect(await closed).toBe('SIGKILL');
});
