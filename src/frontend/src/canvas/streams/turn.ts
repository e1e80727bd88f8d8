import type { CanvasNode } from '#shared/graph/graph-records.js';
import { randomId } from '#shared/values/random-id.js';
import { listOf, textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { withTalkWidth } from '../layout/node-size.js';
import { createAnswerNodes } from './answer-nodes.js';
import { findOrigin } from './message-author.js';
import type { StreamProvider } from './stream-providers.js';
import { createToolNodes } from './tool-nodes.js';
import { createTurnChain } from './turn-chain.js';

export type Turn = ReturnType<typeof createTurn>;

type Options = {
  canvas: CanvasOps;
  provider: StreamProvider;
  /** As it was before the message was put on it. */
  inputNode: CanvasNode;
  message: string;
  /** Of a local provider. */
  model?: string;
  /** Of a turn that goes on where a window has left it. */
  id?: string;
};

/** One message and all that comes back for it, on the canvas. */
export function createTurn(options: Options) {
  const { canvas, provider, inputNode, message, model } = options;
  const { id = turnPrefix(inputNode.id, provider) + randomId(4) } = options;
  const { author, sentFrom } = findOrigin(inputNode, message);
  const threadId = textOf(inputNode.data.threadId) || provider.threadPrefix + randomId(8);
  const chain = createTurnChain(canvas, { inputNode, colour: provider.colour, turnId: id });
  const answers = createAnswerNodes({ canvas, provider, inputNode, threadId, chain, turnId: id });
  const createTools = provider.assistant?.createTools ?? createToolNodes;
  const tools = createTools({
    canvas,
    turnId: id,
    addNode(node, reason) {
      chain.add(node);
      canvas.followNode(node.id, `${reason}-${provider.name}`);
    },
  });

  /** Puts the message on the input node, which can cancel it from now on. */
  function showSending(): void {
    const isRetry = inputNode.data.interactionState === 'ready' && Boolean(inputNode.data.userMessage);
    canvas.setNodes((nodes) =>
      nodes.map((node) => {
        if (node.id !== inputNode.id) return node;
        const data = {
          ...node.data,
          userMessage: message,
          source: author,
          sentFrom,
          timestamp: new Date().toISOString(),
          interactionState: 'processing',
          cancelHandleId: id,
          // A message can go to several models at once.
          openTurns: [
            ...(node.data.interactionState === 'processing' ? listOf(node.data.openTurns) : []),
            id,
          ],
          // All in which it was ever asked.
          turnIds: [...listOf(node.data.turnIds), id],
          threadId,
          ...{ error: undefined, failedTurn: undefined },
          // It still tells how the last try has ended.
          ...(isRetry && { label: undefined }),
          ...(provider.sendingLabel && { label: provider.sendingLabel }),
        };
        return withTalkWidth({ ...node, data });
      }),
    );
    void canvas.settle().then(() => canvas.remeasure(inputNode.id));
  }

  /** The message is there already, and its answer comes once more. That another model has failed still holds. */
  function showResuming(): void {
    const label = provider.sendingLabel;
    canvas.updateNodeData(inputNode.id, {
      ...(!hasOtherFailed() && {
        ...{ interactionState: 'processing', label, error: undefined, failedTurn: undefined },
      }),
      cancelHandleId: id,
    });
  }

  /** A message can go to several models at once. */
  function hasOtherFailed(): boolean {
    const { error, failedTurn } = canvas.getEvenDeleted(inputNode.id)?.data ?? {};
    return Boolean(error && failedTurn) && failedTurn !== id;
  }

  /**
   * Tells on the input node how the turn ended; why it failed stays there until the next try. An answer that was lost on its
   * way is asked for again when the graph is opened.
   */
  function showEnd(
    interactionState: 'sent' | 'ready',
    label: string,
    { error, isLost = false }: { error?: string; isLost?: boolean } = {},
  ): void {
    const { cancelHandleId, openTurns } = canvas.getEvenDeleted(inputNode.id)?.data ?? {};
    // The answer of one does not make up for the failure of another, nor does one that may still come.
    const isPartOnly = hasOtherFailed() && (!error || isLost);
    canvas.updateNodeData(inputNode.id, {
      ...(!isPartOnly && { interactionState, label, error, failedTurn: error && id }),
      ...(cancelHandleId === id && { cancelHandleId: undefined }),
      ...(!isLost && { openTurns: listOf(openTurns).filter((turnId) => turnId !== id) }),
    });
    if (interactionState === 'ready') canvas.focusInput(inputNode.id);
  }

  return {
    id,
    canvas,
    provider,
    inputNode,
    message,
    author,
    sentFrom,
    model,
    threadId,
    chain,
    answers,
    tools,
    showSending,
    showResuming,
    showEnd,
  };
}

/** How the ids of all turns begin that send this message to the provider. */
export function turnPrefix(inputNodeId: string, { turnTag }: Pick<StreamProvider, 'turnTag'>): string {
  return `turn_${inputNodeId}_${turnTag}_`;
}
