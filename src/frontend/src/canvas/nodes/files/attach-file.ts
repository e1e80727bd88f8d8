/*
 * Stores a picked file under a path that is still free, writes its facts into the node and joins
 * the node to a message. The node changes only after the file is stored, so a failure up to then
 * ends in a toast and leaves the node as it was.
 */
import { storeFile } from '#lib/files/store-file.js';
import { toastFailure } from '#lib/server/use-attempts.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { findFreeFilePath } from '../../files/free-file-path.js';
import { joinToMessage } from '../../files/join-file.js';
import type { FileData } from './file-data.js';

/** Puts a file of the user's computer into the workspace, where models find it and it stays, and into the node. */
export async function attachFile(canvas: CanvasOps, nodeId: string, file: File): Promise<void> {
  const { projectId } = canvas;
  try {
    const freePath = await findFreeFilePath(`context/${file.name}`, projectId);
    const fields: FileData = {
      label: file.name,
      fileName: file.name,
      filePath: await storeFile(file, freePath, projectId),
      fileSize: file.size,
      fileType: file.type || 'application/octet-stream',
      lastModified: new Date(file.lastModified).toISOString(),
      projectId,
      status: 'attached',
      isPreviewMode: false,
    };
    canvas.updateNodeData(nodeId, fields);
    // The node may have been removed while the file was being stored; then there is nothing to
    // join.
    const node = canvas.getNode(nodeId);
    if (node) joinToMessage(canvas, node);
  } catch (error) {
    toastFailure(error, 'Failed to save file');
  }
}
