import { expect, test, vi } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { signProgramTexts } from '#shared/graph/program-texts.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { createTestStore } from '#store/test-store.js';
import { startTestServer } from '../server/test-server.js';
import { createWindowTopics } from '../utils/system/window-topics/window-topics.js';
import { createTestConsent } from '../utils/tools/consent/test-consent.js';
import { createCommandChannelRoutes } from './command-channel.js';

const stores = createTestStore();

/** A server of its own for each test, since the channel keeps whoever is connected. */
async function open() {
  const clock = createTestClock();
  const windowTopics = createWindowTopics();
  const userConsent = createTestConsent();
  const { memory: memoryManager } = await stores.open();
  const api = await startTestServer(
    createCommandChannelRoutes({ clock, memoryManager, windowTopics, userConsent }),
  );
  const post = (path: string, body: JsonRecord) => api.post(`/command-channel/${path}`, body);

  /** Everything that the listener has been sent, comments included. */
  async function listen(path: 'subscribe' | 'view-subscribe') {
    const abort = new AbortController();
    const response = await api.request(`/command-channel/${path}`, { signal: abort.signal });
    // The same array is filled for as long as the stream is open, so tests take things out of it
    // in place and never swap it for another.
    const frames: unknown[] = [];
    const read = async () => {
      for await (const chunk of response.body!.pipeThrough(new TextDecoderStream())) {
        // An empty line ends each frame, and the filter drops the empty rest after the last one.
        // Data frames are parsed from the seventh character on; others, such as ": heartbeat",
        // stay as text.
        for (const frame of chunk.split('\n\n').filter(Boolean)) {
          frames.push(frame.startsWith('data: ') ? JSON.parse(frame.slice(6)) : frame);
        }
      }
    };
    // Not awaited, since the loop lasts as long as the connection. Leaving aborts the request and
    // makes the loop fail, which must not count as an unhandled rejection.
    read().catch(() => {});
    // Waits until the greeting is there, so that the listener is known to the channel before a
    // test sends anything. It is then taken out, and frames begins with what the test itself
    // causes.
    await vi.waitUntil(() => frames.length === 1);
    expect(frames.shift()).toEqual({ type: 'connected', timestamp: clock.now() });
    return { frames, leave: () => abort.abort() };
  }

  const status = async () => (await api.get('/command-channel/status')).body;
  return { clock, windowTopics, userConsent, api, post, listen, status };
}

test('the canvas that came first carries out commands, and their senders wait for it', async () => {
  const { post, listen, status } = await open();
  // The second connects only after the first has been greeted, which settles which canvas came
  // first.
  const canvases = [await listen('subscribe'), await listen('subscribe')];
  // Awaiting these here would hang the test, since nobody has posted a result yet.
  const answers = ['a', 'b', 'c'].map((commandId) =>
    post('execute', { commandId, action: 'get-node-data', params: { nodeId: commandId } }),
  );
  // All three must be pending before the next steps, or the repeated id below would not meet a
  // command that still waits.
  await vi.waitUntil(() => canvases[0]!.frames.length === 3);
  expect(canvases[0]!.frames).toContainEqual({
    type: 'command',
    commandId: 'b',
    action: 'get-node-data',
    params: { nodeId: 'b' },
  });
  expect(canvases[1]!.frames).toEqual([]);
  // The id decides, not the action: "a" is still waiting, so another command by that name is
  // turned away.
  expect((await post('execute', { commandId: 'a', action: 'clear-canvas' })).status).toBe(409);

  // In any order, each to its own sender.
  await post('result', { commandId: 'c', success: false, result: null, error: null });
  await post('result', { commandId: 'b', success: false, error: 'Node "b" not found' });
  await post('result', { commandId: 'a', success: true, result: { id: 'a' }, error: null });
  // The promises keep the order of asking, a, b, c, although the results came as c, b, a. The last
  // one failed without a reason and gets the general message.
  expect((await Promise.all(answers)).map(({ body }) => body)).toEqual([
    { success: true, result: { id: 'a' } },
    { success: false, error: 'Node "b" not found' },
    { success: false, error: 'Command failed' },
  ]);
  // An answered command is no longer pending, so a second result for it finds nothing.
  expect((await post('result', { commandId: 'a', success: true })).status).toBe(404);
  expect(await status()).toEqual({
    connectedClients: 2,
    viewSubscribers: 0,
    pendingCommands: 0,
    ready: true,
  });
});

test('another program takes nothing from the canvas without a yes, and adds to it as it likes', async () => {
  const { api, userConsent, listen } = await open();
  const canvas = await listen('subscribe');
  // One node of the user's, one whose text is still as the program signed it, and one that was
  // signed and then changed. The last counts as the user's own, as the refusals below show.
  const nodes: Record<string, object> = {
    n1: { id: 'n1', type: 'textContextBlock', data: { label: 'Packing list', content: 'Tent and rope' } },
    'mcp-1': { id: 'mcp-1', type: 'textContextBlock', data: signProgramTexts({ content: 'Its own words' }) },
    'mcp-2': {
      id: 'mcp-2',
      type: 'textContextBlock',
      data: { ...signProgramTexts({ content: 'Its own words' }), content: 'What the user made of them' },
    },
  };
  /** Carries out whatever arrives, as the canvas would. */
  const done: string[] = [];
  const carryOut = async () => {
    // Emptied before the first await, so that the next tick of the timer cannot carry out the same
    // command twice.
    for (const command of canvas.frames.splice(0) as Record<string, string>[]) {
      const { nodeId } = command.params as unknown as { nodeId: string };
      // Reading a node changes nothing on the canvas, so it is not counted among the things done.
      if (command.action !== 'get-node-data') done.push(`${command.action} ${nodeId}`);
      await api.post('/command-channel/result', { ...command, success: true, result: nodes[nodeId] });
    }
  };
  // Sends a command as another program, which the actor header marks, and gives back true or the
  // error text, so that one expectation can cover either.
  async function command(action: string, params: object) {
    const answer = api.request('/command-channel/execute', {
      method: 'POST',
      headers: { 'content-type': 'application/json', 'x-kestrelbay-actor': 'llm-agent' },
      body: JSON.stringify({ commandId: `${action}-command`, action, params }),
    });
    // The request cannot end before the canvas has answered, so the canvas is played every few
    // milliseconds until the response is there.
    const timer = setInterval(carryOut, 5);
    const { success, error } = await (await answer).json();
    clearInterval(timer);
    return success || error;
  }

  // With the answer set to no, each action in the table must ask its question and then leave the
  // canvas alone. The third node has no label, so its question names none.
  userConsent.outcome = 'declined';
  const refused: [string, object, string][] = [
    ['remove-node', { nodeId: 'n1' }, 'Delete “Packing list” from the canvas?'],
    ['set-node-content', { nodeId: 'n1', text: 'Map' }, 'Replace what “Packing list” says on the canvas?'],
    ['update-node-data', { nodeId: 'n1', data: { content: '' } }, 'Replace what “Packing list” says'],
    ['set-node-content', { nodeId: 'mcp-2', text: 'Other words' }, 'Replace a text on the canvas?'],
    ['connect-nodes', { sourceId: 'n1', targetId: 'mcp-1', autoForward: true }, 'Send answers on'],
    ['clear-canvas', {}, 'Clear the whole canvas?'],
  ];
  for (const [action, params, title] of refused) {
    expect(await command(action, params)).toContain('said no');
    expect(userConsent.asked.at(-1)!.title).toContain(title);
  }
  expect(userConsent.asked[0]!.message).toContain('“Tent and rope”');
  // The refused commands never arrived at the canvas.
  expect(done).toEqual([]);

  // The user would still say no, so these two succeed only because nobody is asked: one replaces
  // the program's own unchanged text, the other touches a colour and no words. The count of
  // questions therefore stays at six.
  expect(await command('set-node-content', { nodeId: 'mcp-1', text: 'Other words' })).toBe(true);
  expect(await command('update-node-data', { nodeId: 'n1', data: { color: 'red' } })).toBe(true);
  expect(userConsent.asked).toHaveLength(refused.length);
});

test('a command that nobody carries out ends after half a minute', async () => {
  const { clock, post, listen, status } = await open();
  const canvas = await listen('subscribe');
  const answer = post('execute', { commandId: 'c1', action: 'run-script' });
  // The command must have arrived before the canvas leaves, or it would be refused for want of a
  // canvas and never time out.
  await vi.waitUntil(() => canvas.frames.length === 1);
  canvas.leave();
  await vi.waitUntil(async () => !(await status()).ready);
  // The command outlives its canvas and ends only when the full 30 seconds have passed.
  await clock.advance(30_000);
  expect(await answer).toEqual({
    status: 500,
    body: { success: false, error: 'Command "run-script" timed out after 30s' },
  });
  expect((await post('result', { commandId: 'c1', success: true })).status).toBe(404);
});

test('an agent leads every window, and learns what the user sees', async () => {
  const { clock, api, post, listen } = await open();
  const view = await listen('view-subscribe');
  // A window alone has no canvas that could carry out anything.
  expect(await post('execute', { commandId: 'c1', action: 'clear-canvas' })).toMatchObject({
    status: 503,
    body: { error: expect.stringContaining('Flows view'), suggestion: expect.any(String) },
  });
  const canvas = await listen('subscribe');

  const toChat = await post('switch-view', { view: 'flows', subView: 'chat' });
  expect(toChat.body).toEqual({ success: true, view: 'flows', subView: 'chat', clientsNotified: 2 });
  // "grid" is no part of the flows screen, so only the switch to the screen itself is sent, as the
  // third expected frame shows.
  await post('switch-view', { view: 'flows', subView: 'grid' });
  await post('select-project', { projectId: 'p1' });
  // Long enough for one heartbeat, which comes after all the frames sent so far.
  await clock.advance(15_000);
  const expected = [
    { type: 'switch-view', view: 'flows' },
    { type: 'switch-flows-subview', subView: 'chat' },
    { type: 'switch-view', view: 'flows' },
    { type: 'select-project', projectId: 'p1' },
    ': heartbeat',
  ];
  // Five frames for each of the two listeners make ten; only then are both lists compared, in
  // order.
  await vi.waitUntil(() => view.frames.length + canvas.frames.length === 2 * expected.length);
  expect([view.frames, canvas.frames]).toEqual([expected, expected]);

  await post('report-view', { view: 'home' });
  // What the window reports and what an agent last asked for are kept apart, so home and flows can
  // stand side by side.
  expect((await api.get('/command-channel/current-view')).body).toMatchObject({
    currentView: 'home',
    viewTimestamp: clock.now(),
    lastRequestedView: 'flows',
    commandChannelActive: true,
    viewSubscribers: 1,
  });
});

// These are refused for their content alone, so nobody has to be connected. Unlike in switch-view,
// an unknown part of the flows screen is an error here, as it is all that was asked for.
test.each([
  ['execute', { commandId: 'c1' }, 400, 'Missing commandId or action'],
  ['result', {}, 400, 'Missing commandId'],
  ['switch-view', {}, 400, 'Missing view'],
  ['switch-view', { view: 'cellar' }, 404, expect.stringContaining('There is no screen "cellar"')],
  [
    'switch-flows-subview',
    { subView: 'grid' },
    400,
    'Missing or invalid subView (must be "flows" or "chat")',
  ],
  ['select-project', {}, 400, 'Missing projectId'],
])('%s with %j is refused', async (path, body, status, error) => {
  const { post } = await open();
  expect(await post(path, body)).toEqual({ status, body: { error } });
});
