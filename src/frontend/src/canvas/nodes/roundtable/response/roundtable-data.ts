import type { ChatProvider } from '#shared/graph/node-families.js';
import type { RoundtableResult, ThreadEntry } from '#shared/graph/roundtable-run.js';
import type { ChatResponseData } from '../../kit/node-data.js';

export type RoundtableResponseData = ChatResponseData & {
  roundtableResults?: RoundtableResult[];
  synthesisProcess?: { stage?: string; progress?: number };
  /** Why the synthesis, or a part of it, is missing. */
  synthesisError?: string;
  /** Tools that were called while the synthesis was written. */
  synthesisToolCalls?: ThreadEntry[];
  costBreakdown?: unknown;
  /** The stored transcript of the run. */
  runId?: string;
  canceled?: boolean;
};

const MODEL_FAMILIES = ['gpt', 'claude', 'gemini', 'grok'] as const;

export function participantOf({ provider, model = '' }: RoundtableResult): ChatProvider {
  if (provider === 'local') return 'local';
  return MODEL_FAMILIES.find((family) => model.includes(family)) ?? 'gpt';
}

export function answerOf({ text, response, thread }: RoundtableResult): string {
  return text || response || thread?.at(-1)?.text || '';
}

export function hasFailed({ text = '', error }: RoundtableResult): boolean {
  return text.startsWith('Error: ') || Boolean(error && !text);
}

export function isToolCall({ type, role }: ThreadEntry): boolean {
  return type === 'toolCall' || role === 'tool';
}
