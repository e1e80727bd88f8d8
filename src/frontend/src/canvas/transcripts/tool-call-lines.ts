import { shortenText } from '#shared/texts/cut-text.js';
import { fence } from '../history/markdown.js';
import type { LinearToolCall } from './linear-messages.js';

const LONGEST_ARGUMENTS = 200;
const LONGEST_RESULT = 2000;

/** A tool call as an item of a Markdown list, its result as a code block within that item. */
export function describeToolCall(
  { name, args, result, status }: LinearToolCall,
  includeResult: boolean,
): string {
  const failed = status === 'error' ? ' (error)' : '';
  const line = `- \`${name}\`${failed} — ${describeArguments(args)}`;
  if (!includeResult || result === '') return line;
  return `${line}\n\n${fence(describeResult(result)).replace(/^/gm, '  ')}`;
}

function describeArguments(args: unknown): string {
  return shortenText(writeJson(args) ?? '{…}', LONGEST_ARGUMENTS);
}

function describeResult(result: unknown): string {
  const text = typeof result === 'string' ? result : (writeJson(result, 2) ?? String(result));
  return shortenText(text, LONGEST_RESULT, '\n… [truncated]');
}

/** Nothing for values that JSON cannot hold. */
function writeJson(value: unknown, indent?: number): string | undefined {
  try {
    return JSON.stringify(value, null, indent);
  } catch {
    return undefined;
  }
}
