import { formatBytes } from '#lib/words/format-bytes.js';
import type { NodeData } from '#shared/graph/graph-records.js';
import { textOf } from '#shared/values/unknown-values.js';

export function fileNameOf({ fileName, filePath }: NodeData): string {
  return textOf(fileName) || textOf(filePath).split(/[/\\]/).at(-1)!;
}

/** The size of a node's file as "1.5 KB" or "2 MB"; empty when the node does not know it. */
export function describeFileSize({ fileSize }: NodeData): string {
  return typeof fileSize === 'number' ? formatBytes(fileSize, 1, 'B') : '';
}
