import { showToast } from '#lib/window/toast.js';
import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { actorOf } from '#shared/graph/message-author.js';
import { errorMessage, textOf } from '#shared/values/unknown-values.js';
import { prepareInput } from '../actions/branches.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { buildChatHistory } from '../history/build-chat-history.js';
import { listHeldTurns } from '../history/held-turns.js';
import { runAutoMemo } from '../history/memo/auto-memo.js';
import { completeTurn } from './complete-turn.js';
import { removeTurn } from './lost-turn.js';
import { openChatStream } from './open-chat-stream.js';
import { type AnswerEvents, playAnswer, ToldFailure } from './play-answer.js';
import { showEvent } from './show-event.js';
import type { StreamProvider } from './stream-providers.js';
import { ensureTranscript } from './transcript.js';
import { createTurn, type Turn } from './turn.js';

export type Submission = {
  message: string;
  inputNodeId: string;
  model?: string;
};

/** Sends a message and shows the answer while it arrives. It never rejects: the canvas tells how it ended. */
export async function streamTurn(
  canvas: CanvasOps,
  provider: StreamProvider,
  { message, inputNodeId, model: givenModel }: Submission,
): Promise<void> {
  const inputNode = prepareInput(canvas, inputNodeId, message);
  if (!inputNode) return;
  const model = provider.isLocal ? givenModel || textOf(inputNode.data.model) : undefined;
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
  const message = textOf(inputNode.data.userMessage);
  const turn = createTurn({ canvas, provider, inputNode, message, id: turnId });
  turn.showResuming();
  await playTurn(turn, async () => events);
}

/** It never rejects. */
async function playTurn(
  begun: Turn,
  open: (signal: AbortSignal) => Promise<AnswerEvents | null>,
): Promise<void> {
  const { canvas, inputNode, id } = begun;
  let turn = begun;
  await playAnswer({
    ...{ canvas, inputNodeId: inputNode.id, handleId: id, open },
    play: (events) => playEvents(turn, events),
    beginAgain() {
      // Nothing writes into these nodes any more.
      turn.answers.end('canceled');
      removeTurn(canvas, id);
      turn = createTurn({ ...turn, inputNode: canvas.getNode(inputNode.id) ?? inputNode });
    },
    showCanceled: () => showCanceled(turn),
    showFailure: (error) => showFailure(turn, error),
  });
}

/** Lets a cancel be felt at once, also while a memo is written or files are read. */
function unlessAborted<Result>(work: Promise<Result>, signal: AbortSignal): Promise<Result> {
  return new Promise((resolve, reject) => {
    signal.addEventListener('abort', () => reject(signal.reason));
    work.then(resolve, reject);
  });
}

/** Null when the message is held back. */
async function send(turn: Turn, signal: AbortSignal): Promise<AnswerEvents | null> {
  const { canvas, provider, inputNode, message, model, threadId } = turn;
  const { assistant, isLocal } = provider;
  // It writes down the graph as saved, which must not hold this message yet.
  const transcriptReady = isLocal || ensureTranscript(canvas);
  turn.showSending();
  await runAutoMemo(canvas, inputNode, message);
  const messages = await buildChatHistory(canvas, inputNode, message);
  const objection = assistant?.findObjection(turn, messages);
  if (objection) {
    console.warn('[NodeCanvas] A message was held back');
    showToast(objection, 6500);
    turn.showEnd('ready', provider.followUpLabel);
    return null;
  }
  await transcriptReady;
  const body = {
    messages,
    message,
    currentGraphId: canvas.graphId,
    currentProjectId: canvas.projectId,
    threadId,
    turnId: turn.id,
    heldTurns: listHeldTurns(canvas, inputNode.id),
    wantsPieces: true,
    ...(assistant?.describeCanvas(canvas, inputNode.id) ?? (isLocal ? { model } : { toolMode: 'prefer' })),
  };
  const events = await openChatStream({
    path: provider.path,
    body,
    signal,
    author: actorOf(turn.author),
    onWait: (isWaiting) => canvas.updateNodeData(inputNode.id, { isWaiting }),
  });
  if (events) return events;
  throw isLocal ? new ToldFailure('Local model stream not available') : new Error('No answer');
}

function showCanceled({ tools, answers, showEnd }: Turn): void {
  tools.settle('canceled');
  answers.end('canceled');
  showEnd('ready', 'Canceled');
}

/** Rejects unless the answer comes to its end. */
async function playEvents(turn: Turn, events: AnswerEvents): Promise<void> {
  const { canvas, provider, answers } = turn;
  const show = provider.assistant?.showEvent ?? showEvent;
  let failure = '';
  let log = '';
  let end: Extract<ChatStreamEvent, { type: 'done' }> | undefined;
  for await (const event of events) {
    if (provider.isLocal) log += `${JSON.stringify(event)}\n`;
    if (event.type === 'done') {
      end = event;
      break;
    }
    // Some streams go on after an error.
    if (event.type === 'error') failure = event.error || `${provider.name} error`;
    await show(turn, event);
  }

  // Another model has answered where the provider no longer offers the one that was asked.
  if (end?.result?.model) answers.noteSpeaker({ model: end.result.model });
  if (end?.result?.stopped) {
    showCanceled(turn);
    return;
  }
  if (end?.result?.error) {
    failure = `${provider.name} API Error: ${end.result.error}`;
    await answers.ensureAnswer('');
  }
  const answer = answers.getCurrent();
  if (log && answer) canvas.updateNodeData(answer.id, { logs: log });
  if (failure) throw new ToldFailure(failure);
  // A local model that speaks as the assistant ends without `done`.
  const isOver = end || (provider.assistant && answers.getSpokenText());
  if (!isOver) throw new Error('The answer ended before it was complete');
  await completeTurn(turn, end?.result);
}

function showFailure({ provider, answers, tools, showEnd }: Turn, error: unknown): void {
  const { name, isLocal, assistant } = provider;
  const reason = errorMessage(error);
  console.error(`[NodeCanvas] ${name} stream error: ${reason}`);
  if (!(error instanceof ToldFailure)) {
    const told = isLocal ? `Local stream error: ${reason}` : `${assistant ? 'Chat' : name} stream failed`;
    showToast(told, 4000, 'error');
  } else if (!answers.isShown()) {
    showToast(reason, 4000, 'error');
  }
  tools.settle('error');
  answers.end('error', reason);
  showEnd('ready', `${name} Error - Try Again`, {
    error: reason,
    isLost: !(error instanceof ToldFailure),
  });
}
