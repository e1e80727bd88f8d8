import { explainSilence, readRefusal, sendJson } from '#lib/server/api.js';
import { failWith } from '#lib/server/explain-failure.js';
import { withStreamSlot } from '#lib/server/stream-slots.js';
import { readTypedNumber } from '#lib/words/read-typed-number.js';
import type {
  CustomNodeRun,
  CustomNodeRunEvent,
  ToolRun,
  ToolRunAnswer,
} from '#shared/graph/custom-nodes.js';
import { readNdjson } from '#shared/values/ndjson.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { CustomNode, InputField } from '../read-custom-node.js';

export type ToolRequest = {
  toolArgs: JsonRecord;
  projectId?: string;
  /** Given for nodes that read what leads to them. */
  upstream?: string;
  /** Ends work that takes long. */
  signal?: AbortSignal;
};

/** Runs the node's tool, or the several of work that takes long, and gives what came of it. */
export function executeMappedTool(node: CustomNode, request: ToolRequest): Promise<unknown> {
  const run = node.isLongRunning
    ? withStreamSlot(() => runLong(node.id, request), { signal: request.signal })
    : runOnce(node.tool!, request);
  return run.then(requireSuccess).catch(failWith({ otherwise: 'Tool execution failed ({status})' }));
}

/** Tools tell in their result what went wrong. A number there is one of theirs, such as the error of a measurement. */
function requireSuccess(result: unknown): unknown {
  const error = textOf(recordOf(result).error);
  if (error) throw new Error(error);
  return result;
}

async function runOnce(toolName: string, { toolArgs, projectId }: ToolRequest): Promise<unknown> {
  const body: ToolRun = { toolName, toolArgs, projectId };
  const answer = await sendJson<ToolRunAnswer>('POST', '/api/tools/execute', body);
  if (!answer.success) throw new Error(answer.error);
  return answer.result;
}

async function runLong(
  nodeId: string,
  { toolArgs, projectId, upstream, signal }: ToolRequest,
): Promise<unknown> {
  const body: CustomNodeRun = { args: toolArgs, projectId, _upstreamContext: upstream };
  const response = await fetch(`/api/custom-node-execute/${encodeURIComponent(nodeId)}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
    signal,
  }).catch(explainSilence);
  if (!response.ok) throw await readRefusal(response);
  if (!response.body) throw new Error('Custom node stream returned no body.');
  let last: CustomNodeRunEvent | undefined;
  let result: unknown;
  for await (const event of readNdjson(response.body)) {
    // The server's own events.
    last = event as CustomNodeRunEvent;
    if (last.type === 'error') throw new Error(last.error || 'Custom node stream failed.');
    if (last.type === 'result') result = last.result;
  }
  if (last?.type !== 'done' && last?.type !== 'result') throw new Error('Custom node stream failed.');
  return result;
}

export type FieldValues = Record<string, unknown>;

/** What the tool last ran with, else what the node's author suggests. */
export function startValues(fields: InputField[], lastArgs: JsonRecord = {}): FieldValues {
  return Object.fromEntries(
    fields.map(({ name, type, default: start }) => {
      const last = Object.hasOwn(lastArgs, name) ? lastArgs[name] : undefined;
      return [name, last ?? start ?? (type === 'boolean' ? false : '')];
    }),
  );
}

/** What the user has entered in the form of a tool's arguments. Throws the first thing that is missing or no number. */
export function toToolArgs(fields: InputField[], values: FieldValues): JsonRecord {
  const missing = fields.find(({ name, isRequired }) => isRequired && !String(values[name] ?? '').trim());
  if (missing) throw new Error(`${missing.label} is required.`);
  return Object.fromEntries(
    fields.map(({ name, label, type }) => {
      const value = values[name];
      const isTyped = type === 'number' && typeof value === 'string' && value !== '';
      const number = isTyped ? readTypedNumber(value) : value;
      if (isTyped && number === null) throw new Error(`${label}: “${value}” is no number.`);
      return [name, number];
    }),
  );
}
