import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { CUSTOM_NODE_PREFIX } from '#shared/graph/node-families.js';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import { recordIn, textIn } from '../graph/node-fields.js';
import { filterLocalLogs } from '../nodes/chat/response/local-stream-text.js';

// Later versions find these texts in files that earlier ones have written.
const OMITTED_RESULT = { redacted: true, message: '[export] full tool result omitted' };
const OMITTED_TEXT = '[full memory-search results were not included in this export]';

/** Tools whose calls are emptied even before they have a result. */
const PRIVATE_TOOLS = ['memory-search', 'fs-read', 'fs-list'];

type ChangeCall = (call: JsonRecord) => JsonRecord;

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

/**
 * Nodes keep tool calls in several places: one call, also on nodes of the user's own, a group of them, or those that
 * models made in a roundtable.
 */
function changeToolCalls(type: string | undefined, data: NodeData, change: ChangeCall): NodeData {
  if (type === 'toolCall' || type?.startsWith(CUSTOM_NODE_PREFIX)) return change(data);
  if (type === 'toolCallGroup') return { ...data, toolCalls: changeEach(data.toolCalls, change) };
  if (type !== 'enhancedLumoraResponse') return data;
  const changeEntry: ChangeCall = (entry) => (entry.type === 'toolCall' ? change(entry) : entry);
  return {
    ...data,
    synthesisToolCalls: changeEach(data.synthesisToolCalls, change),
    roundtableResults: changeEach(data.roundtableResults, (answer) => ({
      ...answer,
      thread: changeEach(answer.thread, changeEntry),
    })),
  };
}

function changeEach(list: unknown, change: ChangeCall): unknown {
  return Array.isArray(list) ? list.map((item) => (isRecord(item) ? change(item) : item)) : list;
}

function omitResult(call: JsonRecord): JsonRecord {
  const { toolName, toolResult, resultText, result } = call;
  const isPrivate = PRIVATE_TOOLS.some((tool) => textIn(toolName).startsWith(tool));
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
    [toolResult, result].some((value) => textIn(recordIn(value).message).includes('[export]')) ||
    textIn(resultText).includes('not included in this export')
  );
}
