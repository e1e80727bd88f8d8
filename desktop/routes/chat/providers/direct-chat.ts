import { Router } from 'express';
import type { DirectChatEvent, ProcessedTurn, ProviderChatReply } from '#shared/chat/chat-reply.js';
import { SILENT_ANSWER } from '#shared/chat/silent-answer.js';
import { type CloudProvider, MODEL_FAMILIES } from '#shared/models/catalog.js';
import { findAnswerer } from '#shared/models/serving-model.js';
import { type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import { findLastUserContent, readTextField } from '../../../utils/models/chat/chat-messages.js';
import { NO_TEXT_NOTICE } from '../../../utils/models/chat/no-text-notice.js';
import type { ToolDefinition } from '../../../utils/models/chat/tool-converters.js';
import type {
  RoundAnswer,
  RoundRequest,
  SentRequest,
} from '../../../utils/models/model-rounds/model-round.js';
import { playInPieces } from '../../../utils/models/model-rounds/play-in-pieces.js';
import { explainEnding, isSilent, isTextCut } from '../../../utils/models/model-rounds/read-answer.js';
import { Refusal } from '../../../utils/system/http/refusal.js';
import { startNdjson } from '../../../utils/system/http/streams.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import { type ProviderRequest, readProviderRequest } from './provider-request.js';
import { PROVIDER_ROUTES } from './provider-routes.js';
import { listRequestTools, refuseTools, WRITE_TOOLS } from './request-tools.js';

export type DirectRequest = ProviderRequest & {
  tools: ToolDefinition[];
  /** Tells which tools had to stay out. */
  toolNotice?: string;
  /** Infinite unless tools are only preferred, as in a roundtable, where nobody watches a single model. */
  maxToolCalls: number;
  generation: JsonRecord;
  /** What the provider's own file fills. */
  turns: ProcessedTurn[];
  /** Who has given the newest answer, and how it ended, where it did otherwise than usual. */
  ending: Pick<ProviderChatReply, 'truncated' | 'notice'> & { answeredBy: string };
  /** Set where the caller reads along while the model writes. Who leaves then ends the turn. */
  reader?: { tell: (text: string) => void; signal: AbortSignal };
};

const MAX_TOOL_CALLS_PER_ROUNDTABLE = 10;
const MAX_TOOL_CALLS_OF_WORKERS = 20;

/**
 * One turn with a provider's model, tools included, in one answer. Where `answer` rejects, there is none. Who asks for
 * pieces gets the words as `text-piece` events before it, and then keeps what has come.
 */
export function createDirectChatRoute(
  chat: ChatToolkit,
  provider: CloudProvider,
  answer: (request: DirectRequest) => Promise<void>,
) {
  const { path, missingKey } = PROVIDER_ROUTES[provider];
  return Router().post(path, async (req, res) => {
    const body: JsonRecord = req.body ?? {};
    if (!Array.isArray(body.messages)) throw new Refusal(400, 'messages array required');
    if (!chat.providers.hasKey(provider)) throw new Refusal(400, missingKey);

    const model = chat.providers.findServing(readTextField(body.model) ?? chat.getModelForProvider(provider));
    const stream = body.wantsPieces === true ? startNdjson(res) : undefined;
    const request = readProviderRequest(chat, req, { provider, model, path, stop: stream?.signal });
    const turns: ProcessedTurn[] = [];
    const ending: DirectRequest['ending'] = { answeredBy: model };
    const write = (event: DirectChatEvent) => stream?.write(event);
    const reader = stream && {
      tell: (text: string) => write({ type: 'text-piece', text }),
      signal: stream.signal,
    };
    let failure: string | undefined;
    try {
      await answer({ ...request, ...(await readLimits(chat, request, body)), turns, ending, reader });
    } catch (error) {
      failure = `${MODEL_FAMILIES[provider]} API error: ${chat.describeFailure(error)}`;
      if (!stream) throw new Refusal(500, failure);
    }
    // What has been read stays, with the reason why there is no more.
    const { answeredBy, ...howItEnded } = ending;
    const reply: ProviderChatReply = {
      ...toReply(turns, provider, answeredBy),
      ...howItEnded,
      ...(failure && { error: failure }),
    };
    if (stream) {
      write({ type: 'reply', reply });
      stream.end();
    } else res.json(reply);

    void chat.maybeSaveConversationTurn(req, {
      userMessage: findLastUserContent(request.messages),
      assistantMessage: joinAnswers(turns),
      isStopped: stream?.signal.aborted || undefined,
      isBrokenOff: failure !== undefined || undefined,
      provider,
      model: answeredBy,
      projectId: request.account.projectId,
      currentGraphId: request.graphId,
      actor: req.kestrelbayActor,
    });
  });
}

/** One call of the model, booked in the ledger. The inspector shows the first of a turn. */
export async function askModel(
  chat: ChatToolkit,
  { provider, model, tools, toolNotice, toolMode, account, turns, ending, reader }: DirectRequest,
  round: Omit<RoundRequest, 'model' | 'tools'>,
): Promise<RoundAnswer> {
  const { path: route } = PROVIDER_ROUTES[provider];
  const show = (sent: SentRequest) => chat.captureInspection({ ...sent, provider, model, route, toolMode });
  const isFirst = turns.length === 0;
  let separator = isFirst ? '' : '\n\n';
  const request = {
    ...round,
    model,
    tools,
    account,
    signal: reader?.signal,
    ...(isFirst && { onSend: show }),
  };
  const answer = await playInPieces((each) => chat.providers.playRound(provider, each), request, {
    tell:
      reader &&
      ((text) => {
        reader.tell(separator + text);
        separator = '';
      }),
    separator: '\n\n',
    onHalfAnswer({ text, usage, model: answerer }) {
      chat.recordUsageSafe({ ...account, provider, model: answerer, usage });
      ending.answeredBy = findAnswerer(model, answerer);
      if (text) turns.push(toTextTurn(text));
    },
  });
  const { usage, contextVariant } = answer;
  chat.recordUsageSafe({ ...account, provider, model: answer.model, contextVariant, usage });
  // After tools, a text of the route stands for the model's.
  const silence = isFirst && isSilent(answer) ? SILENT_ANSWER : undefined;
  ending.notice = [explainEnding(answer) ?? silence, toolNotice].filter(Boolean).join('\n\n') || undefined;
  ending.truncated = isTextCut(answer);
  ending.answeredBy = findAnswerer(model, answer.model);
  return answer;
}

export function toTextTurn(content: string): ProcessedTurn {
  return { type: 'assistantText', content, timestamp: new Date().toISOString() };
}

/** The output limit that the caller wants, within what the provider can give. */
export function readMaxTokens(
  { maxTokens }: JsonRecord,
  { fallback, max }: { fallback: number; max: number },
): number {
  if (typeof maxTokens !== 'number' || !Number.isFinite(maxTokens)) return fallback;
  return Math.min(Math.max(Math.floor(maxTokens), 1024), max);
}

/** What the caller lets the model do. */
async function readLimits(chat: ChatToolkit, request: ProviderRequest, body: JsonRecord) {
  const { tools, toolNotice } = await listRequestTools(chat, request);
  const isWorker = body.modelRole === 'implementer' || body.modelRole === 'executor';
  const roundtableLimit = isWorker ? MAX_TOOL_CALLS_OF_WORKERS : MAX_TOOL_CALLS_PER_ROUNDTABLE;
  const isForbidden = (name: string) => body.canWrite === false && WRITE_TOOLS.has(name);
  return {
    tools: tools.filter(({ name }) => !isForbidden(name)),
    toolNotice,
    executeTool: refuseTools(request.executeTool, isForbidden),
    maxToolCalls: request.toolMode === 'prefer' ? roundtableLimit : Number.POSITIVE_INFINITY,
    generation: recordOf(body.genOptions),
  };
}

function joinAnswers(turns: ProcessedTurn[]): string {
  return turns
    .flatMap((turn) => (turn.type === 'assistantText' ? [turn.content] : []))
    .filter((text) => text !== NO_TEXT_NOTICE)
    .join('\n');
}

function toReply(turns: ProcessedTurn[], provider: CloudProvider, model: string): ProviderChatReply {
  return {
    processedTurns: turns,
    selectedMemoryIds: [],
    context: {
      totalContextBlocks: turns.length,
      usedAdvancedFeatures: turns.some(({ type }) => type === 'toolCall'),
      usedDeepContext: false,
      directModel: model,
      model,
      provider,
    },
  };
}
