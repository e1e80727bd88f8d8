/*
 * Reads an HTML file of the workspace and adds a node with its text to the canvas, joined to the
 * file's node by an edge. A failure is told in a toast and leaves the canvas as it was when
 * reading fails.
 */
import { toastFailure } from '#lib/server/use-attempts.js';
import { randomId } from '#shared/values/random-id.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { changeForUser } from '../../controller/user-changes.js';
import { readWorkspaceFile } from '../../files/workspace-files.js';
import { DERIVED_EDGE_COLOUR } from '../../graph/node-themes.js';
import { fileNameOf } from '../../history/file-facts.js';
import { createChainEdge } from '../../results/chain-edge.js';
import type { FileData } from './file-data.js';

const GAP = 40;

export function isHtmlName(fileName: string): boolean {
  return /\.html?$/i.test(fileName);
}

/** Shows a page in a node of its own, right of its file. */
export async function renderHtml(canvas: CanvasOps, nodeId: string, data: FileData): Promise<void> {
  const { filePath = '', projectId = '' } = data;
  try {
    const html = await readWorkspaceFile(filePath, projectId, 'utf8');
    // Looked up after the read, as the node may have been moved or deleted meanwhile.
    const file = canvas.getNode(nodeId);
    if (!file) return;
    const id = `render_${randomId(6)}`;
    // A file at x 300 that is 300 wide puts the page at 640.
    const width = file.width ?? canvas.measure(nodeId)?.width ?? 400;
    const position = { x: file.position.x + width + GAP, y: file.position.y };
    const display = { label: `${fileNameOf(data)} Preview`, textToDisplay: html, language: 'html' };
    changeForUser(canvas, () => {
      canvas.setNodes((nodes) => [...nodes, { id, type: 'textOutput', position, data: display }]);
      canvas.setEdges((edges) => [...edges, createChainEdge(nodeId, id, DERIVED_EDGE_COLOUR)]);
    });
  } catch (error) {
    toastFailure(error, 'Failed to render HTML');
  }
}
