import type { WindowEvents } from '#lib/window/window-events.js';
import type { CustomNodeDefinition } from '#shared/graph/custom-nodes.js';
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { CUSTOM_NODE_PREFIX } from '#shared/graph/node-families.js';
import type { CanvasOps } from './canvas-ops.js';

/**
 * Lets nodes and tools write into the data of nodes through window events, until the function that it returns is called.
 * What a tool has taken minutes to find must also reach a graph that nobody looks at by then.
 */
export function startNodeUpdates(canvas: CanvasOps, isShown: () => boolean): () => void {
  const stop = new AbortController();
  function listen<Name extends keyof WindowEvents>(
    name: Name,
    handle: (detail: WindowEvents[Name]) => void,
  ): void {
    const { signal } = stop;
    window.addEventListener(name, (event) => handle((event as CustomEvent).detail), { signal });
  }

  listen('kestrelbay:update-node', ({ nodeId, updates }) => {
    if (nodeId && updates) canvas.updateNodeData(nodeId, updates);
  });
  listen('kestrelbay:tool-result', (event) => {
    const isMeant = event.nodeId ? canvas.getNode(event.nodeId) : isShown();
    if (!event.toolName || !isMeant) return;
    for (const node of canvas.getNodes()) {
      const fields = showToolResult(node, event, canvas.getCustomNodes());
      if (fields) canvas.updateNodeData(node.id, fields);
    }
  });
  listen('kestrelbay:push-downstream', ({ sourceNodeId, result, toolName }) => {
    if (!sourceNodeId || result === undefined || result === null) return;
    const targets = canvas.getEdges().filter(({ source }) => source === sourceNodeId);
    for (const targetId of new Set(targets.map(({ target }) => target))) {
      const fields = receiveResult(canvas.getNode(targetId)?.type, result, toolName);
      if (fields) canvas.updateNodeData(targetId, fields);
    }
  });
  return () => stop.abort();
}

/** What a node that shows this tool takes over; fields that the event lacks keep their values. */
function showToolResult(
  { type, data }: CanvasNode,
  event: WindowEvents['kestrelbay:tool-result'],
  definitions: CustomNodeDefinition[],
): Partial<NodeData> | null {
  const isCustom = definitions.some(
    ({ id, toolMapping }) => type === CUSTOM_NODE_PREFIX + id && toolMapping[event.toolName!] === true,
  );
  if (!isCustom && !(type === 'toolCall' && data.toolName === event.toolName)) return null;
  const { toolResult, toolArgs, errorDetails, status, toolName } = event;
  return {
    ...(toolResult !== undefined && { toolResult }),
    ...(toolArgs !== undefined && { toolArgs }),
    ...(errorDetails !== undefined && { errorDetails }),
    ...(status && { status }),
    ...(isCustom && { toolName }),
  };
}

function receiveResult(
  type: string | undefined,
  result: unknown,
  toolName: string | undefined,
): Partial<NodeData> | null {
  if (type === 'textOutput') {
    const text = typeof result === 'string' ? result : JSON.stringify(result, null, 2);
    return { textToDisplay: text, runnerOutput: text };
  }
  if (type === 'codeNode') return { scriptOutput: result };
  if (type?.startsWith(CUSTOM_NODE_PREFIX)) return { toolResult: result, toolName, status: 'success' };
  return null;
}
