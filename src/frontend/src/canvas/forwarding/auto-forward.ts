import { wait } from '#lib/work/wait.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { giveMessage } from '../actions/branches.js';
import type { ChatActions } from '../actions/chat-actions.js';
import { SUBMITTERS_BY_NODE_TYPE } from '../actions/submitters.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import type { CanvasStore } from '../controller/canvas-state.js';
import { type ForwardableAnswer, findForwardableAnswers } from './find-answers.js';
import { findHeldAnswer, isWrittenIn, toForwardedMessage } from './held-answers.js';

const SETTLE_MS = 500;
const SAME_TARGET_MS = 10_000;

/** The last text that an input node was sent, and all nodes that a chain of answers had reached by then. */
type Arrival = { text: string; time: number; reached: string[] };

type Options = { store: CanvasStore; canvas: CanvasOps; actions: ChatActions };

/** Sends finished answers on to the input nodes that a forward edge leads to. */
export function startAutoForward({ store, canvas, actions }: Options) {
  const handled = new Set<string>();
  const arrivals = new Map<string, Arrival>();
  let isCheckDue = false;

  store.subscribe((state, previous) => {
    if (isCheckDue || (state.nodes === previous.nodes && state.edges === previous.edges)) return;
    isCheckDue = true;
    // A turn with several texts finishes them one after another, and only the last may go on.
    queueMicrotask(() => {
      isCheckDue = false;
      takeNewAnswers().forEach(forward);
    });
  });

  /** The newest finished answer of each input node; all older ones count as handled. */
  function takeNewAnswers(): ForwardableAnswer[] {
    const { nodes, edges } = store.getState();
    const newest = new Map<string, ForwardableAnswer>();
    for (const found of findForwardableAnswers(nodes, edges, (id) => handled.has(id))) {
      handled.add(found.answer.id);
      newest.set(found.inputId, found);
    }
    return [...newest.values()];
  }

  function forward({ answer, upstream, inputId, targetIds }: ForwardableAnswer): void {
    const given = { ...toForwardedMessage(answer, upstream), answerId: answer.id };
    if (given.message) for (const targetId of targetIds) send(given, inputId, targetId);
  }

  function send(
    { answerId, ...given }: ReturnType<typeof toForwardedMessage> & { answerId: string },
    sourceId: string,
    targetId: string,
  ): void {
    const submitter = ownValue(SUBMITTERS_BY_NODE_TYPE, canvas.getNode(targetId)?.type ?? '');
    if (!submitter) return;
    const reached = reachedBefore(sourceId);
    const time = Date.now();
    const isRecent = time - (arrivals.get(targetId)?.time ?? 0) < SAME_TARGET_MS;
    // Slow models would otherwise go round in a circle for ever, and every round is paid for.
    if (isRecent || reached.includes(targetId)) {
      console.warn('[AutoForward] Cycle detected — skipping', targetId);
      return;
    }
    const arrival = { text: given.message, time, reached: [...reached, targetId] };
    arrivals.set(targetId, arrival);
    void canvas.runTurn(async () => {
      await wait(SETTLE_MS);
      const target = canvas.getNode(targetId);
      if (!target) return;
      const isTaken = target.data.userMessage || findHeldAnswer(targetId, canvas.getNodes());
      if (!isTaken && isWrittenIn(canvas, target)) {
        canvas.updateNodeData(targetId, { heldAnswer: answerId });
        canvas.followNode(targetId, 'held-answer');
        return;
      }
      const inputId = giveMessage(canvas, target, given);
      arrivals.set(inputId, arrival);
      try {
        actions[submitter](given.message, inputId);
      } catch (error) {
        console.error('[AutoForward] Failed to submit to', targetId, error);
      }
    });
  }

  /** Empty where the user wrote the message: a new chain begins there. */
  function reachedBefore(inputId: string): string[] {
    const arrival = arrivals.get(inputId);
    return arrival && canvas.getNode(inputId)?.data.userMessage === arrival.text ? arrival.reached : [];
  }

  return {
    /** For graphs that come from outside: their answers have been sent on already, and paid for. */
    withoutForwarding(change: () => void): void {
      change();
      takeNewAnswers();
    },
  };
}
