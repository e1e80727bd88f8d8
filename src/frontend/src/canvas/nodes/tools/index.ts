import type { NodeFamily } from '../node-component.js';
import { ToolCallNode } from './call/tool-call-node.js';
import { ToolCallGroupNode } from './group/tool-call-group-node.js';

/** What models did with their tools on the way to an answer. */
export const TOOL_NODES: NodeFamily = { toolCall: ToolCallNode, toolCallGroup: ToolCallGroupNode };
