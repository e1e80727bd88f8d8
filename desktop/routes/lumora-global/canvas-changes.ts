/*
 * Turns a request to change the canvas into a promise of its outcome. Each change goes out as an
 * event under a fresh id, and its resolver waits in a map until the window posts an outcome to
 * that id or the time runs out. The route and the function share that map, so both have to come
 * from the same call.
 */
import { randomUUID } from 'node:crypto';
import { Router } from 'express';
import type { Clock } from '#base/clock/clock.js';
import type {
  CanvasChange,
  CanvasChangeEvent,
  CanvasChangeOutcome,
} from '#shared/lumora/lumora-tool-events.js';
import { textOf } from '#shared/values/unknown-values.js';
import { Refusal } from '../../utils/system/http/refusal.js';

export type CanvasChanges = ReturnType<typeof createCanvasChanges>;

const MAX_WAIT_MS = 2000;

const NO_ANSWER: CanvasChangeOutcome = {
  applied: false,
  reason: 'No canvas has answered. Perhaps it is not open: look at it before you try again.',
};

/** What the assistant's tools ask of the canvas, until the window says what came of it. */
export function createCanvasChanges(clock: Clock) {
  const waiting = new Map<string, (outcome: CanvasChangeOutcome) => void>();

  function changeCanvas(
    change: CanvasChange,
    { graphId, write }: { graphId?: string; write(event: CanvasChangeEvent): void },
  ): Promise<CanvasChangeOutcome> {
    const changeId = randomUUID();
    return new Promise((resolve) => {
      const stopWaiting = clock.after(MAX_WAIT_MS, () => settle(NO_ANSWER));
      function settle(outcome: CanvasChangeOutcome) {
        // The timer and the entry go together, so a later answer to the same id finds nothing and
        // gets the 404.
        stopWaiting();
        waiting.delete(changeId);
        resolve(outcome);
      }
      // Registered before the event goes out, so that even an immediate answer finds it.
      waiting.set(changeId, settle);
      write({ ...change, changeId, graphId });
    });
  }

  const router = Router();
  router.post('/lumora-global/canvas-changes/:changeId', (req, res) => {
    const settle = waiting.get(req.params.changeId);
    if (!settle) throw new Refusal(404, 'Nobody waits for this change any more');
    const { applied, reason } = req.body ?? {};
    // Nothing but a literal true counts as applied: an empty body or the string "true" does not.
    settle({ applied: applied === true, reason: textOf(reason) || undefined });
    res.json({ success: true });
  });

  return { changeCanvas, router };
}
