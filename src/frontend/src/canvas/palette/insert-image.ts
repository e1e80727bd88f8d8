import { showToast } from '#lib/window/toast.js';
import type { MediaLibraryImage } from '#shared/projects/media-library.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { createImageNode } from './image-node.js';
import { addInOpenPlace } from './open-place.js';

/** Shows an image of the library on the canvas. The file stays where it is, also when that is another project. */
export function insertImage(canvas: CanvasOps, image: MediaLibraryImage): void {
  const { fileName, filePath, projectId, projectName, size, mtime } = image;
  const node = createImageNode(canvas.getViewCenter(), {
    fileName,
    filePath,
    projectId,
    fileSize: size,
    lastModified: new Date(mtime).toISOString(),
  });
  addInOpenPlace(canvas, node);
  const isLinked = projectId !== canvas.projectId && projectId !== 'profile';
  showToast(
    isLinked ? `Linked "${fileName}" from ${projectName}` : `Image "${fileName}" added to canvas`,
    2500,
  );
}
