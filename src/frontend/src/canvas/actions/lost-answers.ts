import { ApiError } from '#lib/server/api.js';
import type { LostAnswer } from '#shared/chat/kept-answer.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { listIn, textIn } from '../graph/node-fields.js';
import { openChatStream } from '../streams/open-chat-stream.js';
import { STREAM_PROVIDERS, type StreamProvider } from '../streams/stream-providers.js';
import { resumeTurn } from '../streams/stream-turn.js';
import { turnPrefix } from '../streams/turn.js';

/** What a tool has brought hangs on its node, without belonging to the turn by itself. */
const BROUGHT_BY_TOOLS: ReadonlySet<string | undefined> = new Set(['imageContext', 'svgDisplay']);

export function hasLostAnswers(canvas: Pick<CanvasOps, 'getNodes'>): boolean {
  return canvas.getNodes().some(({ data }) => listIn(data.openTurns).length > 0);
}

/** Answers go on when their window is closed or reloaded. Shows those that have come since, and those that still come. */
export async function fetchLostAnswers(canvas: CanvasOps): Promise<void> {
  const lost = canvas
    .getNodes()
    .flatMap(({ id, data }) => listIn(data.openTurns).map((turnId) => ({ id, turnId: textIn(turnId) })));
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
  // A copy of a message does not wait for the answer of the first.
  if (!inputNode || !provider) return leave(canvas, inputNodeId, turnId);
  const { userMessage, timestamp } = inputNode.data;
  const shown = canvas.getNodes().filter(({ data }) => data.turnId === turnId);
  const body: LostAnswer = {
    ...{ turnId, graphId: canvas.graphId },
    ...{ message: textIn(userMessage), sentAt: textIn(timestamp) },
    shownLength: shown.reduce((length, { data }) => length + textIn(data.content).length, 0),
  };
  const events = await openChatStream({ path: '/api/chat/answers', body }).catch((error) => {
    // Nobody has it, now or later.
    if (error instanceof ApiError && error.status === 404) leave(canvas, inputNodeId, turnId);
    return null;
  });
  if (!events) return;

  removeTurn(canvas, turnId);
  await resumeTurn(canvas, provider, { inputNode, turnId, events });
}

/** By whom the answer is, as the id of its turn tells. */
function findProvider(inputNodeId: string, turnId: string): StreamProvider | undefined {
  return Object.values(STREAM_PROVIDERS).find((each) => turnId.startsWith(turnPrefix(inputNodeId, each)));
}

function leave(canvas: CanvasOps, inputNodeId: string, turnId: string): void {
  const openTurns = listIn(canvas.getNode(inputNodeId)?.data.openTurns).filter((id) => id !== turnId);
  canvas.updateNodeData(inputNodeId, { openTurns });
}

/** What had come of the answer before comes once more. */
function removeTurn(canvas: CanvasOps, turnId: string): void {
  const gone = new Set(
    canvas
      .getNodes()
      .filter(({ data }) => data.turnId === turnId)
      .map(({ id }) => id),
  );
  for (const { source, target } of canvas.getEdges()) {
    if (gone.has(source) && BROUGHT_BY_TOOLS.has(canvas.getNode(target)?.type)) gone.add(target);
  }
  if (gone.size > 0) canvas.removeNodes([...gone]);
}

/** Browsers have no locks for pages that come over the network without encryption. */
async function onlyHere(name: string, work: () => Promise<void>): Promise<void> {
  if (!navigator.locks) return work();
  await navigator.locks.request(name, { ifAvailable: true }, (lock) => (lock ? work() : undefined));
}
