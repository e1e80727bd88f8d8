import type { NodeData } from '#shared/graph/graph-records.js';
import type { FileStatus } from '#shared/projects/files.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { fileStatusPath } from './file-status.js';
import { readWorkspaceFile } from './workspace-files.js';

/** What made a node of code that was taken out of an answer. Such a node shows a file of the workspace. */
export const TAKEN_OUT = 'auto-extract';

/** Where the server tells of the file with that code; null for code that stands in its node only. */
export function movedCodePath(data: NodeData): string | null {
  return data.createdBy === TAKEN_OUT ? fileStatusPath(data) : null;
}

/** Brings the node up to date with its file, which models and editors change. */
export async function noteCodeStatus(
  canvas: Pick<CanvasOps, 'getNode' | 'updateNodeData'>,
  nodeId: string,
  { file }: FileStatus,
): Promise<void> {
  const { data } = canvas.getNode(nodeId) ?? {};
  // The code stays in the node when its file is gone.
  if (!data || !file || file.modifiedAt === data.fileTime) return;
  const content = await readWorkspaceFile(textOf(data.filePath), textOf(data.projectId), 'utf8');
  canvas.updateNodeData(nodeId, { fileTime: file.modifiedAt, content });
}
