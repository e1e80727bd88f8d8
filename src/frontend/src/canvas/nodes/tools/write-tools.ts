import { parseMaybeJson } from '#shared/values/parse-maybe-json.js';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import type { ToolCall } from './tool-call-data.js';

const WRITE_TOOL_NAMES = ['write_file_content', 'fs-write', 'fs_write'];

function isWriteTool(toolName: string | undefined): boolean {
  return WRITE_TOOL_NAMES.includes(toolName ?? '');
}

/** The arguments of a call; none for a text that is no JSON. */
export function readToolArgs(toolArgs: unknown): JsonRecord {
  const args = parseMaybeJson(toolArgs);
  return isRecord(args) ? args : {};
}

export function findWrittenFile({ toolName, toolArgs, status }: ToolCall) {
  if (!isWriteTool(toolName) || status !== 'success') return null;
  // Models mix up the names of the path, and the tool takes both.
  const { path, filePath = path, content } = readToolArgs(toolArgs);
  return typeof filePath === 'string' && filePath && typeof content === 'string' && content
    ? { filePath, content }
    : null;
}
