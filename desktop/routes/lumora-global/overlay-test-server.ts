/*
 * Sets up the assistant's routes for tests, with a practice provider in place of the models and a
 * temporary folder for conversations and memories. The tools handed in are both offered to the
 * model and run when it calls them. Settings and usage are single objects that the routes and the
 * test share, so a test can change the one and read the other directly. Two helpers outside the
 * setup read a turn's events.
 */
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach } from 'vitest';
import type { PayloadInspection } from '#shared/chat/payload-inspection.js';
import type {
  OverlayConversation,
  OverlayStreamEvent,
  OverlayStreamRequest,
} from '#shared/lumora/lumora-chat.js';
import { readNdjson } from '#shared/values/ndjson.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { MemoryManager } from '#store/memory-manager.js';
import { startTestServer } from '../../server/test-server.js';
import { createDefaultSettings } from '../../settings/default-settings.js';
import type { SettingsValues } from '../../settings/settings.js';
import { startFakeProvider } from '../../testing/fake-provider.js';
import { createConversationStore } from '../../utils/assistant/lumora-conversations/conversation-store.js';
import { createLumoraStreamer } from '../../utils/assistant/lumora-streaming/lumora-streamer.js';
import type { SpecialToolResult } from '../../utils/assistant/lumora-streaming/turn-types.js';
import type { ToolTurn } from '../../utils/assistant/lumora-tools/tool-types.js';
import { createModelChoosers } from '../../utils/models/model-policy/model-choosers.js';
import { createProviderClients } from '../../utils/models/providers/provider-clients.js';
import type { ApiUsage } from '../../utils/models/usage-log/log-api-usage.js';
import { createLumoraGlobalRoutes } from './index.js';
import type { TurnContext } from './overlay-turn.js';

type TestTool = (args: JsonRecord, turn: ToolTurn) => Promise<SpecialToolResult>;

/** The assistant's routes over a practice provider and real files. Each test begins with default settings and keys. */
export async function startOverlay(tools: Record<string, TestTool> = {}) {
  const provider = await startFakeProvider();
  const profileRoot = await mkdtemp(join(tmpdir(), 'overlay-'));
  const settings: SettingsValues = createDefaultSettings(profileRoot);
  // Registers hooks, so startOverlay has to be called while a test file is being set up, not
  // within a test. The memory manager is closed before its folder is removed.
  afterAll(async () => {
    await provider.stop();
    await memoryManager.close();
    // Turns are still being remembered.
    await rm(profileRoot, { recursive: true, maxRetries: 3 });
  });
  const usage: ApiUsage[] = [];
  beforeEach(() => {
    provider.reset();
    // Emptied in place, because the test holds this same array.
    usage.length = 0;
    const keys = { anthropicApiKey: 'a', openaiApiKey: 'o', xaiApiKey: 'x', googleApiKey: 'g' };
    // Written into the same object, which the routes read through getSettings and the test
    // changes. A new object would cut them off from each other.
    Object.assign(settings, createDefaultSettings(profileRoot), keys, { preferredModel: '' });
  });

  const debugLog = () => {};
  const settingsManager = { getSettings: () => settings };
  const resolvedPaths = { memoryPath: join(profileRoot, 'memories'), projectsPath: '', codebasePath: '' };
  const lastPayloadInspection: PayloadInspection = { memory: null, request: null, timestamp: null };
  const providers = createProviderClients({ ...settingsManager, baseUrls: provider.baseUrls });
  const memoryManager = new MemoryManager({
    baseMemoryPath: resolvedPaths.memoryPath,
    skipMigrations: true,
  });
  // No parameters are declared, so a test tool has to get by with whatever arguments the practice
  // reply gives it.
  const definitions = Object.keys(tools).map((name) => ({
    name,
    description: `Does ${name}`,
    parameters: { type: 'object', properties: {} },
  }));
  const api = await startTestServer(
    createLumoraGlobalRoutes({
      debugLog,
      settingsManager,
      ...createModelChoosers(settingsManager),
      resolvedPaths,
      getKeystoneBaseDir: () => resolvedPaths.memoryPath,
      ...createLumoraStreamer({ settingsManager, providers, lastPayloadInspection }),
      lumoraConversations: createConversationStore({ memoryPath: resolvedPaths.memoryPath, debugLog }),
      lumoraTools: {
        // The same names are offered here and looked up in createSpecialTools below, so an offered
        // tool always has a function behind it.
        getLumoraTools: () => definitions,
        toolPlaces: [],
        // A name that is not among the test's tools gives null instead of an error, as does a tool
        // that returns nothing.
        createSpecialTools: (turn) => async (name, args) => (await tools[name]?.(args, turn)) ?? null,
      },
      // Leaves the list as it is, so that tests see all tools offered.
      leaveOutIdleTools: async (list) => list,
      memoryManager,
      projectIndexUtils: {} as TurnContext['projectIndexUtils'],
      // Runs nothing and answers with the tool's name and the context it was given, so that a test
      // can read both from the result.
      createGlobalExecuteTool: () => async (name, _args, context) => ({ ran: name, ...context }),
      usageLog: { recordUsage: async (record) => usage.push(record) > 0 },
    }),
  );

  // Gives the response without reading its events, so a test can look at a turn while it runs, or
  // abort it through the signal.
  function ask(request: Partial<OverlayStreamRequest>, signal?: AbortSignal): Promise<Response> {
    return api.request('/lumora-global/stream', {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(request),
      signal,
    });
  }

  /** All events of one turn. */
  async function send(request: Partial<OverlayStreamRequest>): Promise<OverlayStreamEvent[]> {
    const events: OverlayStreamEvent[] = [];
    // The loop ends with the stream, so the events of a finished turn come back in the order they
    // were sent.
    for await (const event of readNdjson((await ask(request)).body!))
      events.push(event as OverlayStreamEvent);
    return events;
  }

  const pathOf = (id: string) => join(profileRoot, 'memories/Lumora/global-chats', `${id}.json`);

  async function readStored(id: string): Promise<OverlayConversation> {
    // Reads the file itself and not the route's answer, to show what was really saved.
    return JSON.parse(await readFile(pathOf(id), 'utf8'));
  }

  return { ...api, ask, send, readStored, pathOf, provider, settings, memoryManager, usage };
}

/** What the panel shows as the reply after these events. */
export function showReply(events: OverlayStreamEvent[]): string {
  // A retry drops the text shown before it: "Hel", then retry-pending, then "Hi" gives "Hi".
  // Events of other types leave the text alone.
  return events.reduce((text, event) => {
    if (event.type === 'retry-pending') return '';
    return event.type === 'delta' ? text + event.text : text;
  }, '');
}

export function findConversationId(events: OverlayStreamEvent[]): string {
  const start = events.find((event) => event.type === 'start');
  // Lists the events, so that a failed test shows what came in place of the start.
  if (!start) throw new Error(`The turn did not start: ${JSON.stringify(events)}`);
  return start.conversationId;
}
