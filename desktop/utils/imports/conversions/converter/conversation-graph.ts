import { createWorkSlices } from '#base/processes/work-slices.js';
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { createTalkColumn, TALK_EDGE_COLOR, UNDRAWN_HEIGHT } from '#shared/graph/talk-column.js';
import { groupBy } from '#shared/values/group-by.js';
import { randomId } from '#shared/values/random-id.js';
import { resolveImportedProvider } from './imported-provider.js';
import type { ImageRef, ParsedMessage } from './parse-conversation.js';
import type { ShownPicture } from './staged-images.js';

type GraphContext = {
  source: string;
  projectId: string;
  /** Answers the name that the picture has in the project; nothing when there is none. */
  copyImage: (name: string, picture: ShownPicture) => Promise<string | undefined>;
};

const CHAT_X = 100;
const CHAT_STEP = 1200;
const IMAGE_SIZE = { width: 340, height: 220 };

/** Lays a conversation out as a chain from top to bottom. Where several share a file, they stand side by side. */
export async function createNodesFromMessagesEmbedded(
  messages: readonly ParsedMessage[],
  context: GraphContext,
): Promise<CanvasNode[]> {
  const ids = new Set<string>();
  const nodes: CanvasNode[] = [];
  const slices = createWorkSlices();
  for (const [index, chat] of groupByChat(messages).entries()) {
    const takePlace = createTalkColumn(CHAT_X + index * CHAT_STEP);
    for (const message of chat) {
      if (slices.isOver()) await slices.next();
      const isUser = message.speaker === 'user';
      for (const image of message.imageRefs ?? []) {
        const fileName = await context.copyImage(image.name, {
          isDrawn: !isUser,
          shownAt: message.timestamp,
        });
        if (!fileName) continue;
        const position = takePlace(IMAGE_SIZE.height);
        nodes.push(createImageNode(image, { fileName, projectId: context.projectId, position }));
      }
      const position = takePlace(isUser ? UNDRAWN_HEIGHT.question : UNDRAWN_HEIGHT.answer);
      // The canvas would take two nodes of one id for the same.
      const id = ids.has(message.id) ? randomId(21) : message.id;
      ids.add(id);
      nodes.push({ id, position, ...describeMessage(message, context.source) });
    }
  }
  return nodes;
}

/** Joins each node with the next one of its chat. */
export function createEdgesFromNodesEmbedded(nodes: readonly CanvasNode[]): CanvasEdge[] {
  const chatOf = ({ position }: CanvasNode) => Math.floor(position.x / CHAT_STEP);
  return nodes.slice(1).flatMap((target, index) => {
    const source = nodes[index]!;
    if (chatOf(source) !== chatOf(target)) return [];
    return {
      id: `edge-${index}`,
      source: source.id,
      target: target.id,
      type: 'smoothstep',
      // Moving dashes would keep the processor busy for as long as the graph is open.
      animated: false,
      style: { stroke: TALK_EDGE_COLOR },
    };
  });
}

/** Later imports add to a chat behind others of the same file. */
export function groupByChat(messages: readonly ParsedMessage[]): ParsedMessage[][] {
  return [...groupBy(messages, ({ chatId }) => chatId).values()];
}

function describeMessage(
  message: ParsedMessage,
  source: string,
): Pick<CanvasNode, 'type' | 'data' | 'style'> {
  const { content, timestamp, speaker, model } = message;
  const provider = resolveImportedProvider(source, model);
  const common = { content, timestamp, speaker, model };
  if (speaker !== 'user') {
    return {
      type: provider.responseType,
      data: { label: provider.label, ...common, provider: provider.key },
    };
  }
  return {
    type: provider.inputType,
    data: { label: 'You', userMessage: content, ...common, interactionState: 'sent' },
  };
}

function createImageNode(
  { width, height, sizeBytes = 0 }: ImageRef,
  {
    fileName,
    projectId,
    position,
  }: { fileName: string; projectId: string; position: CanvasNode['position'] },
): CanvasNode {
  const isMeasured = width !== undefined && height !== undefined;
  return {
    id: randomId(21),
    type: 'imageContext',
    position,
    data: {
      label: isMeasured ? `Image ${width}x${height}` : 'Image',
      filePath: `images/${fileName}`,
      fileName,
      fileSize: sizeBytes,
      fileType: fileName.endsWith('.webp') ? 'image/webp' : 'image/png',
      lastModified: new Date().toISOString(),
      status: 'attached',
      projectId,
      // The canvas measures the others when it shows them.
      ...(isMeasured && { dimensions: { width, height } }),
    },
    style: IMAGE_SIZE,
  };
}
