import { useEffect } from 'react';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { useController } from '../controller/canvas-context.js';
import { isOpenMessage } from '../files/join-file.js';
import { boxOf, nearView, overlap } from './near-view.js';
import { isTalk } from './questions.js';

/** With more nodes drawn in full, each change of the graph takes longer. */
const MOST_DETAILED = 60;
/** In sizes of the window: nobody is there within the next moment. */
const FAR_AWAY = 3;
const QUIET_MS = 1000;
const NODES_AT_ONCE = 25;

/** In a long conversation, what was read and lies far away becomes an outline again until the user comes near. */
export function useOutliningAgain(element: HTMLElement): void {
  const { canvas, store } = useController();
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;

    function outline(): void {
      const { nodes, outlinedNodes } = store.getState();
      if (nodes.length - outlinedNodes.size <= MOST_DETAILED) return;
      const around = nearView(canvas.getViewport(), element, FAR_AWAY);
      const far = nodes
        .filter((node) => !outlinedNodes.has(node.id) && isRead(node) && !overlap(boxOf(node), around))
        .filter(({ id }) => !isInUse(id, element))
        .slice(0, NODES_AT_ONCE);
      // The change itself plans the next step.
      if (far.length > 0) {
        store.setState({ outlinedNodes: new Set([...outlinedNodes, ...far.map(({ id }) => id)]) });
      }
    }

    const stop = store.subscribe(() => {
      clearTimeout(timer);
      timer = setTimeout(outline, QUIET_MS);
    });
    return () => {
      stop();
      clearTimeout(timer);
    };
  }, [canvas, store, element]);
}

/** Messages and answers that are over look the same whenever they are drawn. */
function isRead(node: CanvasNode): boolean {
  const { streamStatus = 'complete' } = node.data;
  return (
    isTalk(node) && !isOpenMessage(node) && streamStatus === 'complete' && Boolean(node.measured?.height)
  );
}

/** Whether the user would miss something in it that only the page knows, such as a part that they have opened. */
function isInUse(nodeId: string, element: HTMLElement): boolean {
  const node = element.querySelector(`.react-flow__node[data-id="${CSS.escape(nodeId)}"]`);
  return !node || node.matches(':focus-within, :has([aria-expanded=true], [open], iframe, textarea)');
}
