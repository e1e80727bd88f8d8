import { Button } from '../../lib/ui/button.js';
import { ErrorState } from '../../lib/ui/states.js';
import { useCanvasState, useController } from '../controller/canvas-context.js';
import { readCopyText } from '../graph/graph-cache.js';

/** Nothing is saved from here: the server may well hold the graph that it could not tell. */
export function LoadFailure() {
  const { canvas, load, openLocalCopy } = useController();
  const loadError = useCanvasState((state) => state.loadError);
  return (
    <div className="flex h-full flex-col items-center justify-center">
      <ErrorState message={`The graph could not be opened: ${loadError}`} onRetry={() => void load()} />
      {readCopyText(canvas.graphId) !== null && (
        <Button look="quiet" className="-mt-8" onClick={openLocalCopy}>
          Open the last copy on this computer
        </Button>
      )}
    </div>
  );
}
