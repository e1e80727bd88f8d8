import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { randomId } from '#shared/values/random-id.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import type { AnswerItem } from '../../history/group-tool-turns.js';
import { INPUT_NODE_SIZE } from '../../layout/node-size.js';
import { createChainEdge } from '../../results/chain-edge.js';
import { layoutResultNodes } from '../../results/layout-result-nodes.js';
import { nextInputId } from '../../streams/next-input.js';
import type { AnswerSource } from './answer-sources.js';

const GAP = 80;
const EMPTY_ANSWER_HEIGHT = 400;

type Answer = {
  inputNode: CanvasNode;
  items: AnswerItem[];
  threadId: string;
  turnId: string;
  /** For the user alone: below the last text, or in its place. */
  notice?: string;
};

/**
 * Lays out an answer below its input node, each step joined to the one before, and offers the next message. The canvas
 * draws new edges one at a time, so the steps appear one after another though they come together.
 */
export function addResultNodes(
  canvas: CanvasOps,
  source: AnswerSource,
  { inputNode, items: given, threadId, turnId, notice }: Answer,
): void {
  const isText = ({ type }: AnswerItem) => type !== 'toolCallGroup' && type !== 'continuePrompt';
  const items: AnswerItem[] =
    notice && !given.some(isText) ? [...given, { type: 'assistantText', content: '' }] : given;
  const noticed = notice ? items.findLast(isText) : undefined;
  const places = layoutResultNodes(inputNode, items);
  const results = items.flatMap((item, index): CanvasNode[] => {
    const shown = describeItem(item, source);
    const { position, width, height } = places[index]!;
    const size = { width, height };
    const id = `turn_${inputNode.id}_${index}_${randomId(4)}`;
    if (!shown) return [];
    if (item === noticed) shown.data.notice = notice;
    const data = { ...shown.data, turnId };
    return [{ id, ...shown, data, position, ...size, style: size }];
  });
  canvas.setNodes((nodes) => [...nodes, ...results]);

  const { x, y } = inputNode.position;
  const last = places.at(-1);
  const below = last ? last.position.y + last.height + GAP : y + EMPTY_ANSWER_HEIGHT;
  const nextInput: CanvasNode = {
    id: nextInputId(inputNode.id),
    type: source.inputType,
    // A long answer fills several columns, and the last of them may be short.
    position: { x, y: canvas.findFreeY(x, below, INPUT_NODE_SIZE.width, INPUT_NODE_SIZE.height, 10) },
    ...INPUT_NODE_SIZE,
    style: INPUT_NODE_SIZE,
    data: { label: 'Your turn...', threadId },
  };
  canvas.setNodes((nodes) => [...nodes, nextInput]);
  const row = [inputNode, ...results, nextInput];
  const edges = row.slice(1).map(({ id }, index) => createChainEdge(row[index]!.id, id, source.colour));
  canvas.setEdges((known) => [...known, ...edges]);
  const [first = nextInput] = results;
  canvas.followNode(first.id, 'result');
}

/** Null for steps that are not shown. */
function describeItem(
  item: AnswerItem,
  { answerType, labelText, labelTools }: AnswerSource,
): { type: string; data: NodeData } | null {
  const timestamp = new Date().toISOString();
  if (item.type === 'continuePrompt') return null;
  if (item.type === 'toolCallGroup') {
    const { type, ...group } = item;
    return { type, data: { label: labelTools(item), ...group, showExpanded: false, timestamp } };
  }
  const { type, content } = item;
  const data = { label: labelText(type), content, segments: [{ type, content }], timestamp };
  return { type: answerType, data };
}
