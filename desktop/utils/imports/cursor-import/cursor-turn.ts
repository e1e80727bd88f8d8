import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

/** One message of a chat in the editor. */
export type CursorTurn = {
  /** Missing in the older lists of prompts. */
  bubbleId?: string;
  /** Missing until somebody has worked it out. */
  unixMs?: number;
  role: 'user' | 'assistant';
  text: string;
  composerId?: string;
  composerName?: string;
  model?: string;
  commandType?: unknown;
  generationUUID?: string;
};

const USER_BUBBLE = 1;
/** Beyond it, no date can be made of a time. */
const MAX_TIME_MS = 8.64e15;
const TIME_FIELDS = ['createdAt', 'timestamp', 'time', 'unixMs', 'sentAt', 'sent_at'];
const REQUEST_TIME_FIELDS = [
  'clientRpcSendTime',
  'clientSettleTime',
  'serverToClientStartTime',
  'serverToClientEndTime',
];
const MAX_MODEL_LENGTH = 199;

/** Nothing for bubbles without words, such as calls of tools. */
export function bubbleToTurn(bubble: unknown, bubbleId: string): CursorTurn | undefined {
  if (!isRecord(bubble)) return undefined;
  const isUser = bubble.type === USER_BUBBLE;
  const text = textOf(bubble.text || (isUser && readRichText(textOf(bubble.richText))));
  if (!text.trim()) return undefined;
  return {
    bubbleId,
    unixMs: extractBubbleTimestamp(bubble),
    role: isUser ? 'user' : 'assistant',
    text,
    model: isUser ? undefined : extractBubbleModel(bubble),
  };
}

/** A time in milliseconds since 1970, when it is one. */
export function readTime(value: unknown): number | undefined {
  return typeof value === 'number' && value > 0 && value <= MAX_TIME_MS ? value : undefined;
}

function extractBubbleTimestamp(bubble: JsonRecord): number | undefined {
  for (const field of TIME_FIELDS) {
    const value = bubble[field];
    const time = readTime(typeof value === 'string' ? Date.parse(value) : value);
    if (time !== undefined) return time;
  }
  const timing = recordOf(bubble.timingInfo);
  return REQUEST_TIME_FIELDS.map((field) => readTime(timing[field])).find((time) => time !== undefined);
}

function extractBubbleModel(bubble: JsonRecord): string | undefined {
  const candidates = [
    bubble.modelType,
    bubble.model,
    bubble.modelInfo,
    bubble.modelContext,
    recordOf(bubble.completionData).model,
    recordOf(bubble.completionMetadata).model,
    bubble.responseModel,
    recordOf(bubble.bubbleData).modelType,
  ];
  return candidates
    .flatMap((value) => (isRecord(value) ? [value.id, value.name, value.model, value.modelName] : [value]))
    .map(textOf)
    .find((name) => name.length > 0 && name.length <= MAX_MODEL_LENGTH);
}

/** The words of a text that the editor keeps as a tree of paragraphs. */
function readRichText(richText: string): string {
  try {
    const { root }: { root?: unknown } = recordOf(JSON.parse(richText));
    return isRecord(root) ? listOf(root.children).map(readNode).join('\n') : richText;
  } catch {
    return richText;
  }
}

function readNode(node: unknown): string {
  const { type, text, children } = recordOf(node);
  return type === 'linebreak' ? '\n' : textOf(text) || listOf(children).map(readNode).join('');
}
