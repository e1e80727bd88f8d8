import { changeToolCalls } from '#shared/graph/change-tool-calls.js';
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { filterLocalLogs } from '../nodes/chat/response/local-stream-text.js';

// Later versions find these texts in files that earlier ones have written.
const OMITTED_RESULT = { redacted: true, message: '[export] full tool result omitted' };
const OMITTED_TEXT = '[full memory-search results were not included in this export]';

/** Tools whose calls are emptied even before they have a result. */
const PRIVATE_TOOLS = ['memory-search', 'fs-read', 'fs-list'];

/** A node without the results of its tool calls, which can hold the user's memories and files. */
export function omitToolResults({ type, data }: CanvasNode): NodeData {
  const emptied = changeToolCalls(type, data, omitResult);
  return type === 'localChatResponse' && typeof data.logs === 'string'
    ? { ...emptied, logs: filterLocalLogs(data.logs) }
    : emptied;
}

export function countOmittedResults({ type, data }: CanvasNode): number {
  let count = 0;
  changeToolCalls(type, data, (call) => {
    if (isOmitted(call)) count++;
    return call;
  });
  return count;
}

function omitResult(call: JsonRecord): JsonRecord {
  const { toolName, toolResult, resultText, result } = call;
  const isPrivate = PRIVATE_TOOLS.some((tool) => textOf(toolName).startsWith(tool));
  return {
    ...call,
    ...(result ? { result: OMITTED_RESULT } : {}),
    ...(isPrivate || toolResult || resultText
      ? { toolResult: OMITTED_RESULT, resultText: OMITTED_TEXT }
      : {}),
  };
}

function isOmitted({ toolResult, result, resultText }: JsonRecord): boolean {
  return (
    [toolResult, result].some((value) => textOf(recordOf(value).message).includes('[export]')) ||
    textOf(resultText).includes('not included in this export')
  );
}
