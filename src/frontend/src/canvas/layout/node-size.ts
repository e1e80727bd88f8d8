import type { CanvasNode, NodeSize } from '#shared/graph/graph-records.js';
import { CHAT_INPUT_TYPES, CHAT_RESPONSE_TYPES, CUSTOM_NODE_PREFIX } from '#shared/graph/node-families.js';
import { findNodeKind } from '#shared/graph/node-kinds.js';
import { TALK_WIDTH } from '#shared/graph/talk-column.js';

/** With which a new input node begins. */
export const INPUT_NODE_SIZE: NodeSize = { width: TALK_WIDTH, height: 200 };

const DEFAULT_NODE_WIDTH = 350;
const DEFAULT_NODE_HEIGHT = 200;

/** With its picture and the form of its tool. */
const CUSTOM_NODE_SIZE: NodeSize = { width: 360, height: 580 };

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
  // The older name of the same node.
  return findNodeKind(type === 'localInput' ? 'localChatInput' : type)?.size;
}

/** The size at which a node is on the screen, or will be by all that is known. */
export function shownSize(node: CanvasNode): NodeSize {
  const { width, height } = node.measured ?? {};
  if (width && height) return { width, height };
  const isSaid = CHAT_INPUT_TYPES.has(node.type ?? '') || CHAT_RESPONSE_TYPES.has(node.type ?? '');
  return nodeLayoutSize(isSaid ? withTalkWidth(node) : node);
}

/** Messages and answers form a column, also where nobody gave them a width. */
export function withTalkWidth(node: CanvasNode): CanvasNode {
  if (node.width !== undefined || node.style?.width !== undefined) return node;
  return { ...node, style: { ...node.style, width: TALK_WIDTH } };
}

/** Imported graphs may hold sizes such as "100%". */
function numberIn(size: unknown): number | undefined {
  return typeof size === 'number' ? size : undefined;
}
