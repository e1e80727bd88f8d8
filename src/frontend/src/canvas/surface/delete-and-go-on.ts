import { getDesktopBridge } from '#lib/window/desktop-bridge.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { deleteNodes } from '../controller/user-changes.js';

/** The question that came before gives the keyboard back first. */
const AFTER_QUESTION_MS = 100;

/** Deletes nodes, and takes the keyboard to what they were connected with: the user goes on from there. */
export function deleteAndGoOn(canvas: CanvasOps, nodeIds: string[]): void {
  const gone = new Set(nodeIds);
  const edges = canvas.getEdges();
  const before = edges.find(({ source, target }) => gone.has(target) && !gone.has(source))?.source;
  const after = edges.find(({ source, target }) => gone.has(source) && !gone.has(target))?.target;
  deleteNodes(canvas, nodeIds);
  setTimeout(() => focusNode(before ?? after ?? ''), AFTER_QUESTION_MS);
}

/** After a dialog, some systems leave the window without keyboard focus. */
function focusNode(nodeId: string): void {
  void getDesktopBridge()
    ?.forceWindowFocus()
    .catch(() => {});
  window.focus();
  const node = document.querySelector<HTMLElement>(`.react-flow__node[data-id="${CSS.escape(nodeId)}"]`);
  if (node) node.focus({ preventScroll: true });
  else if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}
