import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll } from 'vitest';
import { mapProviderFields } from '#shared/models/catalog.js';
import { readNdjson } from '#shared/values/ndjson.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { ConversationTurn } from '../../memory/capture/turn-capture.js';
import { startTestServer } from '../../server/test-server.js';
import { createDefaultSettings } from '../../settings/default-settings.js';
import type { SettingsValues } from '../../settings/settings.js';
import { startFakeProvider } from '../../testing/fake-provider.js';
import { createLumoraStreamer } from '../../utils/assistant/lumora-streaming/lumora-streamer.js';
import { createKeptAnswers } from '../../utils/models/chat/kept-answers.js';
import type { ToolDefinition } from '../../utils/models/chat/tool-converters.js';
import { createModelChoosers } from '../../utils/models/model-policy/model-choosers.js';
import { createProviderClients } from '../../utils/models/providers/provider-clients.js';
import type { ApiUsage } from '../../utils/models/usage-log/log-api-usage.js';
import type { ChatContext } from './chat-toolkit.js';
import { createChatRoutes } from './index.js';
import type { ChatVisionServer } from './local-services.js';

type TestTools = Record<string, (args: JsonRecord, context?: JsonRecord) => unknown>;

const KEYS = mapProviderFields('ApiKey', (_provider, id) => `${id}-secret`);

/** The model that the settings choose for each provider, in tests that name it. */
export const CHOSEN_MODELS = {
  anthropicModel: 'claude-sonnet-5',
  openaiModel: 'gpt-6-astra',
  googleModel: 'gemini-3.8-flash',
  xaiModel: 'grok-3',
};

/** What reads images for the local models: every image shows the same sign, and `seeing.gguf` sees for itself. */
export const IMAGE_READERS = {
  ocr: {
    async ocrMessages(messages) {
      const blocks = messages.filter(({ content }) => Array.isArray(content)).length;
      const read = messages.map(({ role, content }) => ({
        role,
        content: Array.isArray(content) ? 'A sign: Exit' : content,
      }));
      return { messages: read, used: blocks > 0, blocks, meanConfidence: 90, engineFailed: false };
    },
  },
  visionSidecar: {
    isVisionModel: (filename: string) => filename === 'seeing.gguf',
    isInstalled: () => true,
    getActive: () => null,
  },
} satisfies TestServices;

type TestServices = Partial<Omit<ChatContext, 'visionSidecar'>> & {
  /** The practice provider plays the server itself. */
  visionSidecar?: Omit<ChatVisionServer, 'ensureStarted'> & { onStart?(): void };
};

/**
 * The chat routes over a practice provider, with every provider's key and an empty profile. Plain functions stand for
 * the tools, and lists keep what would go to memory and to the usage log. It ends with the test file.
 */
export async function startChatServer(
  tools: TestTools = {},
  { visionSidecar, ...services }: TestServices = {},
) {
  const provider = await startFakeProvider();
  const profileRoot = await mkdtemp(join(tmpdir(), 'chat-'));
  afterAll(async () => {
    await provider.stop();
    await rm(profileRoot, { recursive: true });
  });

  const settings: SettingsValues = { ...createDefaultSettings(profileRoot), ...KEYS };
  const settingsManager = { getSettings: () => settings };
  const definitions: ToolDefinition[] = Object.keys(tools).map((name) => ({
    name,
    description: `Does ${name}`,
    parameters: { type: 'object', properties: {} },
  }));
  const shared = {
    settingsManager,
    providers: createProviderClients({ ...settingsManager, baseUrls: provider.baseUrls }),
    lastPayloadInspection: { memory: null, request: null, timestamp: null },
  };
  // The rest is only handed on to the tools, and those here do without.
  const memoryManager = {
    onDeleted: () => () => {},
    ...services.memoryManager,
  } as unknown as ChatContext['memoryManager'];
  const savedTurns: ConversationTurn[] = [];
  const usageRecords: ApiUsage[] = [];

  const api = await startTestServer(
    createChatRoutes({
      debugLog: () => {},
      ...shared,
      ...createLumoraStreamer(shared),
      ...createModelChoosers(settingsManager),
      resolvedPaths: { memoryPath: join(profileRoot, 'memories'), projectsPath: '', codebasePath: '' },
      getProfileDir: () => join(profileRoot, 'profile'),
      memoryManager,
      keptAnswers: createKeptAnswers({ memoryManager }),
      projectIndexUtils: {} as ChatContext['projectIndexUtils'],
      getAllAvailableTools: async () => definitions,
      filterContextualTools: async (list) => list,
      leaveOutIdleTools: async (list) => list,
      createGlobalExecuteTool: () => async (name, args, context) => tools[name]?.(args, context),
      saveConversationTurn: async (turn) => void savedTurns.push(turn),
      generateWithLocalModel: async () => null,
      usageLog: { recordUsage: async (record) => usageRecords.push(record) > 0 },
      visionSidecar: visionSidecar && {
        ...visionSidecar,
        async ensureStarted() {
          visionSidecar.onStart?.();
          return { port: 0, baseURL: provider.baseUrls.openai, reused: false };
        },
      },
      ...services,
    }),
  );

  /** The events of a stream, to its end. */
  async function stream(path: string, body: JsonRecord, init: RequestInit = {}) {
    const headers = { 'content-type': 'application/json', ...init.headers };
    const response = await api.request(path, {
      method: 'POST',
      body: JSON.stringify(body),
      ...init,
      headers,
    });
    // biome-ignore lint/suspicious/noExplicitAny: each test knows its stream and says what it expects
    const events: any[] = [];
    for await (const event of readNdjson(response.body!)) events.push(event);
    return events;
  }

  async function writeProfileFile(path: string, content: unknown): Promise<void> {
    await mkdir(dirname(join(profileRoot, path)), { recursive: true });
    await writeFile(join(profileRoot, path), JSON.stringify(content));
  }

  return { ...api, stream, provider, settings, savedTurns, usageRecords, writeProfileFile };
}
