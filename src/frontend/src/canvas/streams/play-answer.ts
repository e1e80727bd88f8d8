import { _rtAbortMap } from '../actions/abort-map.js';
import { stopOnServer } from '../actions/stop-on-server.js';
import type { CanvasOps } from '../controller/canvas-ops.js';

/** What went wrong is told in the stream itself, in words that are made for the user. */
export class ToldFailure extends Error {}

type Answer = {
  canvas: CanvasOps;
  inputNodeId: string;
  /** By which the canvas can stop it, and the server, as the `turnId` of the request. */
  handleId: string;
  /** Rejects unless the answer comes to its end. */
  play: (signal: AbortSignal) => Promise<void>;
  showCanceled: () => void;
  showFailure: (error: unknown) => void;
};

/** Plays an answer until it ends, the user stops it or deletes its question. It never rejects. */
export async function playAnswer(answer: Answer): Promise<void> {
  const { canvas, inputNodeId, handleId, play, showCanceled, showFailure } = answer;
  const controller = new AbortController();
  controller.signal.addEventListener('abort', () => stopOnServer(handleId));
  _rtAbortMap.set(handleId, controller);
  const stopWatching = canvas.onDeletion(inputNodeId, () => controller.abort());
  try {
    await play(controller.signal);
  } catch (error) {
    if (controller.signal.aborted) showCanceled();
    else showFailure(error);
  } finally {
    stopWatching();
    _rtAbortMap.delete(handleId);
  }
}
