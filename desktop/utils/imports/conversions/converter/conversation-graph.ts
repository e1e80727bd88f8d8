import { createWorkSlices } from '../../../../../src/backend/base/processes/work-slices.js';
import type { CanvasEdge, CanvasNode, SavedGraph } from '../../../../../src/shared/graph/graph-records.js';
import { randomId } from '../../../../../src/shared/graph/random-id.js';
import { resolveImportedProvider } from './imported-provider.js';
import type { ImageRef, ParsedMessage } from './parse-conversation.js';

type GraphContext = {
  source: string;
  projectId: string;
  /** Answers the name that the picture has in the project; nothing when there is none. */
  copyImage: (name: string) => Promise<string | undefined>;
};

type Place = CanvasNode['position'];

/** Each chat of a file gets two columns: the user's messages, and the answers at their right. */
const USER_X = 100;
const ANSWER_X = 500;
const CHAT_WIDTH = 1200;
/** Keeps the user's column clear of the answers. */
const USER_WIDTH = 340;

const GAP = 30;
const CHARACTERS_PER_LINE = 55;
const LINE_HEIGHT = 18;
const FRAME_HEIGHT = 80;
const MAX_TEXT_HEIGHT = 400;
const EMPTY_TEXT_HEIGHT = 40;
const MIN_HEIGHT = 130;
const IMAGE_HEIGHT = 220;

/** What a node may really take where another one follows in the same column: headings, lists and code need more room. */
const ROOMY_LINE_HEIGHT = 24;
const ROOMY_MIN_HEIGHT = 200;
const ROOMY_MAX_HEIGHT = 740;

/** Where the last message begins when the graph opens, below the bars of the canvas. */
const START_Y = 500;

/** Lays a conversation out as a chain from top to bottom. Where several share a file, they stand side by side. */
export async function createNodesFromMessagesEmbedded(
  messages: readonly ParsedMessage[],
  context: GraphContext,
): Promise<CanvasNode[]> {
  const ids = new Set<string>();
  const nodes: CanvasNode[] = [];
  const slices = createWorkSlices();
  for (const [index, chat] of groupByChat(messages).entries()) {
    const column = createColumn(index * CHAT_WIDTH);
    for (const message of chat) {
      if (slices.isOver()) await slices.next();
      const isUser = message.speaker === 'user';
      for (const image of message.imageRefs ?? []) {
        const fileName = await context.copyImage(image.name);
        if (!fileName) continue;
        const position = column.take(isUser, { height: IMAGE_HEIGHT });
        nodes.push(createImageNode(image, { fileName, projectId: context.projectId, position }));
      }
      const position = column.take(isUser, {
        height: Math.max(estimateTextNodeHeight(message.content), MIN_HEIGHT),
        fullHeight: estimateFullHeight(message.content),
      });
      // The canvas would take two nodes of one id for the same.
      const id = ids.has(message.id) ? randomId(21) : message.id;
      ids.add(id);
      nodes.push({ id, position, ...describeMessage(message, context.source) });
    }
  }
  return nodes;
}

export function estimateTextNodeHeight(text: string): number {
  if (!text) return FRAME_HEIGHT + EMPTY_TEXT_HEIGHT;
  return FRAME_HEIGHT + Math.min(countLines(text) * LINE_HEIGHT, MAX_TEXT_HEIGHT);
}

/** Joins each node with the next one of its chat. */
export function createEdgesFromNodesEmbedded(nodes: readonly CanvasNode[]): CanvasEdge[] {
  const chatOf = ({ position }: CanvasNode) => Math.floor(position.x / CHAT_WIDTH);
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
      style: { stroke: '#4A90E2' },
    };
  });
}

/** The graph opens where the conversation has ended, and can go on. */
export function chooseViewport(nodes: readonly CanvasNode[]): NonNullable<SavedGraph['viewport']> {
  const last = nodes.at(-1);
  if (!last) return { x: 0, y: 0, zoom: 1 };
  const chatX = Math.floor(last.position.x / CHAT_WIDTH) * CHAT_WIDTH;
  return { x: 0 - chatX, y: START_Y - last.position.y, zoom: 1 };
}

/** Later imports add to a chat behind others of the same file. */
function groupByChat(messages: readonly ParsedMessage[]): ParsedMessage[][] {
  const chats = new Map<string | undefined, ParsedMessage[]>();
  for (const message of messages) {
    const chat = chats.get(message.chatId);
    if (chat) chat.push(message);
    else chats.set(message.chatId, [message]);
  }
  return [...chats.values()];
}

/** Hands out places from top to bottom. Nodes beside each other may overlap in height, those in one column may not. */
function createColumn(left: number) {
  let nextY = 0;
  const ends = { user: 0, answer: 0 };

  function take(
    isUser: boolean,
    { height, fullHeight = height }: { height: number; fullHeight?: number },
  ): Place {
    const side = isUser ? 'user' : 'answer';
    const y = Math.max(nextY, ends[side]);
    nextY = y + height + GAP;
    ends[side] = y + fullHeight + GAP;
    return { x: left + (isUser ? USER_X : ANSWER_X), y };
  }

  return { take };
}

function estimateFullHeight(text: string): number {
  const height = FRAME_HEIGHT + countLines(text) * ROOMY_LINE_HEIGHT;
  return Math.min(Math.max(height, ROOMY_MIN_HEIGHT), ROOMY_MAX_HEIGHT);
}

function countLines(text: string): number {
  return Math.max(Math.ceil(text.length / CHARACTERS_PER_LINE), text.split('\n').length);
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
    style: { width: USER_WIDTH },
  };
}

function createImageNode(
  { width, height, sizeBytes = 0 }: ImageRef,
  { fileName, projectId, position }: { fileName: string; projectId: string; position: Place },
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
    style: { width: USER_WIDTH, height: IMAGE_HEIGHT },
  };
}
