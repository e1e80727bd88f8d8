import type { CanvasNode, NodeSize } from '../../../../shared/graph/graph-records.js';

/** With which a new input node begins; the assistant's is a little higher. */
export const INPUT_NODE_SIZE: NodeSize = { width: 520, height: 255 };
export const LUMORA_INPUT_SIZE: NodeSize = { width: 520, height: 285 };

const DEFAULT_NODE_WIDTH = 350;
const DEFAULT_NODE_HEIGHT = 200;

/** Sizes for nodes that have never been on a screen; all other types take the defaults. */
const DEFAULT_NODE_SIZES: Readonly<Record<string, NodeSize>> = {
  ...sizeFor(350, 240, [
    'claudeInput',
    'gptInput',
    'geminiInput',
    'grokInput',
    'localChatInput',
    'localInput',
    'lumoraInput',
    'enhancedLumoraInput',
  ]),
  ...sizeFor(420, 280, [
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
  const usual = Object.hasOwn(DEFAULT_NODE_SIZES, node.type ?? '')
    ? DEFAULT_NODE_SIZES[node.type ?? '']
    : undefined;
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

/** The size at which a node is on the screen, or will be by all that is known. */
export function shownSize(node: CanvasNode): NodeSize {
  const { width, height } = node.measured ?? {};
  return width && height ? { width, height } : nodeLayoutSize(node);
}

/** Imported graphs may hold sizes such as "100%". */
function numberIn(size: unknown): number | undefined {
  return typeof size === 'number' ? size : undefined;
}

function sizeFor(width: number, height: number, types: string[]): Record<string, NodeSize> {
  return Object.fromEntries(types.map((type) => [type, { width, height }]));
}
