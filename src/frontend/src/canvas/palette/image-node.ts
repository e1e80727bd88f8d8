import type { CanvasNode } from '#shared/graph/graph-records.js';
import { randomId } from '#shared/values/random-id.js';
import type { Point } from '../controller/canvas-ops.js';

type StoredImage = {
  /** Relative to the storage of the project. */
  filePath: string;
  /** The last part of the path when missing. */
  fileName?: string;
  fileSize?: number;
  fileType?: string;
  /** Now when missing. */
  lastModified?: string;
  projectId: string;
};

/** A node that shows an image of a project's workspace. */
export function createImageNode(position: Point, image: StoredImage): CanvasNode {
  const fileName = image.fileName ?? image.filePath.split('/').at(-1);
  return {
    id: randomId(6),
    type: 'imageContext',
    position,
    width: 320,
    data: {
      label: fileName,
      fileName,
      filePath: image.filePath,
      fileSize: image.fileSize ?? 0,
      fileType: image.fileType ?? 'Image',
      lastModified: image.lastModified ?? new Date().toISOString(),
      status: 'idle',
      projectId: image.projectId,
      isBlocked: false,
      isLocked: false,
    },
  };
}
