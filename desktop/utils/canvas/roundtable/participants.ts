import {
  CLOUD_PROVIDERS,
  type CloudProvider,
  FAMILY_KEYS,
  type FamilyKey,
  type ModelProvider,
} from '#shared/models/catalog.js';
import {
  errorMessage,
  isRecord,
  type JsonRecord,
  listOf,
  recordOf,
  textOf,
} from '#shared/values/unknown-values.js';
import { askChatRoute, type ChatReader } from '../../models/chat/ask-chat-route.js';
import { type ChatMessage, readChatMessages } from '../../models/chat/chat-messages.js';
import type { createLocalParticipant, LocalParticipantReader } from './local/local-participant.js';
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
  /** The model that answered, as far as it is known. */
  model?: string;
};

export type Participant = {
  key: ParticipantKey;
  provider: ModelProvider;
  /** Sends the conversation, with these messages at its end. Never rejects, also where the reader stops it. */
  ask(more?: ChatMessage[], reader?: ChatReader): Promise<Answer>;
};

export type ParticipantKey = FamilyKey | 'local';

/** In the order in which results are listed. */
export const CLOUD_PARTICIPANTS = CLOUD_PROVIDERS.map((provider) => ({
  key: FAMILY_KEYS[provider],
  provider,
}));

type PanelOptions = {
  /** By which memory knows that they all were asked the same. */
  runId: string;
  /** What stands before the conversation. */
  note?: string;
  runLocalParticipant: ReturnType<typeof createLocalParticipant>;
  onLoad?: LocalParticipantReader['onLoad'];
};

/** Everybody whom the request wants at the table. */
export function gatherParticipants(
  request: RoundtableRequest,
  { runId, note, runLocalParticipant, onLoad }: PanelOptions,
): Participant[] {
  const { config, chatHistory, localChatHistory, place, threadId, heldTurns, turnId } = request;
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
      ask: (more = [], reader) =>
        measure(() =>
          askProviderRoute(provider, reader, {
            messages: [...cloudMessages, ...more],
            currentGraphId: place.graphId,
            currentProjectId: place.projectId,
            threadId,
            heldTurns,
            feature: 'roundtable-fanout',
            roundtableRun: runId,
            roundtableTurn: turnId,
            toolMode: request.toolMode,
            // What the others have said, the user has not: only the first answers are remembered.
            noMemoryCapture: more.length > 0,
          }),
        ),
    }),
  );
  if (!config.local) return participants;

  const askLocal = async (more: ChatMessage[], reader?: ChatReader) => {
    const outcome = await runLocalParticipant([...localMessages, ...more], keys, { onLoad, ...reader });
    const model = outcome.modelName;
    if (!outcome.ok) return { turns: [], failure: outcome.error, model };
    const turns = outcome.text ? [{ type: 'assistantText', content: outcome.text }] : [];
    return { turns, model };
  };
  return [
    ...participants,
    {
      key: 'local',
      provider: 'local',
      ask: (more = [], reader) => measure(() => askLocal(more, reader)),
    },
  ];
}

async function measure(ask: () => Promise<Omit<Answer, 'latencyMs'>>): Promise<Answer> {
  const startedAtMs = performance.now();
  const answer = await ask();
  return { ...answer, latencyMs: Math.round(performance.now() - startedAtMs) };
}

async function askProviderRoute(
  provider: CloudProvider,
  reader: ChatReader | undefined,
  body: JsonRecord,
): Promise<Omit<Answer, 'latencyMs'>> {
  try {
    const { processedTurns, error, notice, truncated, context } = await askChatRoute(provider, body, reader);
    return {
      turns: listOf(processedTurns).filter(isRecord),
      model: textOf(recordOf(context).model) || undefined,
      refusal: textOf(error) || undefined,
      notice: textOf(notice) || (truncated === true ? 'The answer was too long and broke off' : undefined),
    };
  } catch (error) {
    return { turns: [], failure: errorMessage(error) };
  }
}
