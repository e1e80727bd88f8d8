import type { Content, FunctionCall, GenerateContentResponse, Part } from '@google/genai';
import { isRecord } from '../../../../../src/shared/records.js';
import type { ChatMessage } from '../../../../utils/chat/chat-messages.js';
import { listReadableParts, toGeminiParts } from '../../../../utils/chat/image-parts.js';
import type { ProviderRequest } from '../provider-request.js';
import type { ToolOutcome } from '../request-tools.js';

export function toGeminiContents({ messages, redact }: ProviderRequest): Content[] {
  return redact(messages.map(keepReadable)).map(({ role, content }) => ({
    // There is no third role: the system message stands in its place as the user's.
    role: role === 'assistant' ? 'model' : 'user',
    parts: toGeminiParts(content),
  }));
}

export function toUserContent(text: string): Content {
  return { role: 'user', parts: [{ text }] };
}

/** Rejects an answer that holds nothing to read, such as one to a blocked prompt. */
export function readParts({ candidates }: GenerateContentResponse): Part[] {
  const content = candidates?.[0]?.content;
  if (!content) throw new Error('Invalid Gemini response: missing candidates or content');
  if (!Array.isArray(content.parts))
    throw new Error('Invalid Gemini response: missing or invalid parts array');
  return content.parts;
}

/** What the model says, without what it thinks, and without the line breaks that it puts before its calls. */
export function listTexts(parts: Part[]): string[] {
  return parts.flatMap(({ text, thought }) => (text?.trim() && !thought ? [text] : []));
}

/** Hands the result of a call back, with the picture that belongs to it. */
export function toResponseParts({ id, name }: FunctionCall, { result, image }: ToolOutcome): Part[] {
  // Only an object may be a response.
  const response = isRecord(result) ? result : { output: result };
  return [{ functionResponse: { id, name, response } }, ...toImageParts(image)];
}

export function toImageParts(image: ToolOutcome['image']): Part[] {
  return image ? toGeminiParts([image]) : [];
}

/** Text and pictures; what holds neither is sent as it is written down. */
function keepReadable({ role, content }: ChatMessage): ChatMessage {
  if (typeof content === 'string') return { role, content };
  const parts = listReadableParts(content);
  return { role, content: parts.length > 0 ? parts : (JSON.stringify(content) ?? '') };
}
