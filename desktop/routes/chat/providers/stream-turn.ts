import type { ChatStreamEvent, ChatStreamResult } from '#shared/chat/chat-events.js';
import { isRecord } from '#shared/values/unknown-values.js';
import type { ToolDefinition } from '../../../utils/models/chat/tool-converters.js';
import type {
  ProposedToolCall,
  RoundAnswer,
  RoundRequest,
  ToolResult,
} from '../../../utils/models/model-rounds/model-round.js';
import { explainEnding, isTextCut, joinTexts } from '../../../utils/models/model-rounds/read-answer.js';
import { playToolLoop, type ToolLoop } from '../../../utils/models/tool-loop/tool-loop.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import { showRefusedCall } from '../show-refused-call.js';
import type { ProviderRequest } from './provider-request.js';
import { PROVIDER_ROUTES } from './provider-routes.js';
import { REPETITION, runTool } from './request-tools.js';
import { summarizeSearch } from './search-summary.js';

export type StreamTurn = ProviderRequest & {
  tools: ToolDefinition[];
  write(event: ChatStreamEvent): void;
  /** The newest words of the model: what the turn comes to if nothing follows. */
  finalText: string;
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
    ...loop,
  });
  // A turn of tools alone would else end as if the model had nothing to say.
  if (end === 'out-of-steps') turn.write({ type: 'assistantText', text: STEPS_USED_UP, notice: true });
}

/** One call of the model. The inspector shows what was sent; the caller and the ledger are told what it has cost. */
export async function askModel(
  chat: ChatToolkit,
  { provider, model, tools, toolMode, account, write }: StreamTurn,
  round: Omit<RoundRequest, 'model' | 'tools'>,
): Promise<RoundAnswer> {
  const route = `${PROVIDER_ROUTES[provider].path}/stream`;
  const answer = await chat.providers.playRound(provider, {
    ...round,
    model,
    tools,
    onSend: (sent) => chat.captureInspection({ ...sent, provider, model, route, streaming: true, toolMode }),
  });
  const { usage, contextVariant } = answer;
  const call = { provider, model: answer.model, ...(contextVariant && { contextVariant }) };
  write({ type: 'usage', ...call, ...usage, timestamp: new Date().toISOString() });
  chat.recordUsageSafe({ ...account, ...call, usage });
  return answer;
}

/** Shows what the model says. False when no tool is to run: it has none, or says no more, as the notice explains. */
export function sayAnswer(turn: StreamTurn, answer: RoundAnswer, separator: string): boolean {
  const text = joinTexts(answer, separator);
  if (text) {
    turn.finalText = text;
    turn.ending = { truncated: isTextCut(answer) };
    turn.write({ type: 'assistantText', text });
  }
  const notice = explainEnding(answer);
  // Shown, but not said by the model: memory keeps only its own words.
  if (notice) turn.write({ type: 'assistantText', text: notice, notice: true });
  return !notice && turn.toolMode !== 'none';
}

/** Runs a tool in front of the caller's eyes. */
export async function runStreamedTool(
  turn: StreamTurn,
  call: ProposedToolCall,
  id: string,
  executeTool = turn.executeTool,
): Promise<ToolResult> {
  const { name, arguments: args } = call;
  turn.write({ type: 'tool-start', tool: { id, name, args } });
  const outcome = await runTool(executeTool, call);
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
