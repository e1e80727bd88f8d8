import type { ChatStreamEvent, ChatStreamResult } from '#shared/chat/chat-events.js';
import { findAnswerer } from '#shared/models/serving-model.js';
import { isRecord } from '#shared/values/unknown-values.js';
import type { ToolDefinition } from '../../../utils/models/chat/tool-converters.js';
import type {
  ProposedToolCall,
  RoundAnswer,
  RoundRequest,
  ToolResult,
} from '../../../utils/models/model-rounds/model-round.js';
import { playInPieces } from '../../../utils/models/model-rounds/play-in-pieces.js';
import {
  explainEnding,
  explainSilence,
  isTextCut,
  joinTexts,
} from '../../../utils/models/model-rounds/read-answer.js';
import { playToolLoop, type ToolLoop } from '../../../utils/models/tool-loop/tool-loop.js';
import { showingProgress } from '../../../utils/models/tool-loop/tool-progress.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import { showRefusedCall } from '../show-refused-call.js';
import type { ProviderRequest } from './provider-request.js';
import { PROVIDER_ROUTES } from './provider-routes.js';
import { REPETITION, runTool } from './request-tools.js';
import { summarizeSearch } from './search-summary.js';

export type StreamTurn = ProviderRequest & {
  tools: ToolDefinition[];
  write(event: ChatStreamEvent): void;
  /** The caller reads along while the model writes. */
  wantsPieces: boolean;
  /** Between the texts of one answer of the model. */
  separator: string;
  /** Aborted when the user stops the turn: no further call and no further tool begins. */
  stop: AbortSignal;
  /** The newest words of the model: what the turn comes to if nothing follows. */
  finalText: string;
  /** Who has given the newest answer. */
  answeredBy: string;
  /** Set once a tool has run. */
  hasActed?: true;
  /** What the last event says otherwise than usual. */
  ending?: Partial<ChatStreamResult>;
};

/** Some tools report a refusal as an ordinary text. */
const REFUSAL = /^(access denied|mcp error)/i;

const STEPS_USED_UP =
  '⚠️ The model has used up the steps of this turn before it finished its answer. Ask it to go on.';

/** Lets the model call tools in front of the caller's eyes until it answers without one. */
export async function playStreamedRounds(
  turn: StreamTurn,
  loop: Pick<ToolLoop<RoundAnswer>, 'askModel' | 'tellModel' | 'limits'> &
    Partial<Pick<ToolLoop<RoundAnswer>, 'runCall'>>,
): Promise<void> {
  const end = await playToolLoop({
    runCall: (call, id) => runStreamedTool(turn, call, id),
    refuseCall(refused) {
      const { status, result } = showRefusedCall(turn.write, refused);
      return status === 'error' ? result : undefined;
    },
    ...REPETITION,
    signal: turn.stop,
    stopsBetweenTools: true,
    ...loop,
  });
  // A turn of tools alone would else end as if the model had nothing to say.
  if (end === 'out-of-steps') turn.write({ type: 'assistantText', text: STEPS_USED_UP, notice: true });
}

/** One call of the model. The inspector shows what was sent; the caller and the ledger are told what it has cost. */
export async function askModel(
  chat: ChatToolkit,
  turn: StreamTurn,
  round: Omit<RoundRequest, 'model' | 'tools'>,
  { waitsForCall }: { waitsForCall?: boolean } = {},
): Promise<RoundAnswer> {
  const { provider, model, tools, toolMode, account, write, wantsPieces, separator, stop } = turn;
  const route = `${PROVIDER_ROUTES[provider].path}/stream`;
  const request: RoundRequest = {
    ...round,
    model,
    tools,
    account,
    signal: stop,
    onSend: (sent) => chat.captureInspection({ ...sent, provider, model, route, streaming: true, toolMode }),
  };
  const answer = await playInPieces((request) => chat.providers.playRound(provider, request), request, {
    tell: wantsPieces ? (text) => write({ type: 'text-piece', text }) : undefined,
    separator,
    waitsForCall,
    onHalfAnswer({ text, usage, model: answerer }) {
      chat.recordUsageSafe({ ...account, provider, model: answerer, usage });
      turn.answeredBy = findAnswerer(model, answerer);
      if (text) say(turn, text);
    },
  });
  turn.answeredBy = findAnswerer(model, answer.model);
  const { usage, contextVariant } = answer;
  const call = { provider, model: answer.model, ...(contextVariant && { contextVariant }) };
  write({ type: 'usage', ...call, ...usage, timestamp: new Date().toISOString() });
  chat.recordUsageSafe({ ...account, ...call, usage });
  return answer;
}

/**
 * Shows what the model says. False when no tool is to run: it has none, or says no more, as the notice explains. Throws where
 * the turn would end without a word.
 */
export function sayAnswer(turn: StreamTurn, answer: RoundAnswer): boolean {
  const text = joinTexts(answer, turn.separator);
  if (text) {
    say(turn, text);
    turn.ending = { truncated: isTextCut(answer) };
  }
  const { finalText, hasActed = false } = turn;
  const notice = explainEnding(answer) ?? explainSilence(answer, { hasSpoken: finalText !== '', hasActed });
  // Shown, but not said by the model: memory keeps only its own words.
  if (notice) turn.write({ type: 'assistantText', text: notice, notice: true });
  return !notice && turn.toolMode !== 'none';
}

function say(turn: StreamTurn, text: string): void {
  turn.finalText = text;
  turn.write({ type: 'assistantText', text });
}

/** Runs a tool in front of the caller's eyes. */
export async function runStreamedTool(
  turn: StreamTurn,
  call: ProposedToolCall,
  id: string,
  executeTool = turn.executeTool,
): Promise<ToolResult> {
  const { name, arguments: args } = call;
  turn.hasActed = true;
  turn.write({ type: 'tool-start', tool: { id, name, args } });
  const show = (text: string) => turn.write({ type: 'tool-progress', tool: { id, name }, text });
  const outcome = await showingProgress(show, () => runTool(executeTool, call));
  const { result } = outcome;
  const isError = outcome.isError || isRefusal(result);
  // A search that failed has not found nothing.
  if (name === 'memory-search' && !isError) turn.write(summarizeSearch(args, result));
  turn.write({ type: 'tool-result', tool: { id, name }, result, status: isError ? 'error' : 'success' });
  return { ...outcome, isError };
}

function isRefusal(result: unknown): boolean {
  return isRecord(result) && typeof result.result === 'string' && REFUSAL.test(result.result);
}
