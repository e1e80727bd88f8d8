import type { ChatProvider } from '#shared/graph/node-families.js';
import type { RoundtableResult, ThreadEntry } from '#shared/graph/roundtable-run.js';
import { FAMILY_KEYS } from '#shared/models/catalog.js';
import { ownValue } from '#shared/values/unknown-values.js';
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

const FAMILIES: Record<string, ChatProvider> = { ...FAMILY_KEYS, local: 'local' };

export function participantOf({ provider = '', model = '' }: RoundtableResult): ChatProvider {
  return (
    ownValue(FAMILIES, provider) ??
    Object.values(FAMILY_KEYS).find((family) => model.includes(family)) ??
    'gpt'
  );
}

/** By which a text is found while a model writes it. */
export function nameGrowingText(nodeId: string, speaker: string): string {
  return `${nodeId}/${speaker}`;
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
