import { afterAll, beforeEach } from 'vitest';
import type { PayloadInspection } from '#shared/chat/payload-inspection.js';
import type { TurnEvent } from '#shared/lumora/lumora-turn.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { createDefaultSettings } from '../../../settings/default-settings.js';
import { startFakeProvider } from '../../../testing/fake-provider.js';
import { createProviderClients } from '../../models/providers/provider-clients.js';
import type { LocalServices } from './local-turn.js';
import { createLumoraStreamer } from './lumora-streamer.js';
import type { StreamTurnOptions } from './turn-types.js';

/** One of each interface that the assistant speaks. */
export const MODELS = ['claude-sonnet-5', 'gpt-5.5', 'gpt-6-astra', 'grok-4.5', 'gemini-3.8-flash'];

const TOOLS = ['add_note', 'list_canvas_nodes', 'look'].map((name) => ({
  name,
  description: `Does ${name}`,
  parameters: { type: 'object', properties: { text: { type: 'string' } } },
}));

/** Plays turns of the assistant with a practice provider, which each test finds with all keys and nothing to say. */
export async function startTestTurns() {
  const provider = await startFakeProvider();
  const settings = createDefaultSettings('');
  const settingsManager = { getSettings: () => settings };
  const lastPayloadInspection: PayloadInspection = { memory: null, request: null, timestamp: null };
  const context = {
    providers: createProviderClients({ ...settingsManager, baseUrls: provider.baseUrls }),
    settingsManager,
    lastPayloadInspection,
  };
  const streamer = createLumoraStreamer(context);
  afterAll(() => provider.stop());
  beforeEach(() => {
    provider.reset();
    const keys = { anthropicApiKey: 'a', openaiApiKey: 'o', xaiApiKey: 'x', googleApiKey: 'g' };
    Object.assign(settings, createDefaultSettings(''), keys);
  });

  /** Notes each tool that runs, with its arguments, and all that the caller is told. */
  async function play(options: Partial<StreamTurnOptions> = {}, localServices?: LocalServices) {
    const events: TurnEvent[] = [];
    const ran: JsonRecord[] = [];
    const { streamLumoraTurn } = localServices
      ? createLumoraStreamer({ ...context, ...localServices })
      : streamer;
    const result = await streamLumoraTurn({
      model: 'claude-sonnet-5',
      systemPrompt: 'Be brief.',
      messages: [{ role: 'user', content: 'Note it' }],
      tools: TOOLS,
      async executeTool(name, args) {
        ran.push({ name, ...args });
        return { done: name };
      },
      writeEvent: (event) => void events.push(event),
      signal: new AbortController().signal,
      ...options,
    });
    const shown = events.flatMap((event) => (event.type === 'delta' ? [event.text] : [])).join('');
    return { ...result, events, ran, shown };
  }

  /** What the model was sent, as text. */
  const sent = (index = -1) => JSON.stringify(provider.requests.at(index)?.body);

  return { play, provider, sent, settings, lastPayloadInspection };
}
