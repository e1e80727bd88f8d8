import type { CanvasNode } from '#shared/graph/graph-records.js';
import { restoreCode } from '#shared/graph/moved-code.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { readToolArgs } from '../nodes/tools/write-tools.js';

/** Between an answer and the files that its model wrote. */
export const FORWARD_NOTE = '\n\n[Auto-forward context] ';

const WRITING_TOOLS = ['write_file_content', 'edit_file_section'];
const FAILURES = ['error', 'blocked'];

type ForwardedCall = { tool: string; path: string; hasWritten: boolean };

/**
 * What the next model is told: the answer, and what the tools before it have done. `upstream` are the nodes from the
 * answer up to its input node. Empty when there is nothing to tell.
 */
export function composeForwardText({ data }: CanvasNode, upstream: CanvasNode[]): string {
  const answer = restoreCode(textOf(data.content), data);
  const hasAnswer = answer.trim() !== '';
  const calls = upstream.flatMap(readCalls);
  const written = new Set(calls.filter(({ hasWritten }) => hasWritten).map(({ path }) => `- ${path}`));

  if (written.size > 0 && hasAnswer) {
    return [
      `${answer}${FORWARD_NOTE}The previous model wrote files to the project workspace:`,
      ...written,
      'Use read_file_content to read the files, then enhance or continue the work.',
    ].join('\n');
  }
  if (written.size > 0) {
    return [
      'The previous model wrote files to the project workspace:',
      ...written,
      '',
      'Use read_file_content to read the files and continue the task.',
    ].join('\n');
  }
  if (hasAnswer || calls.length === 0) return hasAnswer ? answer : '';
  const trail = calls.map(({ tool, path }) => (path ? `${tool} (${path})` : tool)).join(', ');
  return `The previous model used tools: ${trail}. Check the project workspace for any files created and continue the task.`;
}

/** The calls that a node shows, the last one first, as the walk up to the input node meets them. */
function readCalls({ type, data }: CanvasNode): ForwardedCall[] {
  if (type === 'toolCall') return readCall(data);
  return type === 'toolCallGroup' ? listOf(data.toolCalls).flatMap(readCall).reverse() : [];
}

function readCall(call: unknown): ForwardedCall[] {
  const { toolName, toolArgs, status } = recordOf(call);
  const tool = textOf(toolName);
  if (!tool) return [];
  const args = readToolArgs(toolArgs);
  const path = textOf(args.filePath) || textOf(args.path);
  const hasWritten = path !== '' && WRITING_TOOLS.includes(tool) && !FAILURES.includes(textOf(status));
  return [{ tool, path, hasWritten }];
}
