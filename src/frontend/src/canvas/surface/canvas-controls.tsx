import { Panel, useReactFlow } from '@xyflow/react';
import { LayoutGrid, Maximize, Minus, Plus } from 'lucide-react';
import { IconButton } from '../../lib/ui/button.js';
import { useCanvas } from '../controller/canvas-context.js';
import { tidyLayout } from '../layout/tidy-layout.js';
import { useShowAll } from './use-show-all.js';

export function CanvasControls() {
  const canvas = useCanvas();
  const { zoomIn, zoomOut } = useReactFlow();
  const showAll = useShowAll();

  async function tidy(): Promise<void> {
    tidyLayout(canvas);
    // The part of the canvas that the user saw may be empty now.
    await canvas.settle();
    showAll();
  }

  return (
    <Panel
      position="bottom-left"
      className="flex flex-col rounded-md border border-line-strong bg-panel p-0.5 shadow-float"
    >
      <IconButton label="Zoom in" onClick={() => void zoomIn()}>
        <Plus />
      </IconButton>
      <IconButton label="Zoom out" onClick={() => void zoomOut()}>
        <Minus />
      </IconButton>
      <IconButton label="Show all" onClick={showAll}>
        <Maximize />
      </IconButton>
      <IconButton label="Tidy Layout" onClick={() => void tidy()}>
        <LayoutGrid />
      </IconButton>
    </Panel>
  );
}
