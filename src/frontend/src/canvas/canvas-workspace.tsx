/*
 * Chooses what the canvas area shows from the phase of the canvas state, and sets up the open
 * graph. The graph is mounted in two steps: first the frame, then, once its element exists, the
 * view that needs that element for lending the view, pasting and drawing. Keys, paste and the
 * other hooks live in this inner view, so they are not active while a graph loads or has failed to
 * load.
 */
import { useEffect, useState } from 'react';
import { Main } from '#lib/ui/main.js';
import { CanvasChrome } from './canvas-chrome.js';
import { PayloadInspector } from './chrome/payload-inspector/payload-inspector.js';
import { useCanvas, useCanvasState } from './controller/canvas-context.js';
import { enableEdgeReveal, resetEdgeReveal } from './edges/edge-reveal.js';
import { FindInGraph } from './find/find-in-graph.js';
import type { NodeCanvasProps } from './node-canvas.js';
import { CanvasSurface } from './surface/canvas-surface.js';
import { GraphLoading } from './surface/graph-loading.js';
import { LoadFailure } from './surface/load-failure.js';
import { SaveProblem } from './surface/save-problem.js';
import { useAskedNode } from './surface/use-asked-node.js';
import { useCanvasKeys } from './surface/use-canvas-keys.js';
import { useLendView } from './surface/use-lend-view.js';
import { usePasteImage } from './surface/use-paste-image.js';
import './canvas.css';

/** The canvas in each of its states: loading, failed, or the graph with all that lies around it. */
export function CanvasWorkspace(props: NodeCanvasProps) {
  const phase = useCanvasState((state) => state.phase);
  if (phase === 'loading') return <GraphLoading />;
  if (phase === 'failed') return <LoadFailure />;
  return <OpenGraph {...props} />;
}

function OpenGraph(props: NodeCanvasProps) {
  // The graph is drawn once there is a place of known size for it.
  const [element, setElement] = useState<HTMLElement | null>(null);
  // On the first pass there is no element, so the frame is drawn empty. The ref then stores the
  // element in the state, which causes the second pass with the graph inside.
  return (
    <div className="flex h-full flex-col">
      <Main ref={setElement} className="relative min-h-0 flex-1">
        {element && <GraphView {...props} element={element} />}
      </Main>
      <PayloadInspector />
    </div>
  );
}

function GraphView({ element, ...props }: NodeCanvasProps & { element: HTMLElement }) {
  useLendView(element);
  const canvas = useCanvas();
  useAskedNode(({ id }) => canvas.showNode(id, { isAsked: true }));
  useCanvasKeys();
  usePasteImage(element);

  // Reduced to a boolean, so that the effect below runs when the last node is drawn and not for
  // each one.
  const isDrawn = useCanvasState(({ undrawnNodes }) => undrawnNodes.size === 0);
  useEffect(() => {
    // Only edges that come later are drawn in one by one.
    if (!isDrawn) return;
    // The pause gives the edges of the loaded graph time to appear without the effect.
    const timer = setTimeout(enableEdgeReveal, 300);
    // Also runs when isDrawn changes. Without clearing the timer, the reveal could still be
    // switched on for a view that is gone.
    return () => {
      clearTimeout(timer);
      resetEdgeReveal();
    };
  }, [isDrawn]);

  return (
    <>
      <FindInGraph>
        <CanvasSurface element={element} />
        <CanvasChrome {...props} />
      </FindInGraph>
      <SaveProblem />
    </>
  );
}
