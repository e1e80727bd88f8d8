/*
 * Carries one message to the assistant and its answer back onto the canvas. A new turn and a
 * resumed one differ only in where their events come from: both hand `playTurn` a function that
 * opens them. `playTurn` then reads the events through `playAnswer` and settles the outcome on the
 * input node as sent, canceled or ready to try again. Failures travel as exceptions up to its one
 * `catch`, where `ToldFailure` marks those that the canvas already shows.
 */
import { showToast } from '#lib/window/toast.js';
import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { newThreadId } from '#shared/graph/random-id.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { textIn } from '../../graph/node-fields.js';
import { buildChatHistory } from '../../history/build-chat-history.js';
import { runAutoMemo } from '../../history/memo/auto-memo.js';
import { findAuthor } from '../../streams/message-author.js';
import { openChatStream } from '../../streams/open-chat-stream.js';
import { CUT_OFF } from '../../streams/stream-notices.js';
import { appendTranscript, ensureTranscript } from '../../streams/transcript.js';
import { showMessage } from '../show-message.js';
import { type AssistantAnswer, createAssistantAnswer } from './assistant-answer.js';
import { collectBypassedNodeDigests } from './bypassed-nodes.js';
import { isRepeatedMessage } from './repeated-message.js';

const SENT_LABEL = 'Sent to Lumora';
// Nothing else of a provider goes into the transcript.
const TRANSCRIPT = { transcript: { model: 'lumora', provider: 'lumora' } } as const;

/** What went wrong is told in the stream itself, and shown in the place of an answer. */
class ToldFailure extends Error {}

/** Sends a message to the assistant and shows its answer while it arrives. It never rejects: the canvas tells. */
export async function streamAssistantTurn(
  canvas: CanvasOps,
  message: string,
  inputNodeId: string,
): Promise<void> {
  const inputNode = canvas.getNode(inputNodeId);
  if (!inputNode) return;
  // A conversation without a thread gets one here, and the same id goes to the answer and into the
  // request.
  const threadId = textIn(inputNode.data.threadId) || newThreadId();
  const answer = createAssistantAnswer({ canvas, inputNode, threadId });
  const { turnId } = answer;
  await playTurn({ canvas, inputNode, message, answer }, (signal) =>
    send({ canvas, inputNode, message, threadId, turnId, signal }),
  );
}

/** Goes on with an answer that a window has left, from its first event on. */
export async function resumeAssistantTurn(
  canvas: CanvasOps,
  { inputNode, turnId, events }: { inputNode: CanvasNode; turnId: string; events: AnswerEvents },
): Promise<void> {
  const { userMessage, threadId } = inputNode.data;
  const answer = createAssistantAnswer({ canvas, inputNode, threadId: textIn(threadId), turnId });
  // The input node may still show the error from when the window was left, so it is put back into
  // the state of a running turn first.
  const fields = { interactionState: 'processing', label: SENT_LABEL, error: undefined };
  canvas.updateNodeData(inputNode.id, fields);
  await playTurn({ canvas, inputNode, message: textIn(userMessage), answer }, async () => events);
}

type AnswerEvents = AsyncIterable<ChatStreamEvent>;

type AssistantTurn = { canvas: CanvasOps; inputNode: CanvasNode; message: string; answer: AssistantAnswer };

/** It never rejects. */
async function playTurn(
  { canvas, inputNode, message, answer }: AssistantTurn,
  open: (signal: AbortSignal) => Promise<AnswerEvents | null>,
): Promise<void> {
  const inputNodeId = inputNode.id;
  const controller = new AbortController();
  // Deleting the question aborts the signal, which a new turn hands on to its request.
  const stopWatching = canvas.onDeletion(inputNodeId, () => controller.abort());
  try {
    const events = await open(controller.signal);
    // The message was held back and `send` has already reset the input node, so there is nothing
    // to end. The `finally` below still runs.
    if (!events) return;
    const finalText = await playAnswer(answer, events);
    answer.end('complete');
    canvas.updateNodeData(inputNodeId, { interactionState: 'sent', label: SENT_LABEL, openTurns: [] });
    await answer.addNextInput();
    // An answer can be done without any text. It counts as sent, but leaves nothing to write down.
    if (finalText) await appendTranscript(canvas, TRANSCRIPT, { message, answer: finalText });
  } catch (error) {
    // The signal decides here, not the kind of error: once the question is gone, whatever was
    // thrown is a result of that and no failure to report.
    if (controller.signal.aborted) {
      answer.end('canceled');
      return;
    }
    const reason = errorMessage(error);
    console.error(`[NodeCanvas] Lumora stream error: ${reason}`);
    answer.end('error', reason);
    const label = 'Lumora Error - Try Again';
    canvas.updateNodeData(inputNodeId, {
      ...{ interactionState: 'ready', label, error: reason },
      // One that was lost on its way is asked for again when the graph is opened.
      ...(error instanceof ToldFailure && { openTurns: [] }),
    });
    canvas.focusInput(inputNodeId);
    if (!(error instanceof ToldFailure)) showToast('Chat stream failed', 4000, 'error');
  } finally {
    // Runs on each way out, also after the early returns, so that no watcher outlives its turn.
    stopWatching();
  }
}

type Sending = {
  canvas: CanvasOps;
  inputNode: CanvasNode;
  message: string;
  threadId: string;
  turnId: string;
  signal: AbortSignal;
};

/** Null when the message is held back. */
async function send({ canvas, inputNode, message, threadId, turnId, signal }: Sending) {
  // It writes down the graph as saved, which must not hold this message yet.
  const transcriptReady = ensureTranscript(canvas);
  // The turn is noted as open before anything is sent. If the window closes during the answer, the
  // id is what it can be fetched by later.
  showMessage(canvas, inputNode.id, message, { label: SENT_LABEL, threadId, openTurns: [turnId] });
  await runAutoMemo(canvas, inputNode, message);
  // The history is built only after the memo step has finished, so that it reflects the canvas as
  // that step left it.
  const messages = await buildChatHistory(canvas, inputNode, message);
  if (isRepeatedMessage(message, messages)) {
    console.warn('[NodeCanvas] A message that repeats the one before it was not sent');
    showToast(
      'Blocked a glitched send: the outgoing message was an exact duplicate of your previous turn. Please send again from the newest input node.',
      6500,
    );
    canvas.updateNodeData(inputNode.id, {
      ...{ interactionState: 'ready', label: 'Your turn...', openTurns: [] },
    });
    return null;
  }
  // Writing the transcript's beginning was started above and ran beside the other steps. It has to
  // be finished before the request goes out.
  await transcriptReady;
  const body = {
    messages,
    currentGraphId: canvas.graphId,
    currentProjectId: canvas.projectId,
    threadId,
    turnId,
    clientGraphState: [],
    bypassedNodes: collectBypassedNodeDigests(canvas, inputNode.id),
  };
  const events = await openChatStream({
    path: '/api/chat/stream',
    body,
    signal,
    author: findAuthor(inputNode, message),
    onWait: (isWaiting) => canvas.updateNodeData(inputNode.id, { isWaiting }),
  });
  // Thrown as a plain error, so the user gets a toast and the turn stays open.
  if (!events) throw new Error('No answer');
  return events;
}

/** Returns what was said. Rejects when the assistant could not answer, or not to the end. */
async function playAnswer(answer: AssistantAnswer, events: AsyncIterable<ChatStreamEvent>): Promise<string> {
  let failure = '';
  let isDone = false;
  for await (const event of events) {
    switch (event.type) {
      case 'tool-start':
        answer.startTool(event.tool);
        break;
      case 'tool-result':
        answer.finishTool(event);
        break;
      case 'assistantText':
        // Remarks that are not the assistant's words are kept apart, so that they do not count as
        // text of the answer.
        if (event.notice) answer.note(event.text);
        else if (event.text) answer.say(event.text);
        break;
      case 'error':
        failure = event.error || 'Lumora error';
        answer.showFailure(failure);
        break;
      case 'usage':
        answer.showUsage(event);
        break;
      case 'done':
        isDone = true;
        if (event.result?.truncated) answer.note(CUT_OFF);
        break;
    }
  }
  // Thrown only after the loop, because a stream may bring more text after its error, and that is
  // still to be shown.
  if (failure) throw new ToldFailure(failure);
  const text = answer.getText();
  // Local models end without `done`.
  if (!isDone && !text) throw new Error('The answer ended before it was complete');
  return text;
}
