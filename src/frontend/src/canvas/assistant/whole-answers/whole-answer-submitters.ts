/*
 * Builds the submit functions for Claude and Gemini, and keeps one for Lumora that is reached
 * through a hand-over. Each runs a submission as a turn of the canvas and gives it a callback that
 * looks along the outgoing edges for an input node willing to take the text. If there is one, a
 * second turn sends the text from there after a short pause. The list of passed nodes grows with
 * each step, which is what ends a circle.
 */
import { wait } from '#lib/work/wait.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { ownValue } from '#shared/values/unknown-values.js';
import type { ChatActions } from '../../actions/chat-actions.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { type AnswerSource, CLAUDE, GEMINI, LUMORA } from './answer-sources.js';
import { submitWholeAnswer } from './submit-whole-answer.js';

/** The user sees first where the text goes. */
const HAND_OVER_MS = 300;

/**
 * Each type in a source's hand-over list needs a name here, or the label would read "Sent to
 * undefined →".
 */
const NAMES: Record<string, string> = {
  claudeInput: 'Claude',
  gptInput: 'GPT',
  grokInput: 'Grok',
  geminiInput: 'Gemini',
  lumoraInput: 'Chat',
};

/** Sends messages to the routes that answer as a whole. An answer may go straight on to the next model. */
export function createWholeAnswerSubmitters(
  canvas: CanvasOps,
  actions: ChatActions,
): Pick<ChatActions, 'submitClaude' | 'submitGemini'> {
  /** `passedIds` are the input nodes through which the text has come: nodes in a circle would send for ever. */
  function submitTo(source: AnswerSource) {
    return (message: string, inputNodeId: string, passedIds: string[] = []): void => {
      const handOver = (text: string) => {
        // A text of nothing but white space is not handed on, and the edges are not even searched.
        const next = text.trim() && findNextInput(source, inputNodeId, passedIds);
        if (!next) return null;
        // This turn begins while the submission's own turn is still running, so there is no gap
        // between the two.
        void canvas.runTurn(async () => {
          await wait(HAND_OVER_MS);
          submitToNext(next, text, [...passedIds, inputNodeId]);
        });
        return `Sent to ${NAMES[next.type ?? '']} →`;
      };
      void canvas.runTurn(() => submitWholeAnswer(canvas, source, { message, inputNodeId, handOver }));
    };
  }

  const submitClaude = submitTo(CLAUDE);
  const submitGemini = submitTo(GEMINI);
  const submitLumoraChat = submitTo(LUMORA);

  // The streaming actions are looked up when a text is handed on, not when the submitters are
  // built. They receive the passed ids too, so the trail is not lost at a streaming model.
  function submitToNext({ id, type = '' }: CanvasNode, text: string, passedIds: string[]): void {
    const submitters: Record<string, (text: string, id: string, passedIds: string[]) => void> = {
      claudeInput: submitClaude,
      geminiInput: submitGemini,
      lumoraInput: submitLumoraChat,
      gptInput: actions.submitGPT,
      grokInput: actions.submitGrokStream,
    };
    ownValue(submitters, type)?.(text, id, passedIds);
  }

  function findNextInput(
    { handsOverTo }: AnswerSource,
    inputNodeId: string,
    passedIds: string[],
  ): CanvasNode | undefined {
    // With several suitable targets the first in the order of the edges wins. An edge whose target
    // does not exist yields an empty list and drops out.
    return canvas
      .getEdges()
      .flatMap(({ source, target }) => (source === inputNodeId ? (canvas.getNode(target) ?? []) : []))
      .find(
        ({ id, type = '' }) => handsOverTo.includes(type) && id !== inputNodeId && !passedIds.includes(id),
      );
  }

  return { submitClaude, submitGemini };
}
