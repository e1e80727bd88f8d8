import { useState } from 'react';
import { useAttempts } from '../../../../lib/use-attempts.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import type { CanvasOps } from '../../../controller/canvas-ops.js';

/** For a node that a model fills from what was said on the canvas. */
export function useRecap(nodeId: string, write: (canvas: CanvasOps, nodeId: string) => Promise<void>) {
  const canvas = useCanvas();
  const [problem, setProblem] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setProblem);
  return {
    problem,
    isWriting: isRunning(),
    write: () =>
      void attempt({ otherwise: 'The recap of the canvas could not be written' }, () =>
        canvas.runTurn(() => write(canvas, nodeId)),
      ),
  };
}
