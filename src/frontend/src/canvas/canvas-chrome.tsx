/*
 * Places the tools, the palette and arrival listeners and the loading overlay beside each other
 * over the graph. The overlay appears while the canvas state names a model that is loading, and
 * shows that name below its message.
 */
import { SunLoadingOverlay } from '#lib/sun/sun-loading-overlay.js';
import { CanvasArrivals } from './arrivals/canvas-arrivals.js';
import { CanvasTools } from './chrome/canvas-tools.js';
import { useCanvasState } from './controller/canvas-context.js';
import type { NodeCanvasProps } from './node-canvas.js';
import { PaletteEvents } from './palette/palette-events.js';

/** All that lies over the graph, and the listeners that draw nothing. */
export function CanvasChrome(props: NodeCanvasProps) {
  const loadingModel = useCanvasState((state) => state.loadingModel);
  return (
    <>
      <CanvasTools {...props} />
      <PaletteEvents />
      <CanvasArrivals />
      {loadingModel && <SunLoadingOverlay message="Loading Local Model…" submessage={loadingModel} />}
    </>
  );
}
