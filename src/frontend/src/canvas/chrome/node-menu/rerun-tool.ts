import { errorMessage, type JsonRecord, ownValue } from '../../../../../shared/records.js';
import { getJson, sendJson } from '../../../lib/api.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { recordIn, textIn } from '../../graph/node-fields.js';

/** Asks the routes what the tool would ask. They know some arguments by other names. */
const RERUNS: Record<string, (args: JsonRecord, projectId: string) => Promise<unknown>> = {
  'memory-search': ({ query, maxResults, after, before, ...args }) =>
    getJson(
      `/api/memory-search?${toQuery({
        q: query,
        max: maxResults,
        timestamp_after: readTime(after),
        timestamp_before: readTime(before),
        ...args,
      })}`,
    ),
  'fs-read': ({ path, ...args }, projectId) =>
    sendJson('POST', '/api/fs/read', { filePath: path, projectId, ...args }),
  'fs-list': (args, projectId) => getJson(`/api/fs/list?${toQuery({ projectId, ...args })}`),
};

/** Calls a recorded tool again. When that fails, the earlier result stays: the conversation rests on it. */
export async function rerunTool(canvas: CanvasOps, nodeId: string): Promise<void> {
  const { toolName, toolArgs, toolResult } = canvas.getNode(nodeId)?.data ?? {};
  const name = textIn(toolName);
  if (!name) return;
  canvas.updateNodeData(nodeId, { status: 'pending', toolResult: 'Running…' });
  try {
    const rerun = ownValue(RERUNS, name);
    if (!rerun) throw new Error('Re-run not supported for this tool');
    const result = await rerun(recordIn(toolArgs), canvas.projectId);
    canvas.updateNodeData(nodeId, { status: 'success', toolResult: result, errorDetails: undefined });
  } catch (error) {
    canvas.updateNodeData(nodeId, { status: 'error', toolResult, errorDetails: errorMessage(error) });
  }
}

function toQuery(args: JsonRecord): string {
  const given = Object.entries(args).filter(([, value]) => value !== undefined && value !== null);
  return new URLSearchParams(given.map(([name, value]) => [name, String(value)])).toString();
}

function readTime(date: unknown): number | undefined {
  return Date.parse(textIn(date)) || undefined;
}
