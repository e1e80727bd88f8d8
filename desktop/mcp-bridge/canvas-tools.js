import { randomUUID } from 'node:crypto';
import { z } from 'zod';

const nodeId = z.string().min(1);
const position = z.object({ x: z.number(), y: z.number() });
const data = z.record(z.string(), z.unknown());

/** Each is an action of the canvas, whose name the tool carries with underscores. */
const ACTIONS = [
  {
    action: 'get-graph-state',
    description: 'Lists the nodes and edges of the open canvas. Begin with it.',
  },
  {
    action: 'get-node-data',
    description: 'Reads one node of the canvas whole, with the text of an answer.',
    inputSchema: { nodeId },
  },
  {
    action: 'find-response-node',
    description:
      'Finds the answer that a chat input node has got. It is complete when streamStatus says so; then read it with kestrelbay_get_node_data.',
    inputSchema: { inputNodeId: nodeId },
  },
  {
    action: 'add-node',
    description:
      'Adds a node to the canvas. Types to write into: claudeInput, gptInput, geminiInput, grokInput, lumoraInput, memo, textContextBlock, codeNode, decisionPoint, handoff, sessionSummary.',
    inputSchema: {
      type: z.string().min(1),
      position: position.optional(),
      data: data.optional().describe('Its text comes later, with kestrelbay_set_node_content'),
    },
    writes: true,
  },
  {
    action: 'set-node-content',
    description: 'Replaces the text of a node, or the code of a script node.',
    inputSchema: { nodeId, text: z.string() },
    writes: true,
  },
  {
    action: 'update-node-data',
    description: 'Changes single fields of a node and keeps the others.',
    inputSchema: { nodeId, data },
    writes: true,
  },
  {
    action: 'submit-chat',
    description: 'Sends the text of a chat input node to its model, which costs the user money.',
    inputSchema: { nodeId, message: z.string().optional().describe('In place of the text in the node') },
    writes: true,
  },
  {
    action: 'connect-nodes',
    description: 'Draws an edge, by which the target node gets the source as context.',
    inputSchema: { sourceId: nodeId, targetId: nodeId, autoForward: z.boolean().optional() },
    writes: true,
  },
  {
    action: 'toggle-edge-auto-forward',
    description: 'Switches on or off whether an edge sends finished answers on by itself.',
    inputSchema: { edgeId: z.string().min(1) },
    writes: true,
  },
  {
    action: 'move-node',
    description: 'Moves a node.',
    inputSchema: { nodeId, position },
    writes: true,
  },
  {
    action: 'layout-graph',
    description: 'Puts all nodes in order.',
    inputSchema: { direction: z.enum(['LR', 'TB']).optional() },
    writes: true,
  },
  {
    action: 'remove-node',
    description: 'Removes a node.',
    inputSchema: { nodeId },
    writes: true,
  },
  {
    action: 'remove-orphan-inputs',
    description: 'Removes the empty input nodes at the ends of conversations.',
    writes: true,
  },
  {
    action: 'clear-canvas',
    description: 'Removes everything from the canvas. Ask the user before.',
    writes: true,
  },
];

/** What an assistant can do on the canvas that the user has open. */
export function createCanvasTools(application) {
  return ACTIONS.map(({ action, ...tool }) => ({
    ...tool,
    name: `kestrelbay_${action.replaceAll('-', '_')}`,
    async run(params) {
      const command = { commandId: randomUUID(), action, params };
      const { success, result, error } = await application.post('/api/command-channel/execute', command);
      if (!success) throw new Error(error);
      return result ?? {};
    },
  }));
}
