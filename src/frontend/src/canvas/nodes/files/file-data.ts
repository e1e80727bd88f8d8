import { formatMoment } from '#lib/words/format-times.js';
import type { NodeData } from '#shared/graph/graph-records.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { startsWithDay } from '#shared/values/local-day.js';

/** A file of a project's workspace that stands on the canvas. */
export type FileData = NodeData & {
  /** Relative to the workspace; empty until the user has chosen a file. */
  filePath?: string;
  fileName?: string;
  fileSize?: number;
  fileType?: string;
  lastModified?: string;
  isPreviewMode?: boolean;
  /** The beginning of the text. */
  contentPreview?: string;
  errorMessage?: string;
};

/** Stands in the place of a name until there is a file. */
const NO_FILE_NAME = 'Click to select file';

export function hasFile({ filePath, fileName }: FileData): boolean {
  return Boolean(filePath) && fileName !== NO_FILE_NAME;
}

/** Older nodes hold it in the form of their computer. */
export function describeFileDate({ lastModified }: FileData): string {
  if (!lastModified) return 'Unknown';
  return startsWithDay(lastModified) ? formatMoment(lastModified) : lastModified;
}

const PREVIEW_LENGTH = 1000;

export function previewOf(text: string): string {
  return shortenText(text, PREVIEW_LENGTH, '...');
}

/** Whether bytes that were read as text are text: others would not survive being saved. */
export function isReadable(text: string): boolean {
  return !/[\0\uFFFD]/.test(text);
}
