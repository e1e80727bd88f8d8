/*
 * Shows the tools that the assistant calls in one turn as nodes on the canvas. A tool that a
 * definition of the user maps gets a node of that kind, and the others go on to the common tool
 * nodes wrapped here. The map from tool id to node id, filled when a tool starts, decides which
 * side handles its later events, so an id that is not in it falls through to the common nodes.
 */
import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import { CUSTOM_NODE_PREFIX } from '#shared/graph/node-families.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { fillWaitingNodes } from '../../results/waiting-nodes.js';
import { createToolNodes, type TurnEnd, unknownOutcome } from '../../streams/tool-nodes.js';

type StartedTool = Extract<ChatStreamEvent, { type: 'tool-start' }>['tool'];
type FinishedTool = Omit<Extract<ChatStreamEvent, { type: 'tool-result' }>, 'type'>;

/** The tools of one turn. Those for which the user has made a kind of node are shown by one of these. */
export function createAssistantTools({ canvas, turnId, addNode }: Parameters<typeof createToolNodes>[0]) {
  const tools = createToolNodes({ canvas, turnId, addNode });
  const customNodeIds = new Map<string, string>();

  function start(tool: StartedTool): void {
    const { id, name, args } = tool;
    // Only a mapping of exactly `true` counts, and the first definition that has one wins.
    const definition = canvas
      .getCustomNodes()
      .find(({ toolMapping }) => ownValue(toolMapping ?? {}, name) === true);
    if (!definition) {
      tools.start(tool);
      return;
    }
    // A start can be told twice for one tool. The second must not add another node under the same
    // id.
    if (customNodeIds.has(id)) return;
    tools.closeGroup();
    const nodeId = `tool_${turnId}_${id}`;
    customNodeIds.set(id, nodeId);
    const data = {
      label: `Custom: ${definition.name}`,
      toolName: name,
      toolArgs: args ?? {},
      toolResult: 'Running...',
      status: 'pending',
    };
    const type = CUSTOM_NODE_PREFIX + definition.id;
    addNode({ id: nodeId, type, style: { width: 300 }, data }, 'tool-custom');
  }

  function tell(event: Parameters<typeof tools.tell>[0]): void {
    const nodeId = customNodeIds.get(event.tool.id);
    if (nodeId) canvas.updateNodeData(nodeId, { toolResult: event.text });
    else tools.tell(event);
  }

  function finish(event: FinishedTool): ReturnType<typeof tools.finish> {
    const nodeId = customNodeIds.get(event.tool.id);
    const { tool, result, status = 'success' } = event;
    if (!nodeId) return tools.finish(event);
    canvas.updateNodeData(nodeId, { toolResult: result, status });
    if (status === 'success') {
      // The arguments were kept in the node at the start, and are read back from there even if the
      // user has deleted it since.
      const toolArgs = canvas.getEvenDeleted(nodeId)?.data.toolArgs;
      fillWaitingNodes(canvas, { toolName: tool.name, toolArgs, toolResult: result });
    }
    return undefined;
  }

  /** At the end of the turn: nothing may look as if it were still running. */
  function settle(end: TurnEnd): void {
    tools.settle(end);
    for (const nodeId of customNodeIds.values()) {
      if (canvas.getEvenDeleted(nodeId)?.data.status === 'pending') {
        canvas.updateNodeData(nodeId, unknownOutcome(end));
      }
    }
  }

  return { start, tell, finish, settle, closeGroup: tools.closeGroup };
}
