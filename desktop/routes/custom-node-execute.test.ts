/*
 * Tests how a custom node's manifest is carried out, by posting to the route and reading the
 * events it streams back. One server provides the data folder, and a second one serves only the
 * route under test, with tools that record their calls and give prepared answers. A test sets the
 * answers, writes the manifest to disk through start or run, and compares both the events and the
 * calls.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { readNdjson } from '#shared/values/ndjson.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../server/route-context.js';
import { startTestServer } from '../server/test-server.js';
import { createCustomNodeExecuteRoutes } from './custom-node-execute.js';

/** The whole server lends its folders; the tools are the test's own. */
const { host, profileDir } = await startTestServer();

let calls: [name: string, args: unknown][] = [];
/**
 * Not reset between tests, so a test whose manifest gets as far as calling a tool has to set its
 * own answers.
 */
let answers: Record<string, unknown[]> = {};
beforeEach(() => {
  calls = [];
});

/**
 * The cast hides that only three fields of the context are given. Should the route come to need
 * another one, the compiler will not tell, and it will be undefined here.
 */
const api = await startTestServer(
  createCustomNodeExecuteRoutes({
    KESTRELBAY_ROOT: host.dataRoot,
    debugLog: () => {},
    // A tool's last answer is also its answer to all later calls.
    createGlobalExecuteTool: () => async (name: string, args: JsonRecord) => {
      calls.push([name, args]);
      // Shifting uses up the prepared list, but its last entry stays, so a job answered with
      // "running" can be polled without end. A tool without answers returns undefined.
      const queue = answers[name] ?? [];
      return queue.length > 1 ? queue.shift() : queue[0];
    },
  } as unknown as RouteContext),
);

async function start(manifest: unknown, request: object = {}, signal?: AbortSignal): Promise<Response> {
  await mkdir(join(profileDir, 'custom-nodes', 'render'), { recursive: true });
  // The route gets only the folder name in its address and finds the manifest on disk, so it has
  // to be written before the request.
  await writeFile(join(profileDir, 'custom-nodes', 'render', 'node.json'), JSON.stringify(manifest));
  return api.request('/custom-node-execute/render', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(request),
    signal,
  });
}

async function run(manifest: unknown, request?: object): Promise<unknown[]> {
  const events = [];
  for await (const event of readNdjson((await start(manifest, request)).body!)) events.push(event);
  return events;
}

/**
 * A given section replaces the default one as a whole. A section given as undefined disappears
 * from the file, because JSON.stringify drops such keys; the test of a missing "until" depends on
 * this.
 */
const poll = (sections: JsonRecord = {}) => ({
  execution: {
    pattern: 'poll',
    start: {
      ...{ tool: 'begin', args: { size: '$input.size', note: '$upstream' }, argsFrom: 'input' },
      capture: { runId: '$.run_id' },
    },
    poll: { tool: 'look', args: { id: '$runId' }, intervalMs: 1 },
    until: { path: '$.status', equals: 'complete' },
    result: { tool: 'fetch', args: { id: '$runId', of: { name: '$input.name' } } },
    ...sections,
  },
});

test('a long job is started, watched and fetched with what is known of it', async () => {
  // The run id sits in JSON text inside "result", so that text must be parsed before "$.run_id"
  // can be captured. The log grows from poll to poll, and the second answer repeats the first.
  answers = {
    begin: [{ result: ' {"run_id": "r1"}' }],
    look: [
      { status: 'running', log: ['a', 'b'] },
      { status: 'running', log: ['a', 'b'] },
      { status: 'complete', log: ['a', 'b', 'c'] },
    ],
    fetch: ['a picture'],
  };
  const manifest = poll({ emitEvents: { path: '$.log' }, includeContext: 'auto' });
  const request = { args: { name: 'Bay', size: 3 }, _upstreamContext: 'a boat' };
  // The three polls carry seven log entries in total, but only a, b and c are sent, as entries
  // already seen are not repeated.
  expect(await run(manifest, request)).toEqual([
    {
      ...{ type: 'start', pattern: 'poll', runId: 'r1', timestamp: expect.any(String) },
      bindings: { upstream: 'a boat', runId: 'r1' },
    },
    ...['a', 'b', 'c'].map((data) => ({ type: 'progress', data })),
    { type: 'result', result: 'a picture' },
    { type: 'done' },
  ]);
  // "size" and "note" come from the manifest's own arguments, while "name" is there only through
  // argsFrom, which adds what the user has entered.
  expect(calls).toEqual([
    ['begin', { name: 'Bay', size: 3, note: 'a boat' }],
    ...[1, 2, 3].map(() => ['look', { id: 'r1' }]),
    ['fetch', { id: 'r1', of: { name: 'Bay' } }],
  ]);
});

// The tool answers with the text "1" and the condition asks for the number 1, so it is not met and
// polling goes on until the 20 ms are over. As the start tool returned no run_id, the start event
// has null as its runId.
test('a condition compares values of one type, and the job ends at its time limit', async () => {
  answers = { begin: [{}], look: [{ state: [{ code: '1' }] }] };
  const manifest = poll({
    poll: { tool: 'look', intervalMs: 1, maxDurationMs: 20 },
    until: { path: '$.state[0].code', in: [1, null] },
  });
  expect(await run(manifest)).toEqual([
    expect.objectContaining({ type: 'start', runId: null }),
    { type: 'error', error: 'Poll loop exceeded maxDurationMs (20ms)', code: 'POLL_TIMEOUT' },
  ]);
});

test('a job that nobody waits for any more is cancelled', async () => {
  answers = { begin: [{ run_id: 'r2' }], look: [{ status: 'running' }] };
  const reader = new AbortController();
  // The request resolves as soon as the response begins, while the job is still polling. The abort
  // then has to reach the server, so the call to "stop" is waited for and not expected at once.
  await start(poll({ cancel: { tool: 'stop', args: { id: '$runId' } } }), {}, reader.signal);
  reader.abort();
  await vi.waitFor(() => expect(calls.at(-1)).toEqual(['stop', { id: 'r2' }]));
});

test.each([
  undefined,
  // A model took the one for the other.
  { pattern: 'blocking', args: '$input' },
])(
  'with the plan %j the first tool that is switched on gets what the user has entered',
  async (execution) => {
    // Unlike the run id above, a blocking tool's answer is passed on whole: "result" is neither
    // unwrapped nor parsed, and "source" is kept.
    answers = { search: [{ result: '[1]', source: 'web' }] };
    const manifest = { toolMapping: { other: false, search: true }, execution };
    expect(await run(manifest, { args: { query: 'tides' } })).toEqual([
      { type: 'start', pattern: 'blocking', timestamp: expect.any(String) },
      { type: 'result', result: { result: '[1]', source: 'web' } },
      { type: 'done' },
    ]);
    expect(calls).toEqual([['search', { query: 'tides' }]]);
  },
);

// Both manifests are valid in form, so the request is accepted and the failure arrives as an event
// in the stream, not as an HTTP status.
test.each([
  [{}, { error: 'No tool found in toolMapping', code: 'DISPATCH_ERROR' }],
  [
    { execution: { pattern: 'progress', tool: 'render' } },
    { error: expect.stringContaining('is not yet implemented'), code: 'PROGRESS_NOT_IMPLEMENTED' },
  ],
])('%j fails with a reason', async (manifest, event) => {
  expect(await run(manifest)).toEqual([{ type: 'error', ...event }]);
});

// A file that holds 0 is treated like a missing node, while an empty list is refused for its form.
// An execution of null is an error too, although leaving it out is allowed.
test.each([
  [0, 404, 'Custom node "render" not found'],
  [[], 400, 'Manifest must be an object'],
  [{ execution: null }, 400, 'execution must be an object'],
  [{ execution: {} }, 400, 'execution.pattern must be one of: blocking, poll, progress'],
  [
    { execution: { pattern: 'blocking', includeContext: null } },
    400,
    'execution.includeContext must be one of: off, auto',
  ],
  [poll({ until: undefined }), 400, 'execution.until is required for poll pattern'],
  [poll({ poll: { tool: 1 } }), 400, 'execution.poll.tool must be a string'],
  [poll({ until: { path: '' } }), 400, 'execution.until.path must be a JSONPath string'],
  [poll({ until: { path: '$' } }), 400, 'execution.until must have either "equals" or "in"'],
  [{ execution: { pattern: 'progress' } }, 400, 'execution.tool must be a string for progress pattern'],
])('%j is refused', async (manifest, status, error) => {
  const response = await start(manifest);
  expect(response.status).toBe(status);
  // Only the refusals with status 400 carry the "Invalid manifest" prefix; the 404 text stands as
  // it is.
  expect((await response.json()).error).toBe(status === 400 ? `Invalid manifest: ${error}` : error);
});
