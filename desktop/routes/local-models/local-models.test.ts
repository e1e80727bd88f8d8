/*
 * Runs the routes for local models on a test server, with the real inference module over a
 * temporary folder and a small HTTP server in place of the hub. A download goes from the route
 * through the engine to that hub, and is judged by its events and by the files it leaves. The
 * tests share the folder, the settings and `hubState`, which are reset before each one, so they
 * must not run at the same time. The later tests cover listing, deleting, loading, tools and the
 * model policy.
 */
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { startTestServer } from '../../server/test-server.js';
import { createDefaultSettings } from '../../settings/default-settings.js';
import { startOnOneThread } from '../../testing/small-model.js';
import { createTestErrands } from '../../utils/jobs/errands/test-errands.js';
import { createLocalInference } from '../../utils/models/local-models/local-inference.js';
import { createLocalModelRoutes } from './index.js';

const modelsDir = await mkdtemp(join(tmpdir(), 'models-'));
const localInference = createLocalInference(() => {}, modelsDir, { startRuntime: startOnOneThread });
let settings = createDefaultSettings('');
const errands = createTestErrands();
const api = await startTestServer(
  createLocalModelRoutes({
    debugLog: () => {},
    errands,
    localInference,
    visionSidecar: null,
    getBuiltInTools: () => [
      { name: 'web-search', description: 'Searches' },
      { name: 'todo-add' },
      { name: 'run_command' },
    ],
    // Only what it is summed up from.
    getUsageLog: () => ({ listEntries: async () => [] }) as never,
    settingsManager: {
      // Read at each call, so that the running server sees the settings that `beforeEach` puts in.
      // Both ways of saving put a new object in place of the old one, and the tests of refusals
      // rely on that.
      getSettings: () => settings,
      saveSettings: async (changes: object) => (settings = { ...settings, ...changes }),
      changeSettings: async (change: (stored: typeof settings) => object) =>
        (settings = { ...settings, ...change(settings) }),
    } as never,
  }),
);

/** Plays the hub: it has one model, and another whose download never ends. */
const WEIGHTS = Buffer.alloc(12 * 1024 ** 2, 'GGUF');
/**
 * 6 MiB of 12, which is why a download that broke off is expected to have `receivedMB: 6`.
 */
const HALF = WEIGHTS.length / 2;
const SOUND = { weights: WEIGHTS, isSilent: false, breaksOff: false };
/**
 * A copy, as tests change it in place; `SOUND` keeps the values to go back to.
 */
const hubState = { ...SOUND };
const hub = createServer((req, res) => {
  const path = req.url ?? '';
  const { weights, isSilent, breaksOff } = hubState;
  // The request stays open without an answer, not even headers.
  if (isSilent) return;
  // Any other repository gets the 404 below. The tag is compared with its case: only one that ends
  // in `SLOW` leads to the file that never ends.
  if (path.startsWith('/v2/org/Owl-GGUF/manifests/')) {
    res.end(JSON.stringify({ ggufFile: { rfilename: path.endsWith('SLOW') ? 'slow.gguf' : 'owl.gguf' } }));
  } else if (path.includes('.gguf') && !(breaksOff && req.headers.range)) {
    // `bytes=6291456-` gives the second half, and no range gives the whole file. While `breaksOff`
    // is set, requests with a range do not get here but end as 404, so the engine cannot mend the
    // break within the same download.
    const [, from = 0] = /bytes=(\d+)-/.exec(req.headers.range ?? '') ?? [];
    const part = weights.subarray(Number(from));
    // The length is that of the part, but the linked size and hash are those of the whole file.
    // Other weights thus get another etag, even when a download asks for the rest only.
    res.writeHead(req.headers.range ? 206 : 200, {
      'content-length': part.length,
      'x-linked-size': weights.length,
      'x-linked-etag': `"${createHash('sha256').update(weights).digest('hex')}"`,
    });
    // The slow file lacks one byte of its promised length and is not ended, so its reader keeps
    // waiting. A break sends half, then waits 100 ms before it cuts the connection, to let those
    // bytes arrive.
    if (req.method === 'HEAD') res.end();
    else if (path.includes('slow')) res.write(part.subarray(1));
    else if (breaksOff) res.write(part.subarray(0, HALF), () => setTimeout(() => res.destroy(), 100));
    else res.end(part);
  } else {
    res.writeHead(404).end();
  }
});
// The port is picked by the system, and is known only once the server listens.
await once(hub.listen(0, '127.0.0.1'), 'listening');
const hubUrl = `http://127.0.0.1:${(hub.address() as AddressInfo).port}`;
vi.stubEnv('MODEL_ENDPOINT', hubUrl);

afterAll(async () => {
  // Slow and silent answers may still be open, and `close` alone would wait for them.
  hub.closeAllConnections();
  hub.close();
  await rm(modelsDir, { recursive: true });
});
beforeEach(async () => {
  for (const name of await readdir(modelsDir)) await rm(join(modelsDir, name));
  settings = createDefaultSettings('');
  // Covers all three fields, so no test inherits a hub that is silent or breaks off.
  Object.assign(hubState, SOUND);
});

const listFiles = async () => (await readdir(modelsDir)).sort();

async function download(body: object) {
  const response = await api.request('/local-models/download', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });
  // `text()` waits for the end of the stream, so this helper returns after the download is over.
  // Events are split at the blank line between them, and each loses its `data: ` before it is
  // parsed.
  const lines = (await response.text()).split('\n\n').filter(Boolean);
  return lines.map((line) => JSON.parse(line.replace(/^data: /, '')));
}

test('a model is downloaded under a name that tells where it is from', async () => {
  const events = await download({ modelUri: 'hf:org/Owl-GGUF:Q4_0' });
  // The name comes from the address and not from the hub, which calls the file `owl.gguf`:
  // `org/Owl-GGUF` with `Q4_0` becomes `hf_org_Owl.Q4_0.gguf`.
  expect(events.at(-1)).toEqual({ type: 'done', filename: 'hf_org_Owl.Q4_0.gguf', vision: false });
  expect(events.at(-2)).toMatchObject({ type: 'progress', phase: 'model', percent: 100 });
  expect(WEIGHTS.equals(await readFile(join(modelsDir, 'hf_org_Owl.Q4_0.gguf')))).toBe(true);

  // Fetched through the engine directly, without the route. The file is named after the model, and
  // the list then tells `vision: true` for it.
  await localInference.downloadMmproj(
    `${hubUrl}/org/Owl-GGUF/resolve/main/mmproj-F16.gguf`,
    'hf_org_Owl.Q4_0.gguf',
  );
  expect(await listFiles()).toEqual(['hf_org_Owl.Q4_0.gguf', 'hf_org_Owl.Q4_0.gguf.mmproj.gguf']);
  expect(await api.get('/local-models/list')).toMatchObject({
    body: { models: [{ filename: 'hf_org_Owl.Q4_0.gguf', sizeMB: 12, vision: true, isLoaded: false }] },
  });
});

test('a download ends with its caller, and leaves nothing behind', async () => {
  const caller = new AbortController();
  const response = await api.request('/local-models/download', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ modelUri: 'hf:org/Owl-GGUF:SLOW' }),
    signal: caller.signal,
  });
  // The first download must have its file before the second one asks, or there would be nothing to
  // collide with.
  await vi.waitUntil(async () => (await listFiles()).length > 0);
  // The tag differs only in case, and still counts as the same file.
  expect(await download({ modelUri: 'hf:org/Owl-GGUF:slow' })).toEqual([
    { type: 'error', error: 'This file is already being downloaded.' },
  ]);
  caller.abort();
  await expect(response.text()).rejects.toThrow();
  // Tidying up goes on after the caller has left, so the folder is polled. A stop removes the
  // unfinished file, whereas a broken connection keeps it, as a later test shows.
  await vi.waitUntil(async () => (await listFiles()).length === 0);
});

test('a download that a window has started goes on without it, until the user stops it', async () => {
  // With `respond-async` the answer is a 202 at once and no stream, so there is no caller whose
  // leaving could end the download. It is stopped by the name of its errand, which must match the
  // one in the route.
  const { status } = await api.request('/local-models/download', {
    method: 'POST',
    headers: { 'content-type': 'application/json', prefer: 'respond-async' },
    body: JSON.stringify({ modelUri: 'hf:org/Owl-GGUF:SLOW' }),
  });
  expect(status).toBe(202);
  await vi.waitUntil(async () => (await listFiles()).length > 0);
  errands.stop('model-download');
  await vi.waitUntil(async () => (await listFiles()).length === 0);
});

/**
 * As long as `WEIGHTS`, so that the size cannot give the new version away; the hash in the etag
 * differs.
 */
const NEWER = Buffer.alloc(WEIGHTS.length, 'GGML');
test.each([
  ['from where it stopped', WEIGHTS],
  ['from the beginning when the hub has another version by now', NEWER],
])('a download that broke off goes on %s', async (_, weights) => {
  const modelUri = 'hf:org/Owl-GGUF:Q4_0';
  hubState.breaksOff = true;
  expect((await download({ modelUri })).at(-1)).toMatchObject({ type: 'error' });
  // What is unfinished has its own list, and must not be offered as a model.
  expect(await api.get('/local-models/list')).toMatchObject({ body: { models: [] } });
  const filename = 'hf_org_Owl.Q4_0.gguf.part';
  expect(await api.get('/local-models/unfinished')).toMatchObject({
    body: { downloads: [{ filename, modelUri, receivedMB: 6, totalMB: 12 }] },
  });

  Object.assign(hubState, { breaksOff: false, weights });
  const [first] = await download({ modelUri });
  // The first event tells where the download begins: at 6291456 bytes if the hub still has the
  // same weights, at 0 if they have changed. Going on with the old half would mix two versions in
  // one file.
  expect(first.downloadedSize).toBe(weights === WEIGHTS ? HALF : 0);
  expect(weights.equals(await readFile(join(modelsDir, 'hf_org_Owl.Q4_0.gguf')))).toBe(true);
  expect(await listFiles()).toEqual(['hf_org_Owl.Q4_0.gguf']);
});

test('what is left of downloads can be removed', async () => {
  hubState.breaksOff = true;
  await download({ modelUri: 'hf:org/Owl-GGUF:Q4_0' });
  await writeFile(join(modelsDir, 'old.gguf.ipull'), 'from another program');
  const { downloads } = (await api.get('/local-models/unfinished')).body;
  // One is the `.part` of the broken download, the other the `.ipull` file written by hand: both
  // endings count as unfinished.
  expect(downloads).toHaveLength(2);
  for (const { filename } of downloads) await api.delete(`/local-models/unfinished/${filename}`);
  expect(await listFiles()).toEqual([]);
});

test('a download that was stopped before the hub has said a word can begin anew', async () => {
  hubState.isSilent = true;
  const caller = new AbortController();
  const response = await api.request('/local-models/download', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ modelUri: 'hf:org/Owl-GGUF:Q4_0' }),
    signal: caller.signal,
  });
  caller.abort();
  await expect(response.text()).rejects.toThrow();
  hubState.isSilent = false;
  // Tried again and again, because the stopped download may hold its file for a moment longer, and
  // the new one would be told that it is already being downloaded.
  await vi.waitFor(async () =>
    expect((await download({ modelUri: 'hf:org/Owl-GGUF:Q4_0' })).at(-1)).toMatchObject({ type: 'done' }),
  );
});

test('what the hub does not have, and what leads elsewhere, is told', async () => {
  // The hub is asked only after the stream has begun, so this failure is an event. The two
  // addresses below are refused before that, and get a 400 with a code.
  expect(await download({ modelUri: 'hf:org/Frog-GGUF:Q4_0' })).toEqual([
    { type: 'error', error: expect.stringContaining('does not exist') },
  ]);
  expect(await api.post('/local-models/download', { modelUri: `${hubUrl}/owl.gguf` })).toMatchObject({
    status: 400,
    body: { code: 'MODEL_URI_NOT_HF' },
  });
  const mmprojUri = 'https://elsewhere.example/mmproj.gguf';
  expect(
    await api.post('/local-models/download', { modelUri: 'hf:org/Owl-GGUF:Q4_0', mmprojUri }),
  ).toMatchObject({
    status: 400,
    body: { code: 'MMPROJ_URL_HOST_NOT_ALLOWED' },
  });
});

test('the parts of a large model are one entry, and go together', async () => {
  // Of these, only `B.gguf` and `a.gguf` are models to list. The projector next to `a.gguf` shows
  // up as its `vision`, and the rest is passed over.
  const names = ['B.gguf', 'a.gguf', 'a.gguf.mmproj.gguf', 'mmproj-F16.gguf', 'notes.txt', 'c.gguf.ipull'];
  const parts = ['hf_org_Big-00002-of-00003.gguf', 'hf_org_Big-00001-of-00003.gguf'];
  for (const name of [...names, ...parts]) await writeFile(join(modelsDir, name), 'no header');
  const { body } = await api.get('/local-models/list');
  // `splitParts` counts the files that are there, 2, and not the 3 that their names speak of. The
  // entry goes by its first part, though that was written last.
  expect(body.models).toMatchObject([
    {
      filename: parts[1],
      name: 'Big',
      splitParts: 2,
      splitFiles: [parts[1], parts[0]],
      architecture: 'unknown',
    },
    { filename: 'B.gguf', name: 'B', splitParts: 1, vision: false, parameterCount: null },
    { filename: 'a.gguf', name: 'a', vision: true },
  ]);

  // Naming the second part removes both. A file that is gone counts as deleted, and the path with
  // `../` ends up at the `B.gguf` inside the folder.
  for (const name of [parts[0]!, 'a.gguf', 'gone.gguf', encodeURIComponent('../B.gguf')]) {
    expect(await api.delete(`/local-models/${name}`)).toEqual({ status: 200, body: { success: true } });
  }
  expect(await listFiles()).toEqual(['a.gguf.mmproj.gguf', 'c.gguf.ipull', 'mmproj-F16.gguf', 'notes.txt']);
  expect(await api.delete('/local-models/notes.txt')).toMatchObject({ status: 400 });
});

test('the status tells what the machine has, and a damaged model is refused with the reason', async () => {
  // Where there is no graphics card, the engine need not start for it.
  expect(await api.get('/local-models/status')).toMatchObject({
    body: { loaded: false, memoryMB: expect.any(Number), loadLocalModelOnStartup: false },
  });
  // The second has the head of a model, and nothing in it.
  for (const content of ['no header', Buffer.from('GGUF\x03'.padEnd(1024, '\0'))]) {
    await writeFile(join(modelsDir, 'damaged.gguf'), content);
    expect(await api.post('/local-models/load', { filename: 'damaged.gguf' })).toMatchObject({
      status: 500,
      body: { error: expect.stringContaining('GGUF') },
    });
  }
  // The failed loads have started the engine but left no model in it.
  expect(await api.get('/local-models/status')).toMatchObject({
    body: { initialized: true, loaded: false, modelName: null, gpuLayers: 0 },
  });
  expect(await api.post('/local-models/load', {})).toMatchObject({ status: 400 });
  expect(await api.post('/local-models/unload')).toMatchObject({ status: 200 });
});

test('the user chooses which tools local models may call', async () => {
  const choose = (tools: unknown) => api.post('/local-models/tools', { tools });
  const enabled = async () => {
    const { body } = await api.get('/local-models/tools');
    return body.tools.map((tool: { name: string; enabled: boolean }) => `${tool.name} ${tool.enabled}`);
  };
  // `run_command` is not even offered, and so is not counted when it is chosen below. Without a
  // choice, the web search is on.
  expect(await enabled()).toEqual(['web-search true', 'todo-add false']);
  expect(await choose(['todo-add', 'run_command'])).toMatchObject({ body: { count: 1, maxTools: 20 } });
  expect(await enabled()).toEqual(['web-search false', 'todo-add true']);
  // Of 25 names, the first limit to apply is `maxTools`, which leaves 20.
  expect(await choose(Array.from({ length: 25 }, (_, index) => `tool-${index}`))).toMatchObject({
    body: { count: 20 },
  });
  expect(await choose('all')).toMatchObject({ status: 400 });
});

test('the recommended models name the file that their download will make', async () => {
  const { body } = await api.get('/local-models/recommended');
  // The number and order of the recommended models are fixed here, so a change to that list needs
  // one here too.
  expect(body.models).toHaveLength(7);
  expect(body.models[1]).toMatchObject({
    vision: true,
    expectedFilename: 'hf_unsloth_Qwen3-VL-8B-Instruct.Q4_K_M.gguf',
  });
  // `visionSidecar` is null in this setup, hence no runtime to tell of or to download.
  expect(await api.get('/local-models/vision-runtime/status')).toMatchObject({ body: { available: false } });
  expect(await api.post('/local-models/vision-runtime/download')).toMatchObject({ status: 400 });
});

test('background work moves between this machine and the cloud, and remembers its models', async () => {
  // Empty files will do, as routing goes by their names and loads nothing.
  for (const name of ['a.gguf', 'b.gguf']) await writeFile(join(modelsDir, name), '');
  const switchTo = async (mode: unknown) => (await api.post('/model-policy/mode', { mode })).body;
  const modelOf = async (key: string) => {
    const { body } = await api.get('/model-policy/routing');
    return body.functions.find((row: { key: string }) => row.key === key).model;
  };

  expect(await switchTo('local')).toEqual({ mode: 'local', applied: 'local' });
  // No model was chosen yet, so one of the two files is taken. The choice of `b.gguf` below must
  // outlast the switch to the cloud and back.
  expect(await modelOf('ideaMiner')).toBe('local:a.gguf');
  expect(await api.post('/model-policy/function', { key: 'ideaMiner', model: 'local:b.gguf' })).toEqual({
    status: 200,
    body: { key: 'ideaMiner', model: 'local:b.gguf', mode: 'local' },
  });
  await switchTo('cloud');
  expect(settings).toMatchObject({ useLocalProcessing: false });
  expect(await modelOf('ideaMiner')).not.toContain('local:');
  await switchTo('local');
  expect(await modelOf('ideaMiner')).toBe('local:b.gguf');
  // One function in the cloud while the mode is local makes it `hybrid`, a mode that is told but
  // cannot be set, as the next test shows.
  const pinned = await api.post('/model-policy/function', { key: 'timeline', model: 'gpt-5' });
  expect(pinned.body.mode).toBe('hybrid');
});

test.each([
  ['function', { key: 'frogs' }, 400, 'Unknown function "frogs".'],
  [
    'function',
    { key: 'profileProse', model: 'local:*' },
    409,
    '"Profile prose" does not read the resolver yet',
  ],
  ['defaults', { localModel: 'gpt-5' }, 400, 'The local default must be a local model.'],
  ['defaults', { localModel: 'local:a', cloudModel: 'local:a' }, 400, 'The cloud default must be'],
  ['defaults', { localModel: '', cloudModel: '' }, 400, 'Nothing to set'],
  ['mode', { mode: 'hybrid' }, 400, 'Hybrid describes a mixed configuration'],
  ['mode', {}, 400, 'Unknown mode "undefined". Expected "local" or "cloud".'],
])('%s %j is refused, and nothing is saved', async (route, body, status, error) => {
  // Compared by identity at the end: any save makes a new object, so even one that stores the same
  // values would be noticed.
  const before = settings;
  const answer = await api.post(`/model-policy/${route}`, body);
  expect(answer).toMatchObject({ status, body: { error: expect.stringContaining(error) } });
  expect(settings).toBe(before);
});

// A missing or zero number of hours falls back to 24; others are held between 1 and 168, so 500
// becomes 168 and -5 becomes 1.
test.each([
  ['', 24],
  ['?hours=0', 24],
  ['?hours=500', 168],
  ['?hours=-5', 1],
])('decisions%s span %i hours', async (query, windowHours) => {
  const { body } = await api.get(`/model-policy/decisions${query}`);
  expect(body).toMatchObject({ windowHours, entries: [], byFeature: {} });
});
