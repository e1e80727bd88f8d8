import { STORAGE_KEYS, store } from '#lib/window/storage.js';
import { showToast } from '#lib/window/toast.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { newThreadId } from '#shared/graph/random-id.js';
import type { RoundtableConfig } from '#shared/graph/roundtable-config.js';
import type { RoundtableBody, RoundtableEvent } from '#shared/graph/roundtable-run.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { textIn } from '../../graph/node-fields.js';
import { buildChatHistory } from '../../history/build-chat-history.js';
import { authorLine, findAuthor } from '../../streams/message-author.js';
import { openChatStream } from '../../streams/open-chat-stream.js';
import { playAnswer, ToldFailure } from '../../streams/play-answer.js';
import { showMessage } from '../show-message.js';
import { createResponseNode } from './response-node.js';

type Submission = { message: string; inputNodeId: string; config: RoundtableConfig };

/** Asks several models at once and shows their answers as they arrive. It never rejects: the canvas tells. */
export async function submitRoundtable(
  canvas: CanvasOps,
  { message, inputNodeId, config }: Submission,
): Promise<void> {
  const inputNode = canvas.getNode(inputNodeId);
  if (!inputNode) return;
  store(STORAGE_KEYS.roundtableSubmitted, 'true');
  const response = createResponseNode(canvas, inputNode);
  const showEnd = (interactionState: 'sent' | 'ready', label: string, error?: string) =>
    canvas.updateNodeData(inputNodeId, { interactionState, label, error });
  await playAnswer({
    canvas,
    inputNodeId,
    handleId: response.id,
    async play(signal) {
      showMessage(canvas, inputNodeId, message, { label: 'Gathering perspectives…' });
      response.add();
      const events = await openChatStream({
        path: '/api/roundtable/stream',
        body: await buildBody(canvas, inputNode, message, config),
        signal,
        onWait: (isWaiting) => canvas.updateNodeData(inputNodeId, { isWaiting }),
      });
      // The roundtable has events of its own in a stream of the same form.
      await playEvents(canvas, events as AsyncIterable<RoundtableEvent> | null, response.show);
      showEnd('sent', 'Roundtable complete ✓');
    },
    showCanceled() {
      response.cancel();
      showEnd('ready', 'Canceled');
    },
    showFailure(error) {
      const reason = errorMessage(error);
      console.error(`[NodeCanvas] Stream error: ${reason}`);
      response.fail(reason);
      showEnd('ready', 'Roundtable Error - Try Again', reason);
      if (!(error instanceof ToldFailure)) showToast('Streaming failed', 4000, 'error');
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
    threadId: textIn(inputNode.data.threadId) || newThreadId(),
  };
}

/** Rejects unless the synthesis has come. */
async function playEvents(
  canvas: CanvasOps,
  events: AsyncIterable<RoundtableEvent> | null,
  show: (event: RoundtableEvent) => void,
): Promise<void> {
  if (!events) throw new Error('No answer');
  let isDone = false;
  let isLoadingModel = false;
  const showLoading = (modelName: string | null) => {
    isLoadingModel = modelName !== null;
    canvas.setLoadingModel(modelName);
  };
  try {
    for await (const event of events) {
      if (event.type === 'error') throw new ToldFailure(event.error);
      if (event.type === 'localLoading') {
        showLoading(event.state === 'loading' ? event.modelName || 'local model' : null);
      }
      if (event.type === 'done') isDone = true;
      show(event);
    }
  } finally {
    // Another roundtable may be loading a model as well.
    if (isLoadingModel) showLoading(null);
  }
  if (!isDone) throw new Error('The roundtable ended before it was complete');
}
