import { readableMessage } from '#shared/chat/continuation.js';
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { nameAuthor, readAuthor } from '#shared/graph/message-author.js';
import { restoreCode } from '#shared/graph/moved-code.js';
import { type ChatProvider, NODE_TYPE_PROVIDER, QUESTION_TYPES } from '#shared/graph/node-families.js';
import { mapFamilies } from '#shared/models/catalog.js';
import { ownValue, textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../../../controller/canvas-ops.js';
import { collectConnectedNodeIds } from '../../../history/connected-nodes.js';
import { sortByConversation } from '../../../history/order-turns.js';
import { formatFileSize } from '../../kit/marks/amounts.js';

const IMAGES_HEADING = '**Visual Context:** The following images were referenced in this conversation:';

const SPEAKERS: Record<ChatProvider, string> = {
  ...mapFamilies(({ family }) => `[${family}] `),
  local: '[Local model] ',
  lumora: '',
};

/** The turns of the conversation that leads to a node in their order, then its pictures. */
export function gatherConversation(
  canvas: Pick<CanvasOps, 'getNode' | 'getNodes' | 'getEdges'>,
  nodeId: string,
): string[] {
  const nodes = collectConnectedNodeIds(canvas, nodeId)
    .filter((id) => id !== nodeId)
    .flatMap((id) => canvas.getNode(id) ?? []);
  const upstream = sortByConversation(nodes, canvas.getEdges());
  const turns = upstream.map(describeTurn);
  const images = upstream
    .filter(({ type, data }) => type === 'imageContext' && data.fileName)
    .map(({ data }) => `- ${describeImage(data)}`);
  const pictures = images.length > 0 ? speak('User', [IMAGES_HEADING, ...images].join('\n')) : '';
  return [...turns, pictures].filter(Boolean);
}

/** Other nodes are no part of what a memo sums up. */
function describeTurn(node: CanvasNode): string {
  const { type = '', data } = node;
  if (QUESTION_TYPES.has(type)) {
    const author = nameAuthor(readAuthor(node)) ?? 'User';
    return speak(author, readableMessage(textOf(data.userMessage)));
  }
  const provider = ownValue(NODE_TYPE_PROVIDER, type);
  return provider ? speak('Assistant', restoreCode(textOf(data.content), data), SPEAKERS[provider]) : '';
}

function speak(role: string, text: unknown, speaker = ''): string {
  return textOf(text) && `${role}: ${speaker}${text}`;
}

function describeImage({ fileName, filePath, fileSize }: NodeData): string {
  const path = filePath ? ` (${filePath})` : '';
  const size = typeof fileSize === 'number' && fileSize ? ` - ${formatFileSize(fileSize)}` : '';
  return `Image: ${fileName}${path}${size}`;
}
