import { isSilence } from '#lib/server/api.js';
import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import { _rtAbortMap } from '../actions/abort-map.js';
import { stopOnServer } from '../actions/stop-on-server.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { askForAnswer } from './lost-turn.js';

/** What went wrong is told in the stream itself, in words that are made for the user. */
export class ToldFailure extends Error {}

export type AnswerEvents = AsyncIterable<ChatStreamEvent>;

type Answer = {
  canvas: CanvasOps;
  inputNodeId: string;
  /** By which the canvas can stop it, and the server, as the `turnId` of the request. */
  handleId: string;
  /** Null when there is nothing to play. */
  open: (signal: AbortSignal) => Promise<AnswerEvents | null>;
  /** Rejects unless the answer comes to its end. */
  play: (events: AnswerEvents) => Promise<void>;
  /** After a lost connection all of it comes once more. */
  beginAgain: () => void;
  showCanceled: () => void;
  showFailure: (error: unknown) => void;
};

/** Half a minute in all: a computer wakes up, or finds its network again. */
const RECONNECTING_MS = [500, 1000, 2000, 4000, 8000, 16_000];

/** Plays an answer until it ends, the user stops it or deletes its question. It never rejects. */
export async function playAnswer(answer: Answer): Promise<void> {
  const { canvas, inputNodeId, handleId, showCanceled, showFailure } = answer;
  const controller = new AbortController();
  controller.signal.addEventListener('abort', () => stopOnServer(handleId));
  _rtAbortMap.set(handleId, controller);
  const stopWatching = canvas.onDeletion(inputNodeId, () => controller.abort());
  try {
    await playToEnd(answer, controller.signal);
  } catch (error) {
    if (controller.signal.aborted) showCanceled();
    else showFailure(error);
  } finally {
    stopWatching();
    _rtAbortMap.delete(handleId);
  }
}

/** An answer goes on without a listener, so that a connection that breaks ends nothing. */
async function playToEnd(answer: Answer, signal: AbortSignal): Promise<void> {
  let events = await answer.open(signal);
  while (events) {
    try {
      return await answer.play(events);
    } catch (error) {
      if (signal.aborted || !isSilence(error)) throw error;
      events = await reconnect(answer, signal);
      if (!events) throw error;
      answer.beginAgain();
    }
  }
}

async function reconnect(
  { canvas, inputNodeId, handleId: turnId }: Answer,
  signal: AbortSignal,
): Promise<AnswerEvents | null> {
  for (const waitMs of RECONNECTING_MS) {
    await pause(waitMs, signal);
    if (signal.aborted || !canvas.getNode(inputNodeId)) return null;
    try {
      return await askForAnswer(canvas, { turnId, signal });
    } catch (error) {
      if (!isSilence(error)) return null;
    }
  }
  return null;
}

/** A stop is felt at once. */
function pause(waitMs: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, waitMs);
    signal.addEventListener('abort', () => {
      clearTimeout(timer);
      resolve();
    });
  });
}
