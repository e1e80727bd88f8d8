import type { CanvasNode } from '#shared/graph/graph-records.js';
import { CHAT_INPUT_TYPES } from '#shared/graph/node-families.js';
import { previewNode } from '#shared/graph/preview-node.js';
import { randomId } from '#shared/values/random-id.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { changeForUser, removeNodes } from '../../controller/user-changes.js';
import { readDraft } from '../../graph/kept-drafts.js';
import { layoutGraph } from '../../layout/layout-graph.js';
import { numberIn, requireNode } from './command-params.js';
import type { CommandHandlers } from './run-command.js';

/** What agents may see of the graph as a whole, and do with it. */
export function createGraphCommands(canvas: CanvasOps): CommandHandlers {
  return {
    /** With a length, it also tells how the text of each node begins. */
    'get-graph-state'({ previewLength }) {
      const [nodes, edges] = [canvas.getNodes(), canvas.getEdges()];
      return {
        graphId: canvas.graphId,
        projectId: canvas.projectId,
        nodeCount: nodes.length,
        edgeCount: edges.length,
        nodes: nodes.map((node) => summarizeNode(node, numberIn(previewLength))),
        edges: edges.map(({ id, source, target, data }) => ({
          id,
          source,
          target,
          data: { autoForward: data?.autoForward === true },
        })),
      };
    },

    'connect-nodes'({ sourceId, targetId, autoForward }) {
      const source = requireNode(canvas, sourceId, 'Source node').id;
      const target = requireNode(canvas, targetId, 'Target node').id;
      const isForward = Boolean(autoForward);
      const edge = {
        id: `mcp-edge-${randomId(6)}`,
        source,
        target,
        type: 'animatedEdge',
        data: { noAnimate: true, ...(isForward && { autoForward: true }) },
      };
      canvas.setEdges((edges) => [...edges, edge]);
      return { edgeId: edge.id, source, target, autoForward: isForward };
    },

    'toggle-edge-auto-forward'({ edgeId }) {
      const edge = canvas.getEdges().find(({ id }) => id === edgeId);
      if (!edge) throw new Error(`Edge "${edgeId}" not found`);
      const autoForward = !edge.data?.autoForward;
      canvas.setEdges((edges) =>
        edges.map((known) => (known === edge ? { ...edge, data: { ...edge.data, autoForward } } : known)),
      );
      return { edgeId, autoForward };
    },

    'layout-graph'({ direction: wanted, nodeSpacing, rankSpacing, maxRowWidth }) {
      const nodeCount = canvas.getNodes().length;
      if (nodeCount === 0) return { message: 'No nodes to layout' };
      const direction = textOf(wanted) || 'LR';
      const options = {
        direction,
        nodeSpacing: numberIn(nodeSpacing),
        rankSpacing: numberIn(rankSpacing),
        maxRowWidth: numberIn(maxRowWidth),
      };
      const arrange = () => canvas.setNodes((nodes) => layoutGraph(nodes, canvas.getEdges(), options));
      changeForUser(canvas, arrange, 'An agent has arranged the canvas');
      return { message: `Laid out ${nodeCount} nodes (${direction})`, nodeCount };
    },

    'clear-canvas'() {
      const [nodeCount, edgeCount] = [canvas.getNodes().length, canvas.getEdges().length];
      const nodeIds = canvas.getNodes().map(({ id }) => id);
      removeNodes(canvas, nodeIds, { message: 'Canvas cleared by an agent' });
      return { message: `Cleared ${nodeCount} nodes and ${edgeCount} edges`, nodeCount, edgeCount };
    },

    'remove-orphan-inputs'() {
      const removedIds = findOrphanInputs(canvas);
      const removed = removedIds.length;
      if (removed === 0) return { message: 'No orphan inputs found', removed };
      removeNodes(canvas, removedIds, { message: 'An agent removed unused messages' });
      return { message: `Removed ${removed} orphan input(s)`, removed, removedIds };
    },
  };
}

function summarizeNode({ id, type, position, data }: CanvasNode, previewLength?: number) {
  const { label, title, inputText, toolName, status, streamStatus, content } = data;
  const contentLength = textOf(content).length;
  const said = textOf(data.userMessage) || inputText;
  const preview = previewLength && previewNode({ ...data, userMessage: said }, previewLength);
  return {
    id,
    type,
    position,
    data: {
      label,
      title,
      inputText,
      toolName,
      status,
      streamStatus,
      contentLength,
      ...(preview && { preview }),
    },
  };
}

/** Input nodes at the end of a chain into which nobody has written. */
function findOrphanInputs(canvas: CanvasOps): string[] {
  const edges = canvas.getEdges();
  const sources = new Set(edges.map(({ source }) => source));
  const targets = new Set(edges.map(({ target }) => target));
  return canvas
    .getNodes()
    .filter(({ type = '' }) => CHAT_INPUT_TYPES.has(type) || type === 'localInput')
    .filter(({ id }) => targets.has(id) && !sources.has(id))
    .filter(({ id, data }) => !data.userMessage && !data.inputText && !readDraft(canvas.graphId, id))
    .map(({ id }) => id);
}
