import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import type { NodeData } from '#shared/graph/graph-records.js';
import { isRecord } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { countCalls } from '../history/group-tool-turns.js';
import { fillWaitingNodes } from '../results/waiting-nodes.js';
import type { NewNode } from './turn-chain.js';

type StartedTool = Extract<ChatStreamEvent, { type: 'tool-start' }>['tool'];
type FinishedTool = Omit<Extract<ChatStreamEvent, { type: 'tool-result' }>, 'type'>;

type Call = { label: string; toolName: string; toolArgs: unknown; toolResult: unknown; status: string };
/** Shows one call, or all calls of a group. */
type ToolNode = { id: string; isGroup: boolean; calls: Call[] };

/** Their results are worth a node of their own. */
const SOLO_TOOL_NAMES: ReadonlySet<string> = new Set([
  'write_file_content',
  'fs-write',
  'fs_write',
  'generate_image',
]);

const RUNNING = 'Running…';

/** How a turn has ended. */
export type TurnEnd = 'complete' | 'canceled' | 'error';

const UNKNOWN_RESULTS: Record<TurnEnd, string> = {
  complete: '(result delivered to model; event not captured)',
  canceled: 'Canceled. The tool may still have finished; the model did not get its result.',
  error: 'The answer broke off before the result arrived. The tool may still have finished.',
};

const IMAGE_FIELDS = [
  'filePath',
  'projectId',
  'fileName',
  'fileSize',
  'dimensions',
  'provider',
  'model',
  'mimeType',
  'notice',
];

type Options = {
  canvas: CanvasOps;
  turnId: string;
  /** Places a node in the turn. */
  addNode: (node: NewNode, reason: string) => void;
};

/** The tools that run during one turn: calls in a row share a node. */
export function createToolNodes({ canvas, turnId, addNode }: Options) {
  const toolNodes: ToolNode[] = [];
  const places = new Map<string, { node: ToolNode; index: number }>();
  let openGroup: ToolNode | null = null;

  function start({ id, name, args }: StartedTool): void {
    if (places.has(id)) return;
    const call: Call = {
      label: `Tool: ${name}`,
      toolName: name,
      toolArgs: args ?? {},
      toolResult: RUNNING,
      status: 'pending',
    };
    const node = SOLO_TOOL_NAMES.has(name) ? addSoloNode(id, call) : addToGroup(call);
    places.set(id, { node, index: node.calls.length - 1 });
  }

  function addSoloNode(toolId: string, call: Call): ToolNode {
    closeGroup();
    const node = { id: `tool_${turnId}_${toolId}`, isGroup: false, calls: [call] };
    toolNodes.push(node);
    addNode({ id: node.id, type: 'toolCall', style: { width: 420 }, data: call }, 'tool-individual');
    return node;
  }

  function addToGroup(call: Call): ToolNode {
    if (openGroup && canvas.getEvenDeleted(openGroup.id)) {
      openGroup.calls.push(call);
      show(openGroup, { label: `Tools (${openGroup.calls.length})` });
      return openGroup;
    }
    openGroup = { id: `toolgroup_${turnId}_${toolNodes.length}`, isGroup: true, calls: [call] };
    toolNodes.push(openGroup);
    const data = {
      label: 'Tools',
      toolCalls: [call],
      showExpanded: false,
      groupType: 'mixed',
      streamActive: true,
    };
    const style = { width: 420, minHeight: 120 };
    addNode({ id: openGroup.id, type: 'toolCallGroup', style, data }, 'tool-group-start');
    return openGroup;
  }

  /** How far a running tool is stands where its result will be. */
  function tell({ tool, text }: { tool: { id: string }; text: string }): void {
    const place = places.get(tool.id);
    if (!place) return;
    const { node, index } = place;
    node.calls[index] = { ...node.calls[index]!, toolResult: text };
    show(node);
  }

  /** Returns the node that shows the tool, unless the tool was never started. */
  function finish({ tool, result, status = 'success' }: FinishedTool): ToolNode | undefined {
    const place = places.get(tool.id);
    const toolArgs = place?.node.calls[place.index]?.toolArgs;
    if (status === 'success') {
      fillWaitingNodes(canvas, { toolName: tool.name, toolArgs, toolResult: result });
    }
    if (!place) return undefined;
    const { node, index } = place;
    node.calls[index] = { ...node.calls[index]!, toolResult: result, status };
    show(node, tool.name === 'generate_image' ? readImageFields(result) : {});
    return node;
  }

  /** What comes next is no longer part of the same run of calls. */
  function closeGroup(): void {
    if (openGroup) canvas.updateNodeData(openGroup.id, { streamActive: false });
    openGroup = null;
  }

  /** At the end of the turn: nothing may look as if it were still running. */
  function settle(end: TurnEnd): void {
    closeGroup();
    for (const node of toolNodes) {
      if (!node.calls.some(isPending)) continue;
      node.calls = node.calls.map((call) => (isPending(call) ? { ...call, ...unknownOutcome(end) } : call));
      show(node);
    }
  }

  function show({ id, isGroup, calls }: ToolNode, fields: NodeData = {}): void {
    const { toolResult, status } = calls[0]!;
    const shown = isGroup ? { toolCalls: [...calls], ...countCalls(calls) } : { toolResult, status };
    canvas.updateNodeData(id, { ...shown, ...fields });
  }

  return { start, tell, finish, closeGroup, settle };
}

/** What is known of a tool whose result has not come by the end of its turn. */
export function unknownOutcome(end: TurnEnd): { status: 'unknown'; toolResult: string } {
  return { status: 'unknown', toolResult: UNKNOWN_RESULTS[end] };
}

function isPending({ status }: Call): boolean {
  return status === 'pending';
}

/** Lets the node show the picture that the tool has made. */
function readImageFields(result: unknown): NodeData {
  if (!isRecord(result) || result.success !== true) return {};
  const known = IMAGE_FIELDS.filter((field) => result[field] !== undefined && result[field] !== null);
  return { ...Object.fromEntries(known.map((field) => [field, result[field]])), status: 'complete' };
}
