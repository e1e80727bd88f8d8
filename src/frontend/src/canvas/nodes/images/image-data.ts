import { withPageKey } from '#lib/server/page-key.js';
import type { NodeData } from '#shared/graph/graph-records.js';

/** An image of a project's workspace that stands on the canvas. */
export type ImageNodeData = NodeData & {
  filePath?: string;
  fileName?: string;
  fileSize?: number;
  lastModified?: string;
  /** See `noteFileStatus`. */
  fileTime?: string;
  /** 0 by 0 when they could not be measured. */
  dimensions?: { width: number; height: number };
  errorMessage?: string;
  /** An image that was never stored, or that came with an older graph. */
  uploadedFile?: unknown;
  imagePreview?: string;
};

/** An image that a graph carries along. From any other address it could be a sign to whoever made the graph. */
const CARRIED_IMAGE = /^(?:data|blob):/i;

type ImageSource = { preview: string; full: string; isStored: boolean };

export function findImageSource(data: ImageNodeData): ImageSource | null {
  const { filePath, projectId, fileTime, lastModified, imagePreview, uploadedFile } = data;
  const carried = CARRIED_IMAGE.test(imagePreview ?? '') ? imagePreview : '';
  const address = carried || (uploadedFile instanceof Blob ? URL.createObjectURL(uploadedFile) : '');
  if (address) return { preview: address, full: address, isStored: false };
  if (!filePath || !projectId) return null;
  // A file that is written again or deleted keeps its path, and the browser would show the old one.
  const v = fileTime ?? lastModified ?? String(Date.now());
  const full = withPageKey(`/api/fs/raw?${new URLSearchParams({ filePath, projectId, v })}`);
  return { preview: `${full}&thumbnail=1`, full, isStored: true };
}

export function isMeasured({ dimensions }: ImageNodeData): boolean {
  return Boolean(dimensions && dimensions.width > 0 && dimensions.height > 0);
}
