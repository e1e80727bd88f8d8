import { isReadablePicture, NO_PICTURE } from '#lib/files/readable-picture.js';
import { imageExtension, storeFile } from '#lib/files/store-file.js';
import { toastFailure } from '#lib/server/use-attempts.js';
import { showToast } from '#lib/window/toast.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { toNameForm } from '#shared/texts/same-name.js';
import { randomId } from '#shared/values/random-id.js';
import type { CanvasOps, Point } from '../../controller/canvas-ops.js';
import { findFreeFilePath } from '../../files/free-file-path.js';
import { addFileNode, findMessageNear, isOpenMessage } from '../../files/join-file.js';
import { createImageNode } from '../../palette/image-node.js';
import { findOpenPlace } from '../../palette/open-place.js';
import { type FileKind, findFileKind } from './file-kinds.js';

const FILE_SIZE = { width: 350, height: 200 };

type Arrival = {
  place: Point;
  /** On which they were dropped. */
  targetNodeId?: string;
  /** The screen itself shows what goes along: then only failures are told. */
  isListed?: boolean;
};

/**
 * Keeps the files in the project's workspace, where models find them, and shows those that were kept: before the message on
 * which they were dropped, or where they were dropped.
 */
export async function attachDroppedFiles(
  canvas: CanvasOps,
  files: File[],
  { place, targetNodeId, isListed }: Arrival,
): Promise<void> {
  const target = canvas.getNode(targetNodeId ?? '');
  const under = target && isOpenMessage(target) ? target : null;
  // For all of them: some will lie farther away.
  const message = under ?? findMessageNear(canvas, place);
  const unsupported: string[] = [];
  let attachedCount = 0;
  for (const file of files) {
    const kind = await findFileKind(file);
    if (!kind) {
      unsupported.push(file.name);
      continue;
    }
    try {
      const node = await attachDroppedOsFile(canvas, file, kind, place);
      if (kind !== 'Image' && !isListed) showToast(`File context "${file.name}" added to canvas`, 2000);
      if (under) node.position = placeBefore(under);
      // The first lies where it was dropped, the others around it.
      if (under || attachedCount > 0) node.position = findOpenPlace(canvas, node);
      addFileNode(canvas, node, message);
      if (under) canvas.followNode(node.id, 'drop');
      attachedCount++;
    } catch (error) {
      toastFailure(error, describeFailure(kind, file));
    }
  }
  const summary = summarize(files.length, attachedCount, unsupported);
  if (summary && !(isListed && attachedCount === files.length))
    showToast(summary, unsupported.length > 0 ? 4500 : 2000);
}

function placeBefore({ position: { x, y } }: CanvasNode): Point {
  return { x: x - FILE_SIZE.width - 50, y };
}

/** Rejects when the file could not be kept: without it, its node would show nothing. */
async function attachDroppedOsFile(
  canvas: CanvasOps,
  file: File,
  kind: FileKind,
  position: Point,
): Promise<CanvasNode> {
  if (kind === 'Image' && !(await isReadablePicture(file))) throw new Error(NO_PICTURE);
  const { projectId } = canvas;
  const { name, size: fileSize } = file;
  const lastModified = new Date(file.lastModified || Date.now()).toISOString();
  const wantedPath = kind === 'Image' ? `images/${nameImage(file)}` : `context/${makeSafe(name, '.')}`;
  const freePath = await findFreeFilePath(wantedPath, projectId);
  // As it is: read as text, a file in an older encoding would lose its letters for good.
  const filePath = await storeFile(file, freePath, projectId);
  if (kind === 'Image') return createImageNode(position, { filePath, fileSize, lastModified, projectId });

  return {
    id: randomId(6),
    type: 'fileContextBlock',
    position,
    style: FILE_SIZE,
    data: {
      label: name,
      fileName: name,
      filePath,
      fileSize,
      fileType: kind,
      lastModified,
      // The node reads the file by itself.
      status: 'loading',
      projectId,
      contentType: kind.toLowerCase(),
    },
  };
}

function nameImage({ name, type }: File): string {
  const [, stem = '', extension = imageExtension(type)] = /^(.*?)(?:\.([^.]+))?$/.exec(name) ?? [];
  return `${makeSafe(stem) || 'pasted'}_${Date.now()}.${extension.toLowerCase()}`;
}

function makeSafe(name: string, alsoAllowed = ''): string {
  // A Mac may write "ü" as two characters, of which one would go.
  return Array.from(toNameForm(name), (character) =>
    /[\p{L}\p{N}_-]/u.test(character) || character === alsoAllowed ? character : '_',
  ).join('');
}

function describeFailure(kind: FileKind, { name }: File): string {
  if (kind === 'Image') return `"${name}" was not attached`;
  return `Failed to save ${kind === 'PDF' || kind === 'DOCX' ? `${kind} file` : 'file'}`;
}

function summarize(total: number, attached: number, unsupported: string[]): string | null {
  const skipped = `unsupported type(s)${attached > 0 ? ' skipped' : ''}: ${unsupported.join(', ')}`;
  if (attached === total) return 'File(s) attached to canvas';
  if (attached === 0) return unsupported.length > 0 ? `No files attached — ${skipped}` : null;
  return `Attached ${attached} of ${total} file(s)${unsupported.length > 0 ? ` — ${skipped}` : ''}`;
}
