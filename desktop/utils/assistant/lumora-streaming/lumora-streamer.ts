import type { PayloadInspection } from '#shared/chat/payload-inspection.js';
import { type CloudProvider, FAMILY_NAMES, MAKERS } from '#shared/models/catalog.js';
import { filterV1Tools } from '../../../config/v1-execution-policy.js';
import type { Settings } from '../../../settings/settings.js';
import { resolveAnthropicCall } from '../../models/chat/anthropic-helpers.js';
import { buildInspectionRequest } from '../../models/chat/payload-inspection.js';
import { describeProviderFailure } from '../../models/chat/provider-failure.js';
import { localModelFilename } from '../../models/model-id/model-id.js';
import type { CompatibleServer } from '../../models/model-rounds/model-rounds.js';
import type { ProviderClients } from '../../models/providers/provider-clients.js';
import { detectProvider } from './detect-provider.js';
import { createConversationFitter } from './fit-conversation.js';
import { offerLocalTools } from './local-model-tools.js';
import { type LocalServices, playLocalTurn } from './local-turn.js';
import { playTurn, type TurnModel } from './play-turn.js';
import { createTurnReport, type TurnReport } from './turn-report.js';
import type {
  StreamLumoraTurn,
  StreamOpenAI,
  StreamProvider,
  StreamTurnOptions,
  StreamTurnResult,
  TurnEnding,
} from './turn-types.js';

export type StreamerContext = LocalServices & {
  providers: Pick<ProviderClients, 'hasKey' | 'playRound' | 'scrubSecrets'>;
  settingsManager: Pick<Settings, 'getSettings'>;
  lastPayloadInspection: PayloadInspection;
};

/** The payload inspector names it as the caller. */
const ROUTE = '/api/lumora-global/stream';

const UNKNOWN_PROVIDER = `Provider 'unknown' is not yet supported by lumora-streaming. Switch to a ${FAMILY_NAMES}, or local model.`;

/** Plays the assistant's turns with whatever model the user has chosen. */
export function createLumoraStreamer(context: StreamerContext) {
  const { providers, settingsManager, lastPayloadInspection } = context;
  const playFitting = createConversationFitter();

  const streamLumoraTurn: StreamLumoraTurn = async (options) => {
    const provider = detectProvider(options.model);
    const turn = { ...options, tools: filterV1Tools(options.tools) };
    const report = createTurnReport(turn);
    const ending = await settle(turn, () => playWith(provider, turn, report));
    return { provider, ...nameModel(provider, turn.model), ...report.read(), ...ending };
  };

  const streamOpenAI: StreamOpenAI = async ({ baseURL, apiKey, ...turn }) => {
    const report = createTurnReport(turn);
    const { error, stopReason } = await settle(turn, () => playOnServer({ baseURL, apiKey }, turn, report));
    if (error) throw new Error(error);
    return { text: report.read().assistantText, isTruncated: stopReason === 'truncated' };
  };

  async function playWith(
    provider: StreamProvider,
    turn: StreamTurnOptions,
    report: TurnReport,
  ): Promise<TurnEnding> {
    if (provider === 'unknown') return { error: UNKNOWN_PROVIDER };
    if (provider !== 'local') return playInCloud(provider, turn, report);
    const { model } = nameModel(provider, turn.model);
    const { localToolNames = settingsManager.getSettings().localModelTools } = turn;
    const offered = offerLocalTools(turn, localToolNames);
    return playLocalTurn(context, playOnServer, { ...offered, model }, report);
  }

  async function playInCloud(
    provider: CloudProvider,
    turn: StreamTurnOptions,
    report: TurnReport,
  ): Promise<TurnEnding> {
    if (!providers.hasKey(provider)) {
      return { error: `${MAKERS[provider]} API key not configured.` };
    }
    const { anthropicShowThinking } = settingsManager.getSettings();
    return playOnServer(provider, turn, report, {
      thinking: anthropicShowThinking ? 'shown' : undefined,
      onSend(sent) {
        const { model } = nameModel(provider, turn.model);
        const toolMode = turn.toolChoice ?? 'auto';
        const call = { ...sent, provider, model, route: ROUTE, toolMode };
        lastPayloadInspection.request = buildInspectionRequest(call);
        lastPayloadInspection.timestamp = Date.now();
      },
    });
  }

  function playOnServer(
    server: CloudProvider | CompatibleServer,
    turn: StreamTurnOptions,
    report: TurnReport,
    options: Omit<TurnModel, 'playRound'> = {},
  ): Promise<TurnEnding> {
    return playTurn(
      {
        ...options,
        playRound: (request) =>
          playFitting(request, (fitting) => providers.playRound(server, fitting), report.noteLeftOut),
      },
      turn,
      report,
    );
  }

  async function settle({ signal }: StreamTurnOptions, play: () => Promise<TurnEnding>): Promise<TurnEnding> {
    try {
      return await play();
    } catch (error) {
      // Who has stopped the turn knows it.
      if (signal.aborted) return {};
      return { error: providers.scrubSecrets(describeProviderFailure(error)) || 'Stream failed' };
    }
  }

  return { streamLumoraTurn, streamOpenAI };
}

/** As it is billed. */
function nameModel(
  provider: StreamProvider,
  model: string,
): Pick<StreamTurnResult, 'model' | 'contextVariant'> {
  if (provider === 'local') return { model: localModelFilename(model) || model };
  if (provider !== 'anthropic') return { model };
  const { apiModel, contextVariant } = resolveAnthropicCall(model);
  return { model: apiModel, contextVariant };
}
