import { isDeepStrictEqual } from 'node:util';
import type { Result } from '@modelcontextprotocol/sdk/types.js';
import { isRecord, type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { MAX_IMAGE_INPUT_PIXELS } from '../../system/images/image-bounds.js';
import { preparePictureForModel } from '../../system/images/picture-for-model.js';

export type ToolResult = { result: string } | { error: string };

const MAX_DATA_LENGTH = 1000;

/** Words have a space before that. */
const DATA_START = /^[\w+/=-]{60}/;

const ONLY_PICTURES = 'The answer is a picture.';

/**
 * What the model is told of a call. Pictures are hidden beside it, so that no record or event carries them along. Of what
 * cannot be told, such as a recording, it learns at least that it is there.
 */
export async function readToolResult(answer: Result): Promise<ToolResult> {
  const content = Array.isArray(answer.content) ? answer.content.filter(isRecord) : [];
  const parts = await Promise.all(
    content.map(async (item) => {
      const picture = await readPicture(item);
      return picture ? { picture } : { text: readText(item) ?? describe(item) };
    }),
  );
  const texts = parts.flatMap(({ text }) => text || []);
  const { structuredContent } = answer;
  const news = isRecord(structuredContent) ? leaveOutTold(structuredContent, texts) : {};
  if (Object.keys(news).length > 0) texts.push(describe(news));
  const text = texts.join('\n\n');
  if (answer.isError) return { error: text || 'MCP tool reported an error (no message)' };

  const pictures = parts.flatMap(({ picture }) => picture ?? []);
  if (pictures.length === 0) return { result: text || describe(answer) };
  const result = { result: text || ONLY_PICTURES };
  return Object.defineProperty(result, '_imageForClaude', { value: pictures });
}

/** A text stands for itself or is a file that comes along. */
function readText({ type, text, resource }: JsonRecord): string | undefined {
  if (type === 'text' && typeof text === 'string') return text;
  if (!isRecord(resource) || typeof resource.text !== 'string') return undefined;
  return `${textOf(resource.uri)}:\n${resource.text}`;
}

/** A picture stands for itself or is a file that comes along, too. */
async function readPicture({ type, data, resource }: JsonRecord) {
  const file =
    isRecord(resource) && textOf(resource.mimeType).startsWith('image/') ? resource.blob : undefined;
  const base64 = textOf(type === 'image' ? data : file);
  if (!base64) return undefined;
  try {
    return await preparePictureForModel(Buffer.from(base64, 'base64'), undefined, MAX_IMAGE_INPUT_PIXELS);
  } catch {
    // What no library can open, no model can see. Nor is it worth a gigabyte of memory.
    return undefined;
  }
}

/**
 * Servers are asked to repeat their data as a text, for programs that know no other. Many only wrap it: a text of `3` comes
 * along with `{"result": 3}`, and a list with a text for each item.
 */
function leaveOutTold(data: JsonRecord, texts: string[]): JsonRecord {
  const values = texts.map(parseData);
  const isTold = (value: unknown) =>
    [...texts, ...values, texts, values].some((known) => isDeepStrictEqual(known, value));
  const members = Object.entries(data);
  // Beside others, a number is told only by its name.
  const isNews = ([, value]: [string, unknown]) =>
    !isTold(value) || (members.length > 1 && typeof value !== 'string');
  return isTold(data) ? {} : Object.fromEntries(members.filter(isNews));
}

function parseData(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

function describe(data: JsonRecord): string {
  return JSON.stringify(data, withoutMedia, 2);
}

/** No model can read a picture as letters, and one would fill its whole memory. */
function withoutMedia(key: string, value: unknown): unknown {
  if ((key !== 'data' && key !== 'blob') || typeof value !== 'string') return value;
  const isMedia = value.length > MAX_DATA_LENGTH && DATA_START.test(value);
  return isMedia ? `(${value.length} characters left out)` : value;
}
