import { getJson, sendJson } from '#lib/server/api.js';
import { toDate, toEnd } from '#shared/values/local-day.js';
import { errorMessage, type JsonRecord, ownValue, textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { readToolArgs } from '../../nodes/tools/write-tools.js';

/** Asks the routes what the tool would ask. They know some arguments by other names. */
const RERUNS: Record<string, (args: JsonRecord, projectId: string) => Promise<unknown>> = {
  'memory-search': ({ query, maxResults, after, before, ...args }) =>
    getJson(
      `/api/memory-search?${toQuery({
        q: query,
        max: maxResults,
        timestamp_after: readTime(after, toDate),
        timestamp_before: readTime(before, toEnd),
        // As a record, like the tool's own result: later turns are told nothing of a bare list.
        meta: 1,
        forModels: true,
        ...args,
      })}`,
    ),
  'fs-read': ({ path, ...args }, projectId) =>
    sendJson('POST', '/api/fs/read', { filePath: path, ...args, projectId }),
  'fs-list': (args, projectId) => getJson(`/api/fs/list?${toQuery({ ...args, projectId })}`),
};

export function canRerun(toolName: unknown): boolean {
  return Object.hasOwn(RERUNS, textOf(toolName));
}

/** Calls a recorded tool again. When that fails, the earlier result stays: the conversation rests on it. */
export async function rerunTool(canvas: CanvasOps, nodeId: string): Promise<void> {
  const { toolName, toolArgs, toolResult, status } = canvas.getNode(nodeId)?.data ?? {};
  const name = textOf(toolName);
  if (!name || status === 'pending') return;
  canvas.updateNodeData(nodeId, { status: 'pending', toolResult: 'Running…' });
  try {
    const rerun = ownValue(RERUNS, name);
    if (!rerun) throw new Error('Re-run not supported for this tool');
    const result = await rerun(readToolArgs(toolArgs), canvas.projectId);
    canvas.updateNodeData(nodeId, { status: 'success', toolResult: result, errorDetails: undefined });
  } catch (error) {
    canvas.updateNodeData(nodeId, { status: 'error', toolResult, errorDetails: errorMessage(error) });
  }
}

function toQuery(args: JsonRecord): string {
  const given = Object.entries(args).filter(([, value]) => value !== undefined && value !== null);
  return new URLSearchParams(given.map(([name, value]) => [name, String(value)])).toString();
}

/** A date alone means that day where the user is: from its first moment on, or to its last. */
function readTime(date: unknown, toMoment: (text: string) => Date): number | undefined {
  if (typeof date === 'number') return date;
  return toMoment(textOf(date).trim()).getTime() || undefined;
}
