/*
 * Carries one message from its input node to a route and brings the complete answer back onto the
 * canvas. The input node is prepared and marked with thread and turn, the history is built and
 * sent, and the reply is either handed on as text or laid out as nodes. Replies that report a
 * failure or contain nothing are turned into errors, so that one catch block handles them together
 * with lost connections and makes the input node ready again. The caller decides through a
 * callback whether a text travels on.
 */
import { ApiError, sendJson } from '#lib/server/api.js';
import { showToast } from '#lib/window/toast.js';
import type { ProviderChatReply } from '#shared/chat/chat-reply.js';
import { SILENT_ANSWER } from '#shared/chat/silent-answer.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { newThreadId, randomId } from '#shared/values/random-id.js';
import { errorMessage, listOf, textOf } from '#shared/values/unknown-values.js';
import { prepareInput } from '../../actions/branches.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { buildChatHistory } from '../../history/build-chat-history.js';
import { type AnswerItem, groupToolTurns } from '../../history/group-tool-turns.js';
import { listHeldTurns } from '../../history/held-turns.js';
import { CUT_OFF } from '../../streams/stream-notices.js';
import { showMessage } from '../show-message.js';
import type { AnswerSource } from './answer-sources.js';
import { isProfileInterview, PROFILE_WIZARD_PROMPT, refreshProfileNodes } from './profile-wizard.js';
import { addResultNodes } from './result-nodes.js';

type Submission = {
  message: string;
  inputNodeId: string;
  /** Sends a text on to the next model, if there is one. Returns what to say of it on the input node. */
  handOver: (text: string) => string | null;
};

type Question = { inputNode: CanvasNode; message: string; threadId: string; turnId: string };

/** Sends a message and shows the answer, which comes as a whole. It never rejects: the canvas tells how it ended. */
export async function submitWholeAnswer(
  canvas: CanvasOps,
  source: AnswerSource,
  { message, inputNodeId, handOver }: Submission,
): Promise<void> {
  // Without a prepared node there is nothing to send from, and the call ends silently.
  const inputNode = prepareInput(canvas, inputNodeId, message);
  if (!inputNode) return;
  const threadId = textOf(inputNode.data.threadId) || newThreadId();
  // The same id goes to the server, onto the input node and onto the result nodes, which ties them
  // together.
  const turnId = `turn_${inputNodeId}_w_${randomId(4)}`;
  try {
    // Earlier turn ids are kept, so a node that is sent again knows its former attempts too.
    showMessage(canvas, inputNodeId, message, {
      threadId,
      turnIds: [...listOf(inputNode.data.turnIds), turnId],
      ...(source.isAssistant && { label: 'Processing...' }),
    });
    const question = { inputNode, message, threadId, turnId };
    const { processedTurns, truncated, notice } = await ask(canvas, source, question);
    // Read again because the node may have been moved or deleted during the wait; the answer is
    // laid out from where it is now.
    const anchor = canvas.getNode(inputNodeId);
    if (!anchor) {
      showToast('Error: Source input node not found.', 5000, 'error');
      return;
    }
    const items = groupToolTurns(processedTurns);
    // The call also starts the hand-over, so it must be made once. Null means that the answer is
    // to be shown here.
    const handedOver = handOver(findFirstText(items));
    if (!handedOver) {
      // With neither a notice nor a cut this is an empty string, which the layout treats as no
      // notice.
      const notices = [notice, truncated && CUT_OFF].filter(Boolean).join('\n\n');
      addResultNodes(canvas, source, { inputNode: anchor, items, threadId, turnId, notice: notices });
      if (source.praise) showToast(source.praise, 3000);
    }
    const label = handedOver ?? source.labelSent(message);
    canvas.updateNodeData(inputNodeId, { interactionState: 'sent', label });
    if (source.isAssistant) await refreshProfileNodes(canvas, processedTurns);
  } catch (error) {
    const reason = errorMessage(error);
    console.error(`[NodeCanvas] ${source.path} failed: ${reason}`);
    // An ApiError carries the server's words or those thrown in ask; anything else is described by
    // the source.
    const isTold = error instanceof ApiError;
    showToast(isTold ? source.refusal + reason : source.describeFailure(reason), 5000);
    canvas.updateNodeData(inputNodeId, {
      interactionState: 'ready',
      label: source.failedLabel,
      error: reason,
    });
  }
}

async function ask(
  canvas: CanvasOps,
  { path, toolMode, model: modelName, isAssistant }: AnswerSource,
  { inputNode, message, threadId, turnId }: Question,
): Promise<ProviderChatReply> {
  const history = await buildChatHistory(canvas, inputNode, message, { forAssistant: isAssistant });
  // The prompt is for the assistant alone: a wizard node in the chain of another source changes
  // nothing.
  const isInterview = isAssistant && isProfileInterview(canvas, inputNode.id);
  const messages = [...(isInterview ? [{ role: 'system', content: PROFILE_WIZARD_PROMPT }] : []), ...history];
  const body = {
    messages,
    currentGraphId: canvas.graphId,
    currentProjectId: canvas.projectId,
    threadId,
    turnId,
    heldTurns: listHeldTurns(canvas, inputNode.id),
    ...(toolMode && { toolMode }),
  };
  // The count includes the interview prompt, and the size is the length of the JSON text in
  // characters, not bytes. Both are put on the node before the request, so they can be seen while
  // it runs.
  const contextMetrics = {
    messageCount: messages.length,
    payloadSize: JSON.stringify(body).length,
    modelName,
  };
  canvas.updateNodeData(inputNode.id, { contextMetrics });
  const reply = await sendJson<ProviderChatReply>('POST', path, body);
  // Without a key, for one, the answer has status 200 and tells how to get one.
  if (reply.failed) throw new ApiError(reply.error ?? 'No model could answer', 200);
  if (isSilent(reply)) throw new ApiError(SILENT_ANSWER, 200);
  const { model } = reply.context;
  // The counts are repeated here because the whole contextMetrics object is replaced.
  if (model) canvas.updateNodeData(inputNode.id, { contextMetrics: { ...contextMetrics, modelName: model } });
  return reply;
}

/** With any other notice, the same message would get no better answer. */
function isSilent({ processedTurns, notice = SILENT_ANSWER }: ProviderChatReply): boolean {
  // A missing notice counts as the silent one. An empty list of turns is silent too, while a
  // single tool call is enough for an answer, as it has no content field.
  return notice === SILENT_ANSWER && processedTurns.every((turn) => 'content' in turn && !turn.content);
}

/**
 * A thought counts as a text as well. The empty string for an answer without text tells the caller
 * that there is nothing to hand on.
 */
function findFirstText(items: AnswerItem[]): string {
  const item = items.find(({ type }) => type !== 'toolCallGroup' && type !== 'continuePrompt');
  return item && 'content' in item ? item.content : '';
}
