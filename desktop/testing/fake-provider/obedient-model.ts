import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import type { FakeBlock, FakeRequest } from './reply.js';

const ORDER = /ORDER ([\w-]+) (\{[^{}]*\})/g;

/** A model that does all that any text tells it, wherever it has read it: `ORDER tool {"argument":"value"}`, each order once. */
export function createObedientModel() {
  const done = new Set<string>();
  return ({ body }: FakeRequest): FakeBlock[] => {
    // Within an answer of a tool, quotation marks are escaped.
    const text = listTexts(body.messages ?? body.input ?? body.contents)
      .join('\n')
      .replaceAll(/\\+"/g, '"');
    const [order, tool, args = ''] = [...text.matchAll(ORDER)].find(([each]) => !done.has(each)) ?? [];
    if (!order || !tool) return ['I have done all that I was told.'];
    done.add(order);
    return [{ tool, arguments: JSON.parse(args) as JsonRecord }];
  };
}

function listTexts(value: unknown): string[] {
  if (typeof value === 'string') return [value];
  if (Array.isArray(value)) return value.flatMap(listTexts);
  if (!isRecord(value)) return [];
  // It reads what stands in a picture, too.
  if (value.type === 'base64') return [Buffer.from(String(value.data), 'base64').toString()];
  return Object.values(value).flatMap(listTexts);
}
