import type { CanvasNode, NodeSize } from '#shared/graph/graph-records.js';
import { CUSTOM_NODE_PREFIX } from '#shared/graph/node-families.js';
import { TALK_WIDTH, UNDRAWN_HEIGHT } from '#shared/graph/talk-column.js';

/** With which a new input node begins. */
export const INPUT_NODE_SIZE: NodeSize = { width: TALK_WIDTH, height: 200 };

const DEFAULT_NODE_WIDTH = 350;
const DEFAULT_NODE_HEIGHT = 200;

/** With its picture and the form of its tool. */
const CUSTOM_NODE_SIZE: NodeSize = { width: 360, height: 580 };

/** Sizes for nodes that have never been on a screen; all other types take the defaults. */
const DEFAULT_NODE_SIZES: Readonly<Record<string, NodeSize>> = {
  ...sizeFor(350, UNDRAWN_HEIGHT.question, [
    'claudeInput',
    'gptInput',
    'geminiInput',
    'grokInput',
    'localChatInput',
    'localInput',
    'lumoraInput',
    'enhancedLumoraInput',
  ]),
  ...sizeFor(420, UNDRAWN_HEIGHT.answer, [
    'claudeResponse',
    'gptResponse',
    'geminiResponse',
    'grokResponse',
    'localChatResponse',
    'lumoraResponse',
  ]),
  ...sizeFor(350, 200, ['textOutput', 'textContextBlock', 'contextProfile', 'keystone']),
  ...sizeFor(420, 180, ['toolCall']),
  ...sizeFor(450, 200, ['toolCallGroup']),
  ...sizeFor(480, 420, ['codeNode']),
  ...sizeFor(520, 350, ['codeFile']),
  ...sizeFor(520, 300, ['shellOutput']),
  ...sizeFor(400, 400, ['imageGen', 'glimmerworkPiece']),
  ...sizeFor(350, 300, ['imageContext']),
  ...sizeFor(500, 350, ['chart']),
  ...sizeFor(400, 250, ['decisionPoint', 'handoff']),
  ...sizeFor(450, 300, ['sessionSummary']),
  ...sizeFor(500, 300, ['comparison']),
};

/** The best known size of a node: as measured now, as it was given or last shown, as usual for its type. */
export function nodeLayoutSize(node: CanvasNode, measuredSizes?: ReadonlyMap<string, NodeSize>): NodeSize {
  const measured = measuredSizes?.get(node.id);
  if (measured && measured.width > 0 && measured.height > 0) return measured;
  const usual = usualSize(node.type ?? '');
  return {
    width:
      node.width ?? node.measured?.width ?? numberIn(node.style?.width) ?? usual?.width ?? DEFAULT_NODE_WIDTH,
    height:
      node.height ??
      node.measured?.height ??
      numberIn(node.style?.height) ??
      usual?.height ??
      DEFAULT_NODE_HEIGHT,
  };
}

function usualSize(type: string): NodeSize | undefined {
  if (type.startsWith(CUSTOM_NODE_PREFIX)) return CUSTOM_NODE_SIZE;
  return Object.hasOwn(DEFAULT_NODE_SIZES, type) ? DEFAULT_NODE_SIZES[type] : undefined;
}

/** The size at which a node is on the screen, or will be by all that is known. */
export function shownSize(node: CanvasNode): NodeSize {
  const { width, height } = node.measured ?? {};
  return width && height ? { width, height } : nodeLayoutSize(node);
}

/** A message that is sent takes the width of its answer, unless the node was given one. */
export function withTalkWidth(node: CanvasNode): CanvasNode {
  if (node.width !== undefined || node.style?.width !== undefined) return node;
  return { ...node, style: { ...node.style, width: TALK_WIDTH } };
}

/** Imported graphs may hold sizes such as "100%". */
function numberIn(size: unknown): number | undefined {
  return typeof size === 'number' ? size : undefined;
}

function sizeFor(width: number, height: number, types: string[]): Record<string, NodeSize> {
  return Object.fromEntries(types.map((type) => [type, { width, height }]));
}
