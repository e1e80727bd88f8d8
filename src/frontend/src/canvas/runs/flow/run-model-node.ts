import { ApiError, sendJson } from '#lib/server/api.js';
import type { ProviderChatReply } from '#shared/chat/chat-reply.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { isRecord, ownValue, textOf } from '#shared/values/unknown-values.js';

const SYSTEM =
  'You are a helpful AI assistant in a data flow. Process the inputs and provide a concise response.';
const PROMPT = 'Inputs received: {{inputs}}. What is your output based on these?';

/** Lets a model make something of what has flowed to a node. */
export async function runModelNode(
  { id, data }: CanvasNode,
  inputs: Record<string, unknown>,
  graphId: string,
): Promise<{ status: 'completed' | 'error'; output: string }> {
  const messages = [
    { role: 'system', content: textOf(data.system) || SYSTEM },
    { role: 'user', content: fillIn(textOf(data.prompt) || PROMPT, inputs) },
  ];
  const session = `flow-node-${id}-${graphId}`;
  try {
    // The flow has written the message: remembered, it would pass for something that the user has said.
    const body = { session, messages, currentGraphId: graphId, toolsAllowed: [], noMemoryCapture: true };
    const { processedTurns, failed, error } = await sendJson<ProviderChatReply>('POST', '/api/chat', body);
    if (failed) return { status: 'error', output: error || 'AI call failed' };
    const texts = processedTurns.flatMap((turn) => (turn.type === 'assistantText' ? [turn.content] : []));
    return { status: 'completed', output: texts.join('\n') || 'No AI output' };
  } catch (error) {
    if (error instanceof ApiError) return { status: 'error', output: error.message || 'AI call failed' };
    throw error;
  }
}

/** In one pass: an input that holds a placeholder itself stays as it is. */
function fillIn(prompt: string, inputs: Record<string, unknown>): string {
  return prompt.replace(/\{\{inputs(?:\.([^{}]+))?\}\}/g, (placeholder, sourceId?: string) => {
    if (sourceId === undefined) return JSON.stringify(inputs, null, 2);
    if (!Object.hasOwn(inputs, sourceId)) return placeholder;
    const value = ownValue(inputs, sourceId);
    return isRecord(value) || Array.isArray(value) ? JSON.stringify(value) : String(value);
  });
}
