import { sendJson } from '#lib/server/api.js';
import { showToast } from '#lib/window/toast.js';
import type { PdfPictures } from '#shared/projects/files.js';
import type { CanvasOps } from '../../../controller/canvas-ops.js';
import { changeForUser } from '../../../controller/user-changes.js';
import { createImageNode } from '../../../palette/image-node.js';
import { findOpenPlace } from '../../../palette/open-place.js';

/** Puts the pages of a PDF on the canvas as pictures, for the same chats as the file. */
export async function showPages(canvas: CanvasOps, nodeId: string): Promise<void> {
  const { filePath, projectId = '' } = canvas.getNode(nodeId)?.data ?? {};
  const { pageCount, pictures } = await sendJson<PdfPictures>('POST', '/api/fs/pdf-pictures', {
    filePath,
    projectId,
  });
  // The user may have removed it while its pages were drawn.
  const file = canvas.getNode(nodeId);
  if (!file) return;
  const targets = canvas.getEdges().filter(({ source }) => source === nodeId);
  changeForUser(canvas, () => {
    for (const picture of pictures) {
      const node = createImageNode(file.position, { ...picture, projectId });
      node.position = findOpenPlace(canvas, node);
      canvas.setNodes((nodes) => [...nodes, node]);
      const edges = targets.map((edge) => ({
        ...edge,
        id: `edge-${node.id}-${edge.target}`,
        source: node.id,
      }));
      canvas.setEdges((others) => [...others, ...edges]);
    }
  });
  if (pictures.length < pageCount) {
    showToast(`These are the first ${pictures.length} of ${pageCount} pages.`, 6000);
  }
}
