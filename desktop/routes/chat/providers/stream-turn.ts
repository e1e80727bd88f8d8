import type { ChatStreamEvent, ChatStreamResult } from '../../../../src/shared/chat-events.js';
import { isRecord } from '../../../../src/shared/unknown-values.js';
import type { ToolDefinition } from '../../../utils/models/chat/tool-converters.js';
import type {
  RoundAnswer,
  RoundRequest,
  RoundToolCall,
  ToolResult,
} from '../../../utils/models/model-rounds/model-round.js';
import { explainEnding, isTextCut, joinTexts } from '../../../utils/models/model-rounds/read-answer.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import type { ProviderRequest } from './provider-request.js';
import { PROVIDER_ROUTES } from './provider-routes.js';
import { guardArguments, runTool } from './request-tools.js';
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

/** Shows what the model says. False when it says no more, as the notice behind it explains. */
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
  return !notice;
}

/** A turn of tools alone would else end as if the model had nothing to say. */
export function sayStepsUsedUp(turn: StreamTurn): void {
  turn.write({ type: 'assistantText', text: STEPS_USED_UP, notice: true });
}

/** Runs a tool in front of the caller's eyes. */
export async function runStreamedTool(
  turn: StreamTurn,
  call: RoundToolCall,
  executeTool = turn.executeTool,
): Promise<ToolResult> {
  const { id = newToolId(), name, arguments: args, argsError } = call;
  turn.write({ type: 'tool-start', tool: { id, name, args } });
  const { result, images, ...ran } = await runTool(guardArguments(executeTool, argsError), name, args);
  const status = isRefusal(result) ? 'error' : ran.status;
  // A search that failed has not found nothing.
  if (name === 'memory-search' && status === 'success') turn.write(summarizeSearch(args, result));
  turn.write({ type: 'tool-result', tool: { id, name }, result, status });
  return { call, result, images, isError: status === 'error' };
}

function isRefusal(result: unknown): boolean {
  return isRecord(result) && typeof result.result === 'string' && REFUSAL.test(result.result);
}

function newToolId(): string {
  const random = Math.floor(Math.random() * 36 ** 4);
  return `tool_${Date.now()}_${random.toString(36).padStart(4, '0')}`;
}
