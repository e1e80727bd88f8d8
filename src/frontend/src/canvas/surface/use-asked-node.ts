import { useEffect } from 'react';
import { useLatest } from '#lib/ui/use-latest.js';
import { useNavigation } from '#lib/window/navigation.js';
import { showToast } from '#lib/window/toast.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { useCanvas, useCanvasState } from '../controller/canvas-context.js';

/** Shows what a link has led to, such as a message that was found by a search. However the graph is shown, it comes here. */
export function useAskedNode(show: (node: CanvasNode) => void): void {
  const canvas = useCanvas();
  const isReady = useCanvasState(({ phase }) => phase === 'ready');
  const asked = useNavigation(({ initialNodeIds }) => initialNodeIds);
  const latest = useLatest(show);
  useEffect(() => {
    if (!asked || !isReady) return;
    // Where the user goes from there is up to them.
    useNavigation.setState({ initialNodeIds: null });
    const node = asked.map(canvas.getNode).find(Boolean);
    if (node) latest.current(node);
    else showToast('That message is no longer on this canvas. The latest ones are.', 6000);
  }, [asked, isReady, canvas]);
}
