import { isRecord, type JsonRecord } from '../values/unknown-values.js';
import type { NodeData } from './graph-records.js';
import { CUSTOM_NODE_PREFIX } from './node-families.js';

type ChangeCall = (call: JsonRecord) => JsonRecord;

/**
 * Nodes keep tool calls in several places: one call, also on nodes of the user's own, a group of them, or those that
 * models made in a roundtable.
 */
export function changeToolCalls(type: string | undefined, data: NodeData, change: ChangeCall): NodeData {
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
