import type { Part } from '@google/genai';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import { contentToText } from './chat-messages.js';

/** A picture in a message, in Anthropic's form: the one that the interface and the tools write. */
export type ImageBlock = { type: 'image'; source: { type: 'base64'; media_type?: string; data: string } };

const DEFAULT_MEDIA_TYPE = 'image/png';

export function isImageBlock(part: unknown): part is ImageBlock {
  if (!isRecord(part) || part.type !== 'image' || !isRecord(part.source)) return false;
  return part.source.type === 'base64' && typeof part.source.data === 'string' && part.source.data !== '';
}

export function hasImageBlock(content: unknown): boolean {
  return Array.isArray(content) && content.some(isImageBlock);
}

/** The texts and pictures of a message, which every provider takes. Empty where the content is no list of such. */
export function listReadableParts(content: unknown): unknown[] {
  return Array.isArray(content)
    ? content.filter((part) => isImageBlock(part) || (isTextPart(part) && part.type === 'text'))
    : [];
}

/** For OpenAI, xAI and servers that speak like them. */
export function toOpenAIContent(content: unknown): unknown {
  if (!Array.isArray(content)) return content;
  return content.map((part: unknown) => {
    if (!isImageBlock(part)) return part;
    const { media_type = DEFAULT_MEDIA_TYPE, data } = part.source;
    return { type: 'image_url', image_url: { url: `data:${media_type};base64,${data}` } };
  });
}

export function toGeminiParts(content: unknown): Part[] {
  if (!Array.isArray(content)) return [{ text: contentToText(content) }];
  return content.map((part: unknown) => {
    if (!isImageBlock(part)) return { text: contentToText(isTextPart(part) ? part.text : part) };
    const { media_type: mimeType = DEFAULT_MEDIA_TYPE, data } = part.source;
    return { inlineData: { mimeType, data } };
  });
}

function isTextPart(part: unknown): part is JsonRecord & { text: string } {
  return isRecord(part) && typeof part.text === 'string';
}
