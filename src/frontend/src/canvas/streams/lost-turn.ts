import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import type { LostAnswer } from '#shared/chat/kept-answer.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { expectParts, PICTURE_TYPES } from '../controller/deleted-parts.js';
import { openChatStream } from './open-chat-stream.js';

type LostTurn = {
  turnId: string;
  signal?: AbortSignal;
};

/** The answer that a window has left or lost, from its first event on. Rejects with status 404 if nobody has it. */
export function askForAnswer(
  canvas: CanvasOps,
  { turnId, signal }: LostTurn,
): Promise<AsyncIterable<ChatStreamEvent> | null> {
  const shown = canvas.getNodes().filter(({ data }) => data.turnId === turnId);
  const body: LostAnswer = {
    ...{ turnId, graphId: canvas.graphId },
    shownLength: shown.reduce((length, { data }) => length + textOf(data.content).length, 0),
  };
  return openChatStream({ path: '/api/chat/answers', body, signal });
}

/** What had come of the answer before comes once more. */
export function removeTurn(canvas: CanvasOps, turnId: string): void {
  const gone = new Set(
    canvas
      .getNodes()
      .filter(({ data }) => data.turnId === turnId)
      .map(({ id }) => id),
  );
  // What a tool has brought hangs on its node, without belonging to the turn by itself.
  for (const { source, target } of canvas.getEdges()) {
    if (gone.has(source) && PICTURE_TYPES.has(canvas.getNode(target)?.type)) gone.add(target);
  }
  if (gone.size === 0) return;
  expectParts(
    canvas,
    canvas.getNodes().filter(({ id }) => gone.has(id)),
  );
  canvas.removeNodes([...gone]);
}
