import { loadAnswer } from '#lib/server/use-answer.js';
import { showToast } from '#lib/window/toast.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import type { FileStatus } from '#shared/projects/files.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { fileStatusPath, isFileGone, noteFileStatus } from '../files/file-status.js';
import { movedCodePath, noteCodeStatus } from '../files/moved-code-file.js';
import { ATTACHMENT_TYPES } from './connected-nodes.js';
import { fileNameOf } from './file-facts.js';

const NOTE_MS = 8000;
/** Nodes whose files stay behind, as the user has been told: they need not hear it with each message. */
const knownIds = new Set<string>();

/**
 * Has the nodes know what has become of their files. The user counts on it that a model gets them all, and is told of those
 * that stay behind.
 */
export async function updateFiles(
  canvas: Pick<CanvasOps, 'getNode' | 'updateNodeData'>,
  nodeIds: string[],
): Promise<void> {
  const readNodes = () => nodeIds.flatMap((id) => canvas.getNode(id) ?? []);
  await Promise.all(readNodes().map((node) => lookForFile(node).catch(warn)));

  const isLeft = ({ type = '', data }: CanvasNode) =>
    isFileGone(data) || (ATTACHMENT_TYPES.has(type) && data.filePath && data.status === 'error');
  const left = readNodes().filter(isLeft);
  for (const node of readNodes()) if (!isLeft(node)) knownIds.delete(node.id);
  const names = left.map(({ data }) => fileNameOf(data)).join(', ');
  tellOfLeftFiles(left, `Sent without ${names}. What is wrong stands on the canvas.`);

  async function lookForFile({ id, type, data }: CanvasNode): Promise<void> {
    if (type === 'codeFile') {
      const path = movedCodePath(data);
      return path ? noteCodeStatus(canvas, id, await loadAnswer<FileStatus>(path)) : undefined;
    }
    const path = fileStatusPath(data);
    if (path) noteFileStatus(canvas, id, await loadAnswer<FileStatus>(path));
  }
}

export function tellOfLeftFiles(nodes: CanvasNode[], note: string): void {
  if (nodes.some(({ id }) => !knownIds.has(id))) showToast(note, NOTE_MS, 'error');
  for (const { id } of nodes) knownIds.add(id);
}

function warn(error: unknown): void {
  console.warn(`[NodeCanvas] A file is sent as it was last seen: ${errorMessage(error)}`);
}
