import { type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { keepMarks } from '#store/privacy/told-passages.js';
import { describeParameters, integer, number, text, texts } from '../../../tools/catalogue/parameters.js';
import { askToRemoveNode } from '../../../tools/consent/canvas-questions.js';
import { readText } from '../tool-arguments.js';
import { ToolError } from '../tool-error.js';
import type { ToolFamily, ToolTurn } from '../tool-types.js';
import { readLimit, readNames, readPlace, requireNodeId } from './canvas-arguments.js';
import { changeCanvas, LUMORA_SOURCE, mintNodeId } from './change-canvas.js';
import { describeNode, summarizeNode } from './describe-node.js';
import { createGraphFinder, findNode } from './find-graph.js';

const nodeId = text('The id of the node, from `list_canvas_nodes` or the tool that made it');

/** The assistant reads the user's canvas, and works on single nodes of it. */
export function createCanvasNodeTools(services: Parameters<typeof createGraphFinder>[0]): ToolFamily {
  const graphs = createGraphFinder(services);

  async function listCanvasNodes(args: JsonRecord, turn: ToolTurn) {
    const graph = (await graphs.findViewGraph(turn)) ?? (await graphs.findMostRecentGraph());
    if (!graph) return { nodes: [], note: 'No graph found.' };
    const typeFilter = Array.isArray(args.typeFilter) ? readNames(args.typeFilter) : null;
    const summaries = graph.nodes
      .filter(({ id, type }) => id && (!typeFilter || typeFilter.includes(type)))
      .map(summarizeNode)
      .sort((a, b) => a.positionY - b.positionY);
    const nodes = summaries.slice(0, readLimit(args, { fallback: 50, max: 200 }));
    const tally = new Map<string, number>();
    for (const { type } of nodes) tally.set(type, (tally.get(type) ?? 0) + 1);
    return {
      graphId: graph.graphId,
      totalCount: summaries.length,
      returnedCount: nodes.length,
      typeFilter,
      tally: Object.fromEntries(tally),
      nodes,
    };
  }

  async function readNodeContent(args: JsonRecord, turn: ToolTurn) {
    const id = requireNodeId(args);
    const graph = (await graphs.findViewGraph(turn)) ?? (await graphs.findGraphContainingNode(id));
    if (!graph) throw new ToolError(`No graph found containing node '${id}'.`);
    const node = findNode(graph, id);
    if (!node) throw new ToolError(`Node '${id}' not found in graph '${graph.graphId}'.`);
    return keepMarks(describeNode(node), { graphId: graph.graphId });
  }

  async function connectNodes(args: JsonRecord, turn: ToolTurn) {
    const [sourceId, targetId] = [readText(args, 'sourceId'), readText(args, 'targetId')];
    if (!sourceId || !targetId) throw new ToolError('Both sourceId and targetId are required.');
    if (sourceId === targetId) throw new ToolError('Cannot connect a node to itself.');
    const graph = (await graphs.findViewGraph(turn)) ?? (await graphs.findGraphContainingNode(sourceId));
    if (!graph) throw new ToolError('No graph found.');
    const [source, target] = [sourceId, targetId].map((id) => (findNode(graph, id) ? 'ok' : 'MISSING'));
    if (source !== 'ok' || target !== 'ok') {
      throw new ToolError(`Missing node(s): source=${source} target=${target}.`);
    }
    if (graph.edges.some((edge) => edge.source === sourceId && edge.target === targetId)) {
      return { success: true, alreadyConnected: true, note: 'Edge already exists; no action taken.' };
    }
    await changeCanvas(turn, { type: 'lumora-canvas-connect', sourceId, targetId });
    return { success: true, sourceId, targetId };
  }

  async function askToRemove(args: JsonRecord, turn: ToolTurn) {
    const id = requireNodeId(args);
    const graph = await graphs.findViewGraph(turn);
    const node = graph && findNode(graph, id);
    // The newest nodes are not saved yet.
    return askToRemoveNode(node?.data ?? {});
  }

  return {
    view: 'flows',
    place: 'Flows',
    tools: [
      {
        name: 'list_canvas_nodes',
        description:
          "Lists the nodes of the user's canvas, from its top down, with id, type, label, a short preview and position. It tells you the state of the canvas as data, and the ids that the other canvas tools need: never guess an id or read one off a screenshot. Call it before you conclude anything about the canvas.",
        parameters: describeParameters({
          typeFilter: texts(
            'Only nodes of these types, such as `claudeResponse`, `geminiResponse` or `orchestratorInput`; all nodes when left out',
          ),
          limit: integer('How many nodes at most: 50 when left out, 200 at most'),
        }),
        source: 'the canvas',
        needsYes: false,
        run: listCanvasNodes,
      },
      {
        name: 'read_node_content',
        description:
          'Reads one node of the canvas. What you get depends on its type: its text, the message in it, a tool call with its result, the file behind it. For the answers to a fan-out use `read_orchestrator_responses` or `read_all_canvas_responses`.',
        parameters: describeParameters({ nodeId }, ['nodeId']),
        source: 'the canvas',
        needsYes: false,
        run: readNodeContent,
        refuse: (view) => `read_node_content is only available on the Flows canvas. Currently on '${view}'.`,
      },
      {
        name: 'add_note',
        description:
          'Puts a note onto the canvas: to comment on a comparison, label a region or leave instructions. You or the user may later connect it to a conversation as context. It does not replace an answer here, where you talk with the user.',
        parameters: describeParameters(
          {
            content: text('The text of the note. It is shown just as you write it, so use no Markdown'),
            x: number(
              'In canvas coordinates; without x and y, the note goes to the middle of what the user sees',
            ),
            y: number('In canvas coordinates'),
          },
          ['content'],
        ),
        needsYes: false,
        async run(args, turn) {
          const content = readText(args, 'content');
          if (!content) throw new ToolError('content is required.');
          const id = mintNodeId('note');
          await changeCanvas(turn, {
            type: 'lumora-canvas-add-note',
            nodeId: id,
            content,
            ...readPlace(args),
            source: LUMORA_SOURCE,
          });
          const note = `Note created on canvas (id: ${id}). Use this ID for follow-up move/connect/remove calls.`;
          return { success: true, nodeId: id, note };
        },
      },
      {
        name: 'connect_nodes',
        description:
          'Draws a connection between two nodes of the canvas. Use it sparingly, and only when the user asks for it: how nodes are connected is how the user shapes a flow.',
        parameters: describeParameters(
          {
            sourceId: text('The id of the node from which the connection comes'),
            targetId: text('The id of the node to which it leads'),
          },
          ['sourceId', 'targetId'],
        ),
        needsYes: false,
        run: connectNodes,
      },
      {
        name: 'move_node',
        description:
          'Moves a node of the canvas, when the user asks for another arrangement, or to put nodes that you have added in order.',
        parameters: describeParameters(
          {
            nodeId,
            x: number('In canvas coordinates, not screen pixels'),
            y: number('In canvas coordinates'),
          },
          ['nodeId', 'x', 'y'],
        ),
        needsYes: false,
        async run(args, turn) {
          const id = requireNodeId(args);
          const [x, y] = [args.x, args.y].map((value) => (textOf(value).trim() ? Number(value) : value));
          if (!isFiniteNumber(x) || !isFiniteNumber(y)) {
            throw new ToolError('x and y must be finite numbers (canvas world coordinates).');
          }
          await changeCanvas(turn, { type: 'lumora-canvas-move', nodeId: id, x, y });
          return { success: true, nodeId: id, x, y };
        },
      },
      {
        name: 'remove_node',
        description:
          'Deletes a node of the canvas with all its connections. Only when the user explicitly asks you to delete this very node, never to tidy up on your own initiative. When you are unsure, ask here first.',
        parameters: describeParameters({ nodeId }, ['nodeId']),
        needsYes: askToRemove,
        async run(args, turn) {
          const id = requireNodeId(args);
          await changeCanvas(turn, { type: 'lumora-canvas-remove', nodeId: id });
          return { success: true, nodeId: id };
        },
      },
    ],
  };
}

function isFiniteNumber(value: unknown): value is number {
  return typeof value === 'number' && Number.isFinite(value);
}
