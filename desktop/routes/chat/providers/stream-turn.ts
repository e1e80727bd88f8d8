import type { ChatStreamEvent, ChatStreamResult } from '../../../../src/shared/chat-events.js';
import { isRecord, type JsonRecord } from '../../../../src/shared/records.js';
import type { ToolDefinition } from '../../../utils/chat/tool-converters.js';
import { extractUsage } from '../../../utils/usage-log/log-api-usage.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import type { ProviderRequest } from './provider-request.js';
import { runTool, type ToolOutcome } from './request-tools.js';
import { summarizeSearch } from './search-summary.js';

export type StreamTurn = ProviderRequest & {
  tools: ToolDefinition[];
  write(event: ChatStreamEvent): void;
  /** The newest words of the model: what the turn comes to if nothing follows. */
  finalText: string;
  /** What the last event says otherwise than usual. */
  ending?: Partial<ChatStreamResult>;
};

type StreamedCall = { id?: string; name: string; args: JsonRecord };

/** Some tools report a refusal as an ordinary text. */
const REFUSAL = /^(access denied|mcp error)/i;

export function sayText(turn: StreamTurn, text: string): void {
  if (!text) return;
  turn.finalText = text;
  turn.write({ type: 'assistantText', text });
}

/** Tells the caller and the ledger what a call has cost. */
export function reportUsage(
  chat: ChatToolkit,
  { provider, model: configuredModel, account, write }: StreamTurn,
  response: unknown,
  sent: { model?: string; contextVariant?: '1m' | 'standard' } = {},
): void {
  const usage = extractUsage(provider, response);
  if (!usage) return;
  const call = { provider, model: configuredModel, ...sent };
  write({ type: 'usage', ...call, ...usage, timestamp: new Date().toISOString() });
  chat.recordUsageSafe({ ...account, ...call, usage });
}

/** Runs a tool in front of the caller's eyes. */
export async function runStreamedTool(
  turn: StreamTurn,
  { id = newToolId(), name, args }: StreamedCall,
  executeTool = turn.executeTool,
): Promise<ToolOutcome & { id: string }> {
  turn.write({ type: 'tool-start', tool: { id, name, args } });
  const { result, image, ...ran } = await runTool(executeTool, name, args);
  const status = isRefusal(result) ? 'error' : ran.status;
  // A search that failed has not found nothing.
  if (name === 'memory-search' && status === 'success') turn.write(summarizeSearch(args, result));
  turn.write({ type: 'tool-result', tool: { id, name }, result, status });
  return { id, result, image, status };
}

function isRefusal(result: unknown): boolean {
  return isRecord(result) && typeof result.result === 'string' && REFUSAL.test(result.result);
}

function newToolId(): string {
  const random = Math.floor(Math.random() * 36 ** 4);
  return `tool_${Date.now()}_${random.toString(36).padStart(4, '0')}`;
}
