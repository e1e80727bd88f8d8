import { ApiError } from '#lib/server/api.js';
import { onlyHere } from '#lib/work/only-here.js';
import { listOf, textOf } from '#shared/values/unknown-values.js';
import { resumeRoundtable } from '../assistant/roundtable/submit-roundtable.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { askForAnswer, removeTurn } from '../streams/lost-turn.js';
import { STREAM_PROVIDERS, type StreamProvider } from '../streams/stream-providers.js';
import { resumeTurn } from '../streams/stream-turn.js';
import { turnPrefix } from '../streams/turn.js';

const ROUNDTABLE_INPUT = 'enhancedLumoraInput';

export function hasLostAnswers(canvas: Pick<CanvasOps, 'getNodes'>): boolean {
  return canvas.getNodes().some(({ data }) => listOf(data.openTurns).length > 0);
}

/** Answers go on when their window is closed or reloaded. Shows those that have come since, and those that still come. */
export async function fetchLostAnswers(canvas: CanvasOps): Promise<void> {
  const lost = canvas
    .getNodes()
    .flatMap(({ id, data }) => listOf(data.openTurns).map((turnId) => ({ id, turnId: textOf(turnId) })));
  await Promise.all(
    lost.map(({ id, turnId }) =>
      // Several windows may be opened at once.
      onlyHere(`kestrelbay-lost-${turnId}`, () => fetchLostAnswer(canvas, id, turnId)),
    ),
  );
}

async function fetchLostAnswer(canvas: CanvasOps, inputNodeId: string, turnId: string): Promise<void> {
  const inputNode = canvas.getNode(inputNodeId);
  const provider = findProvider(inputNodeId, turnId);
  const isRoundtable = inputNode?.type === ROUNDTABLE_INPUT && turnId.startsWith(`turn_${inputNodeId}_`);
  // A copy of a message does not wait for the answer of the first.
  if (!inputNode || !(provider || isRoundtable)) return leave(canvas, inputNodeId, turnId);
  const events = await askForAnswer(canvas, { turnId }).catch((error) => {
    // Nobody has it, now or later.
    if (error instanceof ApiError && error.status === 404) leave(canvas, inputNodeId, turnId);
    return null;
  });
  if (!events) return;

  if (!provider) return resumeRoundtable(canvas, { inputNode, turnId, events });
  removeTurn(canvas, turnId);
  await resumeTurn(canvas, provider, { inputNode, turnId, events });
}

/** By whom the answer is, as the id of its turn tells. */
function findProvider(inputNodeId: string, turnId: string): StreamProvider | undefined {
  return Object.values(STREAM_PROVIDERS).find((each) => turnId.startsWith(turnPrefix(inputNodeId, each)));
}

function leave(canvas: CanvasOps, inputNodeId: string, turnId: string): void {
  const openTurns = listOf(canvas.getNode(inputNodeId)?.data.openTurns).filter((id) => id !== turnId);
  canvas.updateNodeData(inputNodeId, { openTurns });
}
