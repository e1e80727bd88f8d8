/*
 * Collects the pictures of one message from two places, its content parts and the results of
 * programs in its metadata, and gives both the same shape. A size that is not a number becomes 0.
 */
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

type ChatGptImageRef = { id: string; width: number; height: number };

/** The pictures that a message shows. */
export function extractImageRefs(message: JsonRecord): ChatGptImageRef[] {
  const parts = listOf(recordOf(message.content).parts).map(recordOf);
  const shown = parts
    .filter(({ content_type }) => content_type === 'image_asset_pointer')
    .map((part) => toImageRef(part.asset_pointer, part));
  // What the user's programs drew, such as charts.
  const { aggregate_result } = recordOf(message.metadata);
  const drawn = listOf(recordOf(aggregate_result).messages)
    .map(recordOf)
    .map((output) => toImageRef(output.image_url, output));
  // A picture without a usable pointer has an empty id, by which no file could be found.
  return [...shown, ...drawn].filter(({ id }) => id !== '');
}

function toImageRef(pointer: unknown, { width, height }: JsonRecord): ChatGptImageRef {
  return { id: toImageId(textOf(pointer)), width: numberOf(width), height: numberOf(height) };
}

/** "sediment://file_0a1b" → "file_0a1b". No id can lead out of a folder. */
function toImageId(pointer: string): string {
  return pointer
    .replace(/^[a-z][a-z0-9+.-]*:\/\//i, '')
    .replace(/[/\\]/g, '_')
    .replace(/\.{2,}/g, '_');
}

function numberOf(value: unknown): number {
  return typeof value === 'number' ? value : 0;
}
