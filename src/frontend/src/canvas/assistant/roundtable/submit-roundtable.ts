import { announce } from '#lib/window/announce.js';
import { STORAGE_KEYS, store } from '#lib/window/storage.js';
import { showToast } from '#lib/window/toast.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import type { RoundtableConfig } from '#shared/graph/roundtable-config.js';
import type { RoundtableBody, RoundtableEvent } from '#shared/graph/roundtable-run.js';
import { newThreadId } from '#shared/values/random-id.js';
import { errorMessage, listOf, textOf } from '#shared/values/unknown-values.js';
import { prepareInput } from '../../actions/branches.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { buildChatHistory } from '../../history/build-chat-history.js';
import { listHeldTurns } from '../../history/held-turns.js';
import { authorLine, findAuthor } from '../../streams/message-author.js';
import { openChatStream } from '../../streams/open-chat-stream.js';
import { type AnswerEvents, playAnswer, ToldFailure } from '../../streams/play-answer.js';
import { showMessage } from '../show-message.js';
import { createResponseNode } from './response-node.js';

const GATHERING = 'Gathering perspectives…';

type Submission = { message: string; inputNodeId: string; config: RoundtableConfig };

/** Asks several models at once and shows their answers as they arrive. It never rejects: the canvas tells. */
export async function submitRoundtable(
  canvas: CanvasOps,
  { message, inputNodeId, config }: Submission,
): Promise<void> {
  const inputNode = prepareInput(canvas, inputNodeId, message);
  if (!inputNode) return;
  store(STORAGE_KEYS.roundtableSubmitted, 'true');
  const response = createResponseNode(canvas, inputNode);
  const { id: turnId } = response;
  await playRoundtable(canvas, inputNodeId, response, async (signal) => {
    const turnIds = [...listOf(canvas.getNode(inputNodeId)?.data.turnIds), turnId];
    showMessage(canvas, inputNodeId, message, { label: GATHERING, openTurns: [turnId], turnIds });
    response.add();
    const events = await openChatStream({
      path: '/api/roundtable/stream',
      body: { ...(await buildBody(canvas, inputNode, message, config)), turnId, wantsPieces: true },
      signal,
      onWait: (isWaiting) => canvas.updateNodeData(inputNodeId, { isWaiting }),
    });
    if (!events) throw new Error('No answer');
    return events;
  });
}

/** Goes on with a roundtable that a window has left, from its first event on. */
export async function resumeRoundtable(
  canvas: CanvasOps,
  { inputNode, turnId, events }: { inputNode: CanvasNode; turnId: string; events: AnswerEvents },
): Promise<void> {
  const response = createResponseNode(canvas, inputNode, turnId);
  canvas.updateNodeData(inputNode.id, {
    interactionState: 'processing',
    label: GATHERING,
    error: undefined,
  });
  response.add();
  await playRoundtable(canvas, inputNode.id, response, async () => events);
}

/** It never rejects. */
async function playRoundtable(
  canvas: CanvasOps,
  inputNodeId: string,
  response: ReturnType<typeof createResponseNode>,
  open: (signal: AbortSignal) => Promise<AnswerEvents | null>,
): Promise<void> {
  const showEnd = (interactionState: 'sent' | 'ready', label: string, error?: string, isLost = false) =>
    canvas.updateNodeData(inputNodeId, {
      ...{ interactionState, label, error },
      // A run that was lost on its way is asked for again when the graph is opened.
      ...(!isLost && { openTurns: [] }),
    });
  await playAnswer({
    canvas,
    inputNodeId,
    handleId: response.id,
    // Memory has the answers one by one, and none of them is the whole.
    open,
    async play(events) {
      if (await playEvents(canvas, events, response.show)) return showEnd('ready', 'Canceled');
      showEnd('sent', 'Roundtable complete ✓');
      announce('The roundtable is complete.');
    },
    beginAgain: response.add,
    showCanceled() {
      response.cancel();
      showEnd('ready', 'Canceled');
    },
    showFailure(error) {
      const reason = errorMessage(error);
      console.error(`[NodeCanvas] Stream error: ${reason}`);
      response.fail(reason);
      const isTold = error instanceof ToldFailure;
      showEnd('ready', 'Roundtable Error - Try Again', reason, !isTold);
      if (!isTold) showToast('Streaming failed', 4000, 'error');
    },
  });
}

async function buildBody(
  canvas: CanvasOps,
  inputNode: CanvasNode,
  message: string,
  roundtableConfig: RoundtableConfig,
): Promise<RoundtableBody> {
  const chatHistory = await buildChatHistory(canvas, inputNode, message);
  const localChatHistory = roundtableConfig.local
    ? await buildChatHistory(canvas, inputNode, message, { compactRoundtableContext: true })
    : undefined;
  return {
    // The server learns from its first line who wrote it.
    message: authorLine(findAuthor(inputNode, message)) + message,
    chatHistory,
    localChatHistory,
    roundtableConfig,
    currentGraphId: canvas.graphId,
    currentProjectId: canvas.projectId,
    threadId: textOf(inputNode.data.threadId) || newThreadId(),
    heldTurns: listHeldTurns(canvas, inputNode.id),
  };
}

/** Rejects unless the run comes to its end. Gives whether the user has stopped it, maybe in another window. */
async function playEvents(
  canvas: CanvasOps,
  events: AnswerEvents,
  show: (event: RoundtableEvent) => void,
): Promise<boolean> {
  let end: Extract<RoundtableEvent, { type: 'done' }> | undefined;
  let isLoadingModel = false;
  const showLoading = (modelName: string | null) => {
    isLoadingModel = modelName !== null;
    canvas.setLoadingModel(modelName);
  };
  try {
    // The roundtable has events of its own in a stream of the same form.
    for await (const event of events as AsyncIterable<unknown> as AsyncIterable<RoundtableEvent>) {
      if (event.type === 'error') throw new ToldFailure(event.error);
      if (event.type === 'localLoading') {
        showLoading(event.state === 'loading' ? event.modelName || 'local model' : null);
      }
      if (event.type === 'done') end = event;
      show(event);
    }
  } finally {
    // Another roundtable may be loading a model as well.
    if (isLoadingModel) showLoading(null);
  }
  if (!end) throw new Error('The roundtable ended before it was complete');
  return end.stopped === true;
}
