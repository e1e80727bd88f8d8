import type { NodeData } from '#shared/graph/graph-records.js';
import type { FileStatus } from '#shared/projects/files.js';
import { ownValue, textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../controller/canvas-ops.js';

/** What has a node that stands for a file read it again. */
const REREADING: Record<string, (data: NodeData) => Partial<NodeData>> = {
  file: ({ isPreviewMode }) =>
    isPreviewMode ? { status: 'loading', contentPreview: undefined } : { status: 'attached' },
  fileContextBlock: () => ({ status: 'loading', contentPreview: undefined }),
  imageContext: () => ({ status: 'attached', dimensions: undefined }),
  imageGen: () => ({ status: 'complete' }),
};

/** In a node's `fileTime`, beside the times at which its file was written. */
const GONE = '';

/** Where the server tells of a node's file; null for a node without one. */
export function fileStatusPath({ filePath, projectId }: NodeData): string | null {
  if (!textOf(filePath) || !projectId) return null;
  return `/api/fs/status?${new URLSearchParams({ filePath: textOf(filePath), projectId })}`;
}

export function isFileGone({ fileTime }: NodeData): boolean {
  return fileTime === GONE;
}

/** Brings a node up to date with its file, whoever has changed or deleted that. */
export function noteFileStatus(
  canvas: Pick<CanvasOps, 'getNode' | 'updateNodeData'>,
  nodeId: string,
  { file }: FileStatus,
): void {
  const { type, data } = canvas.getNode(nodeId) ?? {};
  const reread = ownValue(REREADING, type ?? '');
  if (!data || !reread || data.status === 'generating') return;
  if (file === null) {
    const errorMessage = 'This file is no longer there.';
    if (!isFileGone(data) || data.status !== 'error')
      canvas.updateNodeData(nodeId, { fileTime: GONE, status: 'error', errorMessage });
    return;
  }
  const fileTime = file.modifiedAt;
  if (fileTime === data.fileTime) return;
  // A node that sees its file for the first time knows what it was given.
  const isNews = data.fileTime !== undefined || data.fileSize !== file.bytes;
  const news = () => ({
    fileSize: file.bytes,
    lastModified: fileTime,
    errorMessage: undefined,
    ...reread(data),
  });
  canvas.updateNodeData(nodeId, { fileTime, ...(isNews && news()) });
}
