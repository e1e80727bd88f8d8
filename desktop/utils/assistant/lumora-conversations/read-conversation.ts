import type {
  HallucinationSignal,
  OverlayAssistantMessage,
  OverlayConversation,
  OverlayMessage,
  OverlayToolCall,
  ReplySegment,
} from '#shared/lumora/lumora-chat.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

/**
 * A conversation as its file holds it. Older versions and other programs may have left out anything, and the panel that
 * shows it stands over every screen. Fields that nobody here knows stay.
 */
export function readStoredConversation(id: string, stored: JsonRecord): OverlayConversation {
  return {
    ...stored,
    // It names the file to save into, and what the file says of itself may have come from elsewhere.
    id,
    title: textOf(stored.title) || null,
    createdAt: textOf(stored.createdAt),
    updatedAt: textOf(stored.updatedAt),
    messages: recordsOf(stored.messages).map((message) => readMessage(message, stored.createdAt)),
    viewsVisited: listOf(stored.viewsVisited).map(textOf).filter(Boolean),
  };
}

function readMessage(message: JsonRecord, createdAt: unknown): OverlayMessage {
  const { role, viewContext, attachedImage } = message;
  const said = {
    ...message,
    turnId: textOf(message.turnId) || undefined,
    content: textOf(message.content),
    // Models are told the time of each question.
    timestamp: [message.timestamp, createdAt].map(textOf).find(Date.parse) ?? new Date(0).toISOString(),
    viewAtTime: textOf(message.viewAtTime) || null,
  };
  if (role !== 'user') return { ...said, role: 'assistant', ...readReply(message) };
  return {
    ...said,
    role,
    viewContext: isRecord(viewContext) ? viewContext : undefined,
    attachedImage: isRecord(attachedImage) ? { mimeType: textOf(attachedImage.mimeType) } : undefined,
  };
}

function readReply({ segments, ...reply }: JsonRecord) {
  return {
    model: textOf(reply.model),
    provider: textOf(reply.provider) as OverlayAssistantMessage['provider'],
    toolCalls: recordsOf(reply.toolCalls).map(readToolCall),
    segments: Array.isArray(segments) ? recordsOf(segments).map(readSegment) : undefined,
    thinking: textOf(reply.thinking) || undefined,
    hallucinationSignals: readSignals(reply.hallucinationSignals),
    originalHallucinationSignals: readSignals(reply.originalHallucinationSignals),
  };
}

/** Those of models on this computer have neither arguments nor a place in the text. */
function readToolCall(call: JsonRecord): OverlayToolCall {
  const { result = '', status, textPosAtCall } = call;
  return {
    ...call,
    id: textOf(call.id),
    name: textOf(call.name),
    args: recordOf(call.args),
    result: typeof result === 'string' ? result : JSON.stringify(result),
    status: status === 'error' || status === 'pending' ? status : 'success',
    textPosAtCall: Number(textPosAtCall) || 0,
  };
}

function readSegment({ type, text, toolCallId }: JsonRecord): ReplySegment {
  return type === 'tool' ? { type, toolCallId: textOf(toolCallId) } : { type: 'text', text: textOf(text) };
}

function readSignals(signals: unknown): HallucinationSignal[] | undefined {
  // Only this application writes them.
  return Array.isArray(signals) ? (signals.filter(isRecord) as HallucinationSignal[]) : undefined;
}

function recordsOf(value: unknown): JsonRecord[] {
  return listOf(value).filter(isRecord);
}
