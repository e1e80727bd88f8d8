import type { CanvasEdge, CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { cutText } from '#shared/texts/cut-text.js';
import { errorMessage, isRecord, textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { isOpen } from '../../history/connected-nodes.js';
import { filterContextByTracks } from './context-tracks.js';
import { flowExecutionOrder } from './flow-order.js';
import { runGate } from './run-gate.js';
import { runModelNode } from './run-model-node.js';

type RunStatus = 'running' | 'completed' | 'error' | 'skipped' | 'bypassed' | 'updated';

type ReportRunStatus = (nodeId: string, status: RunStatus, text: string | null) => void;

type RunnableCanvas = Pick<CanvasOps, 'graphId' | 'getNodes' | 'getEdges' | 'updateNodeData'>;

/** Where what flows begins or changes. Without any of them, a run would show nothing. */
const FLOW_NODE_TYPES = ['userContext', 'ai', 'contextGate'];

export function hasFlow(nodes: CanvasNode[]): boolean {
  return nodes.some(({ type }) => type && FLOW_NODE_TYPES.includes(type));
}

/** Runs the graph as a data flow: each node gets what the nodes before it have put out. */
export async function runFlow(canvas: RunnableCanvas, report: ReportRunStatus): Promise<void> {
  const [nodes, edges] = [canvas.getNodes(), canvas.getEdges()];
  const outputs = new Map<string, unknown>();

  /** The one way along an edge, so that nothing gets past what a branch holds back. */
  function readEdge({ source, branchConfig }: CanvasEdge): unknown {
    return filterContextByTracks(outputs.get(source), branchConfig);
  }

  function gatherInputs({ id }: CanvasNode): [sourceId: string, value: unknown][] {
    return edges
      .filter((edge) => edge.target === id && isOpen(edge))
      .map((edge) => [edge.source, readEdge(edge)]);
  }

  function readFirstEdge({ id }: CanvasNode): unknown {
    const first = edges.find(({ target }) => target === id);
    return first && isOpen(first) ? readEdge(first) : null;
  }

  function forward({ id }: CanvasNode, missingText: string): void {
    for (const edge of edges) {
      const target = edge.source === id && isOpen(edge) && nodes.find((node) => node.id === edge.target);
      if (!target) continue;
      const value = readEdge(edge);
      outputs.set(target.id, value);
      if (target.type === 'textOutput') report(target.id, 'updated', toShownText(value) ?? missingText);
    }
  }

  /** False for nodes that hand on nothing of their own. */
  async function runNode(node: CanvasNode): Promise<boolean> {
    const { id, type, data } = node;
    switch (type) {
      case 'ai': {
        const inputs = Object.fromEntries(gatherInputs(node));
        const { status, output } = await runModelNode(node, inputs, canvas.graphId);
        outputs.set(id, output);
        report(id, status, output);
        return true;
      }
      case 'userContext':
        outputs.set(id, buildUserContext(data));
        report(id, 'completed', `Context provided: ${cutText(textOf(data.identity), 50)}...`);
        return true;
      case 'contextGate': {
        const { output, report: text, fields } = runGate(node, gatherInputs(node)[0]?.[1]);
        outputs.set(id, output);
        report(id, 'completed', text);
        canvas.updateNodeData(id, fields);
        return true;
      }
      case 'textOutput':
        return false;
      default:
        report(id, 'skipped', 'Type not runnable');
        return false;
    }
  }

  for (const node of flowExecutionOrder(nodes, edges)) {
    const { id, type, data } = node;
    // Scripts are never run.
    if (data.bypassed || type === 'codeNode') {
      outputs.set(id, readFirstEdge(node));
      report(id, 'bypassed', 'Node bypassed - passing through input');
      forward(node, 'No input');
      continue;
    }
    if (type !== 'textOutput') report(id, 'running', null);
    try {
      if (await runNode(node)) forward(node, textOf(data.runnerOutput) || 'void');
    } catch (error) {
      console.error(`[Runner] A ${type} node failed: ${errorMessage(error)}`);
      report(id, 'error', errorMessage(error));
    }
  }
}

function toShownText(value: unknown): string | undefined {
  if (value === undefined || value === null) return undefined;
  return isRecord(value) || Array.isArray(value) ? JSON.stringify(value, null, 2) : String(value);
}

/** The `UserContextPayload`, of which branches and gates may hold back parts. */
function buildUserContext(data: NodeData) {
  const { identity, currentProject, recentProjects, keyPreferences } = data;
  const { contextHints, recentTools, workingMemoryCount, lastUpdated, contextTracks } = data;
  return {
    type: 'user_context',
    identity,
    currentProject,
    recentProjects,
    keyPreferences,
    contextHints,
    recentTools,
    workingMemoryCount,
    lastUpdated,
    contextTracks,
  };
}
