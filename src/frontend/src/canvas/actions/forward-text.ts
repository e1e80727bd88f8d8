import type { CanvasNode } from '../../../../shared/graph/graph-records.js';
import { isRecord } from '../../../../shared/records.js';

const WRITING_TOOLS = ['write_file_content', 'edit_file_section'];

/**
 * What the next model is told: the answer, and what the tools before it have done. `upstream` are the nodes from the
 * answer up to its input node. Empty when there is nothing to tell.
 */
export function composeForwardText({ data }: CanvasNode, upstream: CanvasNode[]): string {
  const answer = typeof data.content === 'string' ? data.content : '';
  const hasAnswer = answer.trim() !== '';
  const calls = upstream.flatMap(readToolCall);
  const written = calls.filter(({ tool, path }) => path && WRITING_TOOLS.includes(tool));
  const files = written.map(({ path }) => `- ${path}`);

  if (files.length > 0 && hasAnswer) {
    return [
      answer,
      '',
      '[Auto-forward context] The previous model wrote files to the project workspace:',
      ...files,
      'Use read_file_content to read the files, then enhance or continue the work.',
    ].join('\n');
  }
  if (files.length > 0) {
    return [
      'The previous model wrote files to the project workspace:',
      ...files,
      '',
      'Use read_file_content to read the files and continue the task.',
    ].join('\n');
  }
  if (hasAnswer || calls.length === 0) return hasAnswer ? answer : '';
  const trail = calls.map(({ tool, path }) => (path ? `${tool} (${path})` : tool)).join(', ');
  return `The previous model used tools: ${trail}. Check the project workspace for any files created and continue the task.`;
}

function readToolCall({ type, data }: CanvasNode): { tool: string; path?: string }[] {
  if (type !== 'toolCall' || typeof data.toolName !== 'string' || !data.toolName) return [];
  const args = readArguments(data.toolArgs);
  const path = args.filePath || args.path;
  return [{ tool: data.toolName, path: typeof path === 'string' ? path : undefined }];
}

function readArguments(args: unknown): Record<string, unknown> {
  try {
    const parsed: unknown = typeof args === 'string' ? JSON.parse(args) : args;
    return isRecord(parsed) ? parsed : {};
  } catch {
    return {};
  }
}
