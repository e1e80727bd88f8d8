import type { Result } from '@modelcontextprotocol/sdk/types.js';
import { isRecord, type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { MAX_IMAGE_INPUT_PIXELS } from '../../system/images/image-bounds.js';
import { preparePictureForModel } from '../../system/images/picture-for-model.js';

export type ToolResult = { result: string } | { error: string };

const MAX_DATA_LENGTH = 1000;

const ONLY_PICTURES = 'The answer is a picture.';

/**
 * What the model is told of a call: the texts, or the whole answer when it holds none. Pictures are hidden beside it,
 * so that no record or event carries them along.
 */
export async function readToolResult(answer: Result): Promise<ToolResult> {
  const content = Array.isArray(answer.content) ? answer.content.filter(isRecord) : [];
  const text = content
    .filter((item) => item.type === 'text' && typeof item.text === 'string')
    .map((item) => item.text)
    .join('\n\n');
  if (answer.isError) return { error: text || 'MCP tool reported an error (no message)' };

  const pictures = (await Promise.all(content.map(readPicture))).flat();
  if (pictures.length === 0) return { result: text || JSON.stringify(answer, withoutMedia, 2) };
  const result = { result: text || ONLY_PICTURES };
  return Object.defineProperty(result, '_imageForClaude', { value: pictures });
}

/** A picture stands for itself or is a file that comes along. */
async function readPicture({ type, data, resource }: JsonRecord) {
  const file =
    isRecord(resource) && textOf(resource.mimeType).startsWith('image/') ? resource.blob : undefined;
  const base64 = textOf(type === 'image' ? data : file);
  if (!base64) return [];
  try {
    return [await preparePictureForModel(Buffer.from(base64, 'base64'), undefined, MAX_IMAGE_INPUT_PIXELS)];
  } catch {
    // What no library can open, no model can see. Nor is it worth a gigabyte of memory.
    return [];
  }
}

/** No model can read a picture as letters, and one would fill its whole memory. */
function withoutMedia(key: string, value: unknown): unknown {
  const isMedia = (key === 'data' || key === 'blob') && typeof value === 'string';
  return isMedia && value.length > MAX_DATA_LENGTH ? `(${value.length} characters left out)` : value;
}
