import { useEffect } from 'react';
import { getJson } from '#lib/server/api.js';
import { Button } from '#lib/ui/button.js';
import { ErrorState } from '#lib/ui/states.js';
import { useCanvasState, useController } from '../controller/canvas-context.js';
import { readCopyText } from '../graph/graph-cache.js';

const RECOVERY_PAUSE_MS = 4000;

/** Nothing is saved from here: the server may well hold the graph that it could not tell. */
export function LoadFailure() {
  const { canvas, load, openLocalCopy } = useController();
  const loadError = useCanvasState((state) => state.loadError);
  useEffect(() => {
    const left = new AbortController();
    // Once the server can tell the graph again, it opens by itself.
    const timer = setInterval(() => {
      getJson(`/api/graph/${encodeURIComponent(canvas.graphId)}`, { signal: left.signal }).then(
        () => (left.signal.aborted ? undefined : load()),
        () => {},
      );
    }, RECOVERY_PAUSE_MS);
    return () => {
      clearInterval(timer);
      left.abort();
    };
  }, [canvas.graphId, load]);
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
