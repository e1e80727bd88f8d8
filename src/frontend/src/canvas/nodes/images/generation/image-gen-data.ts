import type { NodeData } from '#shared/graph/graph-records.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';

export type ImageGenData = NodeData & {
  prompt?: string;
  provider?: string;
  /** The model that has drawn the image; before there is one, the model that is to draw it. */
  model?: string;
  size?: string;
  quality?: string;
  errorMessage?: string | null;
  /** The image, within the workspace of the project. */
  filePath?: string;
  fileName?: string;
  fileSize?: number;
  /** See `noteFileStatus`. */
  fileTime?: string;
  dimensions?: { width: number; height: number };
  mimeType?: string;
  /** What the user has to know of the image. */
  notice?: string | null;
  /** Of a tool that has drawn the image, where the node does not tell of it itself. */
  toolResult?: unknown;
};

/** Where the image lies, when there is one. */
export function findGeneratedImage(data: ImageGenData): { filePath: string; projectId: string } | null {
  const result = recordOf(data.toolResult);
  const filePath = textOf(data.filePath) || textOf(result.filePath);
  const projectId = textOf(data.projectId) || textOf(result.projectId);
  return filePath && projectId ? { filePath, projectId } : null;
}
