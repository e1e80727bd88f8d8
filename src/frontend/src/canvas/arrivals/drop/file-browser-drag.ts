import { showToast } from '#lib/window/toast.js';
import { randomId } from '#shared/values/random-id.js';
import { isRecord, type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps, Point } from '../../controller/canvas-ops.js';
import { addFileNode } from '../../files/join-file.js';
import { createImageNode } from '../../palette/image-node.js';

/** What a file browser gives along with a file that is dragged out of it. */
type FileBrowserDragPayload = {
  type: string;
  fileName: string;
  filePath: string;
  projectId: string;
  fileSize: number;
  fileType?: string;
  lastModified: string;
};

/** Null for everything that does not come from a file browser. */
export function readBrowserDrag(text: string): FileBrowserDragPayload | null {
  let payload: unknown;
  try {
    payload = JSON.parse(text);
  } catch {
    return null;
  }
  if (!isRecord(payload)) return null;
  const { type, fileName, filePath, projectId, fullItemString } = payload;
  return {
    type: textOf(type),
    fileName: textOf(fileName),
    filePath: textOf(filePath),
    projectId: textOf(projectId),
    ...(fullItemString ? readListingLine(textOf(fullItemString)) : readFacts(payload)),
  };
}

export function addDraggedFile(canvas: CanvasOps, payload: FileBrowserDragPayload, position: Point): void {
  const { type, fileName, fileType = 'File', ...file } = payload;
  if (type === 'image') {
    const node = createImageNode(position, { fileType: 'Image', ...payload });
    addFileNode(canvas, node);
    showToast(`Image "${fileName}" added to canvas`, 2000);
  } else if (type === 'file') {
    const data = { ...file, label: fileName, fileName, fileType, status: 'attached', isPreviewMode: false };
    const style = { width: 300, height: 200 };
    addFileNode(canvas, { id: randomId(6), type: 'file', position, style, data });
    showToast(`File "${fileName}" attached to canvas`, 2000);
  }
}

/** From "a.png (File, 5120 bytes, Modified: 1/2/2026, 10:00:00 AM)". */
function readListingLine(line: string) {
  const [, facts = ''] = /\(([^()]*)\)$/.exec(line) ?? [];
  return {
    fileType: facts.split(',')[0] || undefined,
    fileSize: Number(/(\d+) bytes?/.exec(facts)?.[1] ?? 0),
    lastModified: /Modified: *(.+)$/.exec(facts)?.[1] ?? 'Unknown',
  };
}

function readFacts({ fileSize, fileType, lastModified }: JsonRecord) {
  return {
    fileType: textOf(fileType) || undefined,
    fileSize: Number(fileSize) || 0,
    lastModified: textOf(lastModified) || 'Unknown',
  };
}
