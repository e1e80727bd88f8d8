import { afterAll, expect, test, vi } from 'vitest';
import type { OverlayStreamEvent } from '#shared/lumora/lumora-chat.js';
import { readNdjson } from '#shared/values/ndjson.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { startTestServer } from '../../../server/test-server.js';
import { startFakeProvider } from '../../../testing/fake-provider.js';

const provider = await startFakeProvider();
afterAll(provider.stop);
for (const [name, address] of Object.entries(provider.env)) vi.stubEnv(name, address);
const settings = { anthropicApiKey: 'a', preferredModel: 'claude-sonnet-5' };
const server = await startTestServer({ settings });

/** One turn with the assistant, whose panel hands changes on to a canvas that makes them. */
async function ask(request: JsonRecord): Promise<OverlayStreamEvent[]> {
  const response = await server.request('/lumora-global/stream', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(request),
  });
  const events: OverlayStreamEvent[] = [];
  for await (const line of readNdjson(response.body!)) {
    const event = line as OverlayStreamEvent;
    events.push(event);
    if (!('changeId' in event)) continue;
    await server.post(`/lumora-global/canvas-changes/${event.changeId}`, { applied: true });
  }
  return events;
}

test('the assistant edits the open page, but no file', async () => {
  const { body: page } = await server.post('/notebook/pages', {
    profileId: 'tester',
    domain: 'Boats',
    title: 'Trip',
    content: '<h2>Plan</h2><p>Sail</p>',
  });
  const section = { pageId: page.id, heading: '## Plan', newContent: '<p>Row</p>' };
  provider.reply([{ tool: 'read-notebook-page', arguments: { pageId: page.id, asHtml: true } }]);
  provider.reply([
    { tool: 'replace_notebook_section', arguments: section },
    { tool: 'write_file_content', arguments: { filePath: 'a.md', content: 'a' } },
  ]);
  provider.reply('I have changed the plan: now you row.');
  const viewContext = { page: { id: page.id } };
  const events = await ask({ message: 'Change the plan', currentView: 'notebook', viewContext });
  expect(events.filter(({ type }) => type === 'tool-result')).toMatchObject([
    { status: 'success' },
    { status: 'success' },
    { status: 'error', result: expect.stringContaining('not available in the overlay') },
  ]);
  expect((await server.get(`/notebook/pages/${page.id}?profileId=tester`)).body.content).toBe(
    '<h2>Plan</h2><p>Row</p>',
  );
  // Nobody can bypass anything in the panel.
  expect(JSON.stringify(provider.requests[0]!.body.tools)).not.toContain('search-conversation-history');
});

test('the assistant puts a note onto the canvas that is open', async () => {
  provider.reply([{ tool: 'add_note', arguments: { content: 'Pack' } }]);
  provider.reply('I have put a note onto the canvas for you.');
  const viewContext = { graphId: 'trip' };
  const events = await ask({ message: 'Add a note', currentView: 'flows', viewContext });
  expect(events.slice(1, 4)).toMatchObject([
    { type: 'tool-start' },
    { type: 'lumora-canvas-add-note', content: 'Pack', graphId: 'trip', source: 'lumora-orchestrator' },
    { type: 'tool-result', status: 'success' },
  ]);
});

test('the assistant knows the application, and follows what the user cares about', async () => {
  provider.reply([
    { tool: 'kestrelbay_help_search', arguments: { query: 'What is the canvas?' } },
    { tool: 'add_interest', arguments: { title: 'Boats' } },
  ]);
  provider.reply('I have added boats to your interests.');
  const events = await ask({ message: 'Add boats to my interests', currentView: 'interests' });
  expect(events.filter(({ type }) => type === 'tool-result')).toMatchObject([
    { status: 'success', result: expect.stringContaining('"flows-canvas"') },
    { status: 'success' },
  ]);
  expect((await server.get('/interests')).body.items).toMatchObject([{ title: 'Boats' }]);
});

const inPanel = { message: 'Clear it', currentView: 'flows', viewContext: { graphId: 'trip' } };
const onCanvas = { messages: [{ role: 'user', content: 'Forget who I am' }] };

test.each([
  ['/lumora-global/stream', inPanel, 'clear_canvas'],
  ['/chat/stream', onCanvas, 'profile-reset'],
  ['/claude-chat/stream', onCanvas, 'profile-reset'],
])(
  '%s: once a turn is stopped, no window waits for a yes to what it wanted to do',
  async (path, body, tool) => {
    let questions: unknown;
    const closeWindow = server.host.shell.windowTopics.follow('consent-questions', (open) => {
      questions = open;
    });
    provider.reply([{ tool, arguments: { confirm: true } }]);
    const panel = new AbortController();
    const headers = { 'content-type': 'application/json' };
    const request = {
      method: 'POST',
      headers,
      body: JSON.stringify({ ...body, turnId: path }),
      signal: panel.signal,
    };
    await server.request(path, request);
    await vi.waitFor(() => expect(questions).toHaveLength(1));
    // The panel stops a turn by leaving it; the canvas says so, since its answers go on without a window.
    await server.post('/chat/answers/stop', { turnId: path });
    panel.abort();
    await vi.waitFor(() => expect(questions).toEqual([]));
    closeWindow();
  },
);
