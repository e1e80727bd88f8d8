import { showToast } from '#lib/window/toast.js';
import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { _rtAbortMap } from '../actions/abort-map.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { textIn } from '../graph/node-fields.js';
import { buildChatHistory } from '../history/build-chat-history.js';
import { runAutoMemo } from '../history/memo/auto-memo.js';
import { completeTurn } from './complete-turn.js';
import { findAuthor } from './message-author.js';
import { openChatStream } from './open-chat-stream.js';
import { showEvent } from './show-event.js';
import type { StreamProvider } from './stream-providers.js';
import { ensureTranscript } from './transcript.js';
import { createTurn, type Turn } from './turn.js';

export type Submission = {
  message: string;
  inputNodeId: string;
  model?: string;
};

/** What went wrong is told in the stream itself, in words that are made for the user. */
class ToldFailure extends Error {}

/** Sends a message and shows the answer while it arrives. It never rejects: the canvas tells how it ended. */
export async function streamTurn(
  canvas: CanvasOps,
  provider: StreamProvider,
  { message, inputNodeId, model: givenModel }: Submission,
): Promise<void> {
  const inputNode = canvas.getNode(inputNodeId);
  if (!inputNode) return;
  const model = provider.isLocal ? givenModel || textIn(inputNode.data.model) : undefined;
  if (model === '') {
    showToast('Select a local model first.', 3000);
    // Others may have marked it as being sent.
    canvas.updateNodeData(inputNodeId, { interactionState: 'ready' });
    return;
  }

  const turn = createTurn({ canvas, provider, inputNode, message, model });
  await playTurn(turn, (signal) => unlessAborted(send(turn, signal), signal));
}

/** Goes on with an answer that a window has left, from its first event on. */
export async function resumeTurn(
  canvas: CanvasOps,
  provider: StreamProvider,
  { inputNode, turnId, events }: { inputNode: CanvasNode; turnId: string; events: AnswerEvents },
): Promise<void> {
  const message = textIn(inputNode.data.userMessage);
  const turn = createTurn({ canvas, provider, inputNode, message, id: turnId });
  canvas.updateNodeData(inputNode.id, {
    ...{ interactionState: 'processing', cancelHandleId: turnId },
    ...{ label: undefined, error: undefined },
  });
  await playTurn(turn, async () => events);
}

type AnswerEvents = AsyncIterable<ChatStreamEvent>;

/** It never rejects. */
async function playTurn(
  turn: Turn,
  open: (signal: AbortSignal) => Promise<AnswerEvents | null>,
): Promise<void> {
  const { canvas, inputNode } = turn;
  const controller = new AbortController();
  _rtAbortMap.set(turn.id, controller);
  const stopWatching = canvas.onDeletion(inputNode.id, () => controller.abort());
  try {
    await playAnswer(turn, await open(controller.signal));
  } catch (error) {
    turn.tools.settle();
    if (controller.signal.aborted) {
      turn.answers.end('canceled');
      turn.showEnd('ready', 'Canceled');
    } else {
      showFailure(turn, error);
    }
  } finally {
    stopWatching();
    _rtAbortMap.delete(turn.id);
  }
}

/** Lets a cancel be felt at once, also while a memo is written or files are read. */
function unlessAborted<Result>(work: Promise<Result>, signal: AbortSignal): Promise<Result> {
  return new Promise((resolve, reject) => {
    signal.addEventListener('abort', () => reject(signal.reason));
    work.then(resolve, reject);
  });
}

async function send(turn: Turn, signal: AbortSignal): Promise<AsyncIterable<ChatStreamEvent> | null> {
  const { canvas, provider, inputNode, message, model, threadId } = turn;
  // It writes down the graph as saved, which must not hold this message yet.
  const transcriptReady = provider.isLocal || ensureTranscript(canvas);
  turn.showSending();
  await runAutoMemo(canvas, inputNode, message);
  const messages = await buildChatHistory(canvas, inputNode, message);
  await transcriptReady;
  const body = {
    messages,
    currentGraphId: canvas.graphId,
    currentProjectId: canvas.projectId,
    threadId,
    turnId: turn.id,
    ...(provider.isLocal ? { model } : { toolMode: 'prefer' }),
  };
  return openChatStream({
    path: provider.path,
    body,
    signal,
    author: findAuthor(inputNode, message),
    onWait: (isWaiting) => canvas.updateNodeData(inputNode.id, { isWaiting }),
  });
}

/** Rejects unless the answer comes to its end. */
async function playAnswer(turn: Turn, events: AsyncIterable<ChatStreamEvent> | null): Promise<void> {
  const { canvas, provider, answers } = turn;
  if (!events) {
    throw provider.isLocal ? new ToldFailure('Local model stream not available') : new Error('No answer');
  }
  let failure = '';
  let log = '';
  let end: Extract<ChatStreamEvent, { type: 'done' }> | undefined;
  for await (const event of events) {
    log += `${JSON.stringify(event)}\n`;
    if (event.type === 'done') {
      end = event;
      break;
    }
    // Some streams go on to `done` after an error.
    if (event.type === 'error') failure = event.error || `${provider.name} error`;
    else await showEvent(turn, event);
  }

  if (end?.result?.error) {
    failure = `${provider.name} API Error: ${end.result.error}`;
    await answers.ensureAnswer('');
  }
  const answer = answers.getCurrent();
  if (provider.isLocal && answer) canvas.updateNodeData(answer.id, { logs: log });
  if (failure) throw new ToldFailure(failure);
  if (!end) throw new Error('The answer ended before it was complete');
  await completeTurn(turn, end.result);
}

function showFailure({ provider, answers, showEnd }: Turn, error: unknown): void {
  const { name, isLocal } = provider;
  const reason = errorMessage(error);
  console.error(`[NodeCanvas] ${name} stream error: ${reason}`);
  if (!(error instanceof ToldFailure)) {
    showToast(isLocal ? `Local stream error: ${reason}` : `${name} stream failed`, 4000, 'error');
  } else if (!answers.getCurrent()) {
    showToast(reason, 4000, 'error');
  }
  answers.end('error', reason);
  showEnd('ready', `${name} Error - Try Again`, {
    error: reason,
    isLost: !(error instanceof ToldFailure),
  });
}
