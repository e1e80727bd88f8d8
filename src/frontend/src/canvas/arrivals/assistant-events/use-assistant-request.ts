import type { AssistantEvents } from '#lib/window/canvas-events.js';
import { useWindowEvent } from '#lib/window/window-events.js';
import { wait } from '#lib/work/wait.js';
import type { CanvasChangeOutcome } from '#shared/lumora/lumora-tool-events.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { useController } from '../../controller/canvas-context.js';
import type { GraphController } from '../../controller/graph-controller.js';

/** Longer than this, the server would not wait for an answer. */
const MAX_SAVE_MS = 1000;

/** Does what the assistant asks of the canvas, and tells her what came of it. `apply` throws when it cannot. */
export function useAssistantRequest<Name extends keyof AssistantEvents>(
  name: Name,
  apply: (detail: AssistantEvents[Name]) => void | Promise<void>,
): void {
  const controller = useController();
  useWindowEvent(name, (detail: AssistantEvents[Name] | null) => {
    const request = detail ?? ({} as AssistantEvents[Name]);
    const outcome = carryOut(controller, request.graphId, () => apply(request));
    request.respondWith?.(outcome);
  });
}

async function carryOut(
  { canvas, store }: GraphController,
  graphId: string | undefined,
  apply: () => void | Promise<void>,
): Promise<CanvasChangeOutcome> {
  try {
    if (graphId && graphId !== canvas.graphId) throw new Error('The user has another graph open by now.');
    if (store.getState().phase !== 'ready') throw new Error('The graph is not loaded yet.');
    await apply();
  } catch (error) {
    return { applied: false, reason: errorMessage(error) };
  }
  // Her next tool reads the graph as the server has it.
  await Promise.race([canvas.saveNow(), wait(MAX_SAVE_MS)]);
  return { applied: true };
}
