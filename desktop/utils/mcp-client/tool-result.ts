import type { Result } from '@modelcontextprotocol/sdk/types.js';
import { isRecord } from '../../../src/shared/records.js';

export type ToolResult = { result: string } | { error: string };

const MAX_DATA_LENGTH = 1000;

/** What the model is told of a call: the texts, or the whole answer when it holds none. */
export function readToolResult(answer: Result): ToolResult {
  const content = Array.isArray(answer.content) ? answer.content.filter(isRecord) : [];
  const text = content
    .filter((item) => item.type === 'text' && typeof item.text === 'string')
    .map((item) => item.text)
    .join('\n\n');
  if (answer.isError) return { error: text || 'MCP tool reported an error (no message)' };
  return { result: text || JSON.stringify(answer, withoutMedia, 2) };
}

/** No model can read a picture as letters, and one would fill its whole memory. */
function withoutMedia(key: string, value: unknown): unknown {
  const isMedia = (key === 'data' || key === 'blob') && typeof value === 'string';
  return isMedia && value.length > MAX_DATA_LENGTH ? `(${value.length} characters left out)` : value;
}
