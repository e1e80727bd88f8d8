/*
 * Checks which tools a model is offered as the user moves between screens. Each question goes
 * through the streaming route to a practice provider, and the request that arrived there is
 * compared with those of other screens.
 */
import { afterAll, expect, test } from 'vitest';
import type { OverlayStreamEvent } from '#shared/lumora/lumora-chat.js';
import { readNdjson } from '#shared/values/ndjson.js';
import { startTestServer } from '../../server/test-server.js';
import { startFakeProvider } from '../../testing/fake-provider.js';
import { findConversationId } from './overlay-test-server.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
Object.assign(process.env, provider.env);
const api = await startTestServer({ settings: { anthropicApiKey: 'a', preferredModel: 'claude-sonnet-5' } });

/** What the model was sent, and which conversation that belongs to. */
async function ask(currentView: string, conversationId?: string) {
  provider.reply('Hello! I am here for whatever you would like to do on this fine morning.');
  const response = await api.request('/lumora-global/stream', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ message: 'Hello', currentView, conversationId }),
  });
  const events: OverlayStreamEvent[] = [];
  // Reads to the end, so that the turn is over before its request is looked up.
  for await (const event of readNdjson(response.body!)) events.push(event as OverlayStreamEvent);
  const { tools, system } = provider.requests.at(-1)!.body as { tools: { name: string }[]; system: object };
  return { id: findConversationId(events), tools, system, names: tools.map(({ name }) => name) };
}

test('a greeting pays for few tools, and those of a screen stay with the conversation that was there', async () => {
  const home = await ask('home');
  expect(JSON.stringify([home.tools, home.system]).length).toBeLessThan(16_000);
  expect(home.names).toContain('update_notebook_page');
  expect(home.names).not.toContain('remove_node');
  // What she can do elsewhere she knows all the same.
  expect(JSON.stringify(home.system)).toContain('the Agent Hub view (log decision)');

  // Passing the id goes on with the same conversation. Back on the home screen it must still get
  // the list of the flows screen, in the same order, not the shorter one it began with.
  const flows = await ask('flows', home.id);
  expect(flows.names).toContain('remove_node');
  // The provider knows the list, and bills a fraction.
  expect((await ask('home', home.id)).tools).toEqual(flows.tools);
});
