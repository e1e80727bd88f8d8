import type { RequestInspection } from '#shared/chat/payload-inspection.js';
import { cutText } from '#shared/texts/cut-text.js';
import { isRecord, recordOf } from '#shared/values/unknown-values.js';

export type InspectedCall = {
  provider: string;
  /** The id that is sent. */
  model: string;
  route: string;
  streaming?: boolean;
  /** In any provider's form. */
  tools?: readonly unknown[] | null;
  messages?: readonly unknown[] | null;
  toolMode?: string;
  /** The body exactly as it is handed to the provider's library. */
  rawBody?: unknown;
};

const PREVIEW_LENGTH = 200;

/** What the payload inspector shows of a request to a provider. */
export function buildInspectionRequest(call: InspectedCall, nowMs = Date.now()): RequestInspection {
  const { provider, model, route, streaming, toolMode = 'prefer', rawBody = null } = call;
  const tools = call.tools ?? [];
  const messages = call.messages ?? [];
  return {
    timestamp: new Date(nowMs).toISOString(),
    provider,
    model,
    route,
    streaming: Boolean(streaming),
    toolCount: tools.length,
    toolNames: tools.map(readToolName),
    messagesCount: messages.length,
    messages: messages.map(previewMessage),
    toolMode,
    rawBody,
  };
}

/** Of a tool in any provider's form. */
export function readToolName(tool: unknown): string {
  if (!isRecord(tool)) return 'unknown';
  const name = tool.name || (isRecord(tool.function) && tool.function.name);
  return typeof name === 'string' ? name : 'unknown';
}

function previewMessage(message: unknown) {
  const { role, content } = recordOf(message);
  if (typeof content === 'string') {
    return { role, contentPreview: cutText(content, PREVIEW_LENGTH), contentLength: content.length };
  }
  const contentPreview = Array.isArray(content) ? `[${content.length} parts]` : '[object]';
  return { role, contentPreview, contentLength: null };
}
