import { Panel, useReactFlow } from '@xyflow/react';
import { LayoutGrid, LoaderCircle, Maximize, Minus, Play, Plus } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { useAttempts } from '#lib/server/use-attempts.js';
import { IconButton } from '#lib/ui/button.js';
import { useCanvas, useCanvasState } from '../controller/canvas-context.js';
import { tidyLayout } from '../layout/tidy-layout.js';
import { hasFlow } from '../runs/flow/run-flow.js';
import { startFlowRun } from '../runs/flow/start-flow-run.js';

export function CanvasControls() {
  const canvas = useCanvas();
  const { zoomIn, zoomOut } = useReactFlow();
  const canRun = useCanvasState(({ nodes }) => hasFlow(nodes));
  const { attempt, isRunning } = useAttempts();

  /** Elsewhere, nobody sees what it speaks of. */
  const endOffer = useRef(() => {});
  useEffect(() => () => endOffer.current(), []);

  async function tidy(): Promise<void> {
    endOffer.current = tidyLayout(canvas, { message: 'All nodes are in order.' });
    // The part of the canvas that the user saw may be empty now.
    await canvas.settle();
    canvas.showAll();
  }

  const run = () => attempt('The flow did not run', () => canvas.runTurn(() => startFlowRun(canvas)));

  return (
    <Panel
      position="bottom-left"
      className="folds-away flex rounded-md border border-line-strong bg-panel p-0.5 shadow-float"
    >
      <IconButton label="Zoom in" onClick={() => void zoomIn()}>
        <Plus />
      </IconButton>
      <IconButton label="Zoom out" onClick={() => void zoomOut()}>
        <Minus />
      </IconButton>
      <IconButton label="Show all" onClick={canvas.showAll}>
        <Maximize />
      </IconButton>
      <IconButton label="Tidy Layout" onClick={() => void tidy()}>
        <LayoutGrid />
      </IconButton>
      {canRun && (
        <IconButton label="Run Flow" disabled={isRunning()} aria-busy={isRunning()} onClick={run}>
          {isRunning() ? <LoaderCircle className="animate-spin" /> : <Play />}
        </IconButton>
      )}
    </Panel>
  );
}
