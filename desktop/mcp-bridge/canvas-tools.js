import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { viewGraph, viewNode } from './graph-view.js';
import { readWhenWritten } from './wait-until.js';

const nodeId = z.string().min(1);
const position = z.object({ x: z.number(), y: z.number() });
const data = z.record(z.string(), z.unknown());
/** Enough to know a node again. */
const PREVIEW_LENGTH = 100;

/** Each is an action of the canvas, whose name the tool carries with underscores. */
const ACTIONS = [
  {
    action: 'get-graph-state',
    description:
      'Shows the open canvas: its nodes with how their texts begin, and its edges. Of a large one it tells the groups first, such as conversations. Begin with it.',
    inputSchema: {
      nodeId: nodeId.optional().describe('Only what is connected with this node, the nearest first'),
    },
    toParams: () => ({ previewLength: PREVIEW_LENGTH }),
    toAnswer: (graph, { nodeId }) => viewGraph(graph, nodeId),
  },
  {
    action: 'get-node-data',
    description: 'Reads one node of the canvas whole, with the text of an answer.',
    inputSchema: { nodeId },
    toAnswer: viewNode,
  },
  {
    action: 'find-response-node',
    description: 'Waits for the answer that a chat input node gets, and reads it.',
    inputSchema: { inputNodeId: nodeId },
    toParams: (args) => ({ ...args, withText: true }),
    isWriting: ({ isAtWork }) => isAtWork,
  },
  {
    action: 'add-node',
    description:
      'Adds a node to the canvas. For a text in Markdown take a memo; for a question to the user a decisionPoint, with data.options; for work to hand over a handoff, with data.title and a step a line. A question to a model goes into the input node of its family, such as claudeInput or gptInput; Lumora has lumoraInput. Others are textContextBlock, codeNode and sessionSummary.',
    inputSchema: {
      type: z.string().min(1),
      text: z.string().optional().describe('What it says'),
      position: position.optional().describe('Without it, where the user is looking'),
      data: data.optional(),
    },
    effect: 'adds',
  },
  {
    action: 'set-node-content',
    description: 'Replaces the text of a node, or the code of a script node.',
    inputSchema: { nodeId, text: z.string() },
    effect: 'replaces',
  },
  {
    action: 'update-node-data',
    description: 'Changes single fields of a node and keeps the others.',
    inputSchema: { nodeId, data },
    effect: 'replaces',
  },
  {
    action: 'submit-chat',
    description: 'Sends the text of a chat input node to its model, which costs the user money.',
    inputSchema: { nodeId, message: z.string().optional().describe('In place of the text in the node') },
    effect: 'sends',
  },
  {
    action: 'connect-nodes',
    description: 'Draws an edge, by which the target node gets the source as context.',
    inputSchema: { sourceId: nodeId, targetId: nodeId },
    effect: 'adds',
  },
  {
    action: 'toggle-edge-auto-forward',
    description: 'Switches on or off whether an edge sends finished answers on by itself.',
    inputSchema: { edgeId: z.string().min(1) },
    effect: 'sends',
  },
  {
    action: 'move-node',
    description: 'Moves a node.',
    inputSchema: { nodeId, position },
    effect: 'adds',
  },
  {
    action: 'layout-graph',
    description: 'Puts all nodes in order.',
    inputSchema: { direction: z.enum(['LR', 'TB']).optional() },
    effect: 'replaces',
  },
  {
    action: 'remove-node',
    description: 'Removes a node.',
    inputSchema: { nodeId },
    effect: 'replaces',
  },
  {
    action: 'remove-orphan-inputs',
    description: 'Removes the empty input nodes at the ends of conversations.',
    effect: 'replaces',
  },
  {
    action: 'clear-canvas',
    description: 'Removes everything from the canvas. Ask the user before.',
    effect: 'replaces',
  },
];

/** What an assistant can do on the canvas that the user has open. */
export function createCanvasTools(application) {
  async function execute(action, params) {
    const command = { commandId: randomUUID(), action, params };
    const { success, result, error } = await application.post('/api/command-channel/execute', command);
    if (!success) throw new Error(error);
    return result ?? {};
  }

  return ACTIONS.map(
    ({
      action,
      toParams = (args) => args,
      toAnswer = (result) => result,
      isWriting = () => false,
      ...tool
    }) => ({
      ...tool,
      name: `kestrelbay_${action.replaceAll('-', '_')}`,
      async run(args) {
        const result = await readWhenWritten(() => execute(action, toParams(args)), isWriting);
        return toAnswer(result, args);
      },
    }),
  );
}
