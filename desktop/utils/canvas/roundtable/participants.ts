import type { CloudProvider, ModelProvider } from '#shared/models/catalog.js';
import {
  errorMessage,
  isRecord,
  type JsonRecord,
  listOf,
  recordOf,
  textOf,
} from '#shared/values/unknown-values.js';
import { CHAT_PATHS } from '../../models/chat/ask-provider.js';
import { type ChatMessage, readChatMessages } from '../../models/chat/chat-messages.js';
import { apiFetch } from '../../system/http/api-fetch.js';
import type { createLocalParticipant } from './local/local-participant.js';
import type { RoundtableRequest } from './roundtable-request.js';

/** What one participant answers in one round. */
export type Answer = {
  /** In the order in which they happened: texts and tool calls. */
  turns: JsonRecord[];
  /** There is no answer, for this reason. */
  failure?: string;
  /** The provider's route would not ask the model, for this reason. */
  refusal?: string;
  /** Why the model has not answered, or not to the end. */
  notice?: string;
  latencyMs: number;
  /** Of a local participant: the model that answered. */
  localModel?: string;
};

export type Participant = {
  key: ParticipantKey;
  provider: ModelProvider;
  /** Sends the conversation, with these messages at its end. Never rejects. */
  ask(more?: ChatMessage[]): Promise<Answer>;
};

export type ParticipantKey = (typeof CLOUD_PARTICIPANTS)[number]['key'] | 'local';

/** In the order in which results are listed. */
export const CLOUD_PARTICIPANTS = [
  { key: 'gpt', provider: 'openai' },
  { key: 'claude', provider: 'anthropic' },
  { key: 'gemini', provider: 'google' },
  { key: 'grok', provider: 'xai' },
] as const satisfies { key: string; provider: CloudProvider }[];

type PanelOptions = {
  /** What stands before the conversation. */
  note?: string;
  runLocalParticipant: ReturnType<typeof createLocalParticipant>;
  onLoad?: Parameters<ReturnType<typeof createLocalParticipant>>[2];
};

/** Everybody whom the request wants at the table. */
export function gatherParticipants(
  request: RoundtableRequest,
  { note, runLocalParticipant, onLoad }: PanelOptions,
): Participant[] {
  const { config, chatHistory, localChatHistory, place, threadId } = request;
  const opening = note ? [{ role: 'system', content: note }] : [];
  const cloudMessages = [...opening, ...chatHistory];
  const localMessages = readChatMessages([
    ...opening,
    ...(localChatHistory.length > 0 ? localChatHistory : chatHistory),
  ]);
  const cloud = CLOUD_PARTICIPANTS.filter(({ key }) => config[key]);
  const keys = new Set<ParticipantKey>(cloud.map(({ key }) => key));

  const participants = cloud.map(
    ({ key, provider }): Participant => ({
      key,
      provider,
      ask: (more = []) =>
        measure(() =>
          askProviderRoute(provider, {
            messages: [...cloudMessages, ...more],
            currentGraphId: place.graphId,
            currentProjectId: place.projectId,
            threadId,
            feature: 'roundtable-fanout',
            toolMode: request.toolMode,
            // What the others have said, the user has not: only the first answers are remembered.
            noMemoryCapture: more.length > 0,
          }),
        ),
    }),
  );
  if (!config.local) return participants;

  const askLocal = async (more: ChatMessage[]) => {
    const outcome = await runLocalParticipant([...localMessages, ...more], keys, onLoad);
    const localModel = outcome.modelName;
    if (!outcome.ok) return { turns: [], failure: outcome.error, localModel };
    const turns = outcome.text ? [{ type: 'assistantText', content: outcome.text }] : [];
    return { turns, localModel };
  };
  return [
    ...participants,
    { key: 'local', provider: 'local', ask: (more = []) => measure(() => askLocal(more)) },
  ];
}

async function measure(ask: () => Promise<Omit<Answer, 'latencyMs'>>): Promise<Answer> {
  const startedAtMs = performance.now();
  const answer = await ask();
  return { ...answer, latencyMs: Math.round(performance.now() - startedAtMs) };
}

async function askProviderRoute(
  provider: CloudProvider,
  body: JsonRecord,
): Promise<Omit<Answer, 'latencyMs'>> {
  try {
    const response = await apiFetch(CHAT_PATHS[provider], {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(body),
    });
    const { processedTurns, error, notice, truncated } = recordOf(await response.json());
    return {
      turns: listOf(processedTurns).filter(isRecord),
      refusal: textOf(error) || undefined,
      notice: textOf(notice) || (truncated === true ? 'The answer was too long and broke off' : undefined),
    };
  } catch (error) {
    return { turns: [], failure: errorMessage(error) };
  }
}
