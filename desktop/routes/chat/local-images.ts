import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import { isV1CapabilityEnabled } from '../../config/v1-execution-policy.js';
import type { ChatMessage } from '../../utils/models/chat/chat-messages.js';
import { hasImageBlock } from '../../utils/models/chat/image-parts.js';
import type { ToolDefinition } from '../../utils/models/chat/tool-converters.js';
import type { LocalText } from '../../utils/models/local-models/local-inference-types.js';
import type { CompatibleServer } from '../../utils/models/model-rounds/model-rounds.js';
import type { ChatToolkit } from './chat-toolkit.js';
import type { ChatVisionServer, ExecuteRequestTool, WriteEvent } from './local-services.js';

// How a model on this machine gets to know what is in a picture.

export type VisionTurn = {
  filename: string;
  system: string;
  /** Without system messages. */
  messages: ChatMessage[];
  tools: ToolDefinition[];
  executeTool: ExecuteRequestTool;
  /** Takes the events of the vision server's client. */
  writeEvent: WriteEvent;
  write(event: ChatStreamEvent): void;
  signal: AbortSignal;
};

/** The server that can show this model the pictures of these messages; undefined when another way must be found. */
export function findVisionServer(
  { visionSidecar }: ChatToolkit,
  { filename, messages }: Pick<VisionTurn, 'filename' | 'messages'>,
): ChatVisionServer | undefined {
  if (!visionSidecar || !isV1CapabilityEnabled('visionSidecar')) return undefined;
  const canSee = visionSidecar.isVisionModel(filename) && visionSidecar.isInstalled();
  return canSee && messages.some(({ content }) => hasImageBlock(content)) ? visionSidecar : undefined;
}

/** Rejects when the server breaks off. */
export async function streamVisionAnswer(
  { streamOpenAI }: ChatToolkit,
  turn: VisionTurn,
  { baseURL, apiKey }: CompatibleServer,
): Promise<LocalText> {
  const { filename, system, messages, tools, executeTool, writeEvent, write, signal } = turn;
  write({ type: 'vision-status', engine: 'sidecar', model: filename, seeing: true });
  return streamOpenAI({
    baseURL,
    apiKey,
    model: filename,
    systemPrompt: system,
    messages,
    tools,
    executeTool,
    writeEvent,
    signal,
  });
}

/** For models that cannot see. */
export async function readImagesAsText(
  { ocr, debugLog }: ChatToolkit,
  messages: ChatMessage[],
  write: VisionTurn['write'],
): Promise<ChatMessage[]> {
  try {
    const read = await ocr?.ocrMessages(messages);
    if (!read) return messages;
    const { used, blocks, meanConfidence: confidence } = read;
    if (blocks > 0) write({ type: 'ocr-status', used, blocks, confidence });
    return read.messages;
  } catch {
    debugLog('[chat] images not read');
    return messages;
  }
}
