import type { NodeData } from '../../../../shared/graph/graph-records.js';
import { textIn } from './node-fields.js';

const UNITS = ['B', 'KB', 'MB', 'GB'];

export function fileNameOf({ fileName, filePath }: NodeData): string {
  return textIn(fileName) || textIn(filePath).split(/[/\\]/).at(-1)!;
}

/** The size of a node's file as "1.5 KB" or "2 MB"; empty when the node does not know it. */
export function describeFileSize({ fileSize }: NodeData): string {
  if (typeof fileSize !== 'number') return '';
  let size = fileSize;
  let unit = 0;
  while (size >= 1024 && unit < UNITS.length - 1) {
    size /= 1024;
    unit++;
  }
  return `${Number(size.toFixed(1))} ${UNITS[unit]}`;
}
