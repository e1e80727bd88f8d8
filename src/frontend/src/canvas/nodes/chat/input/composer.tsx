/*
 * Lays out the writing part of an input node and decides what can be sent. A summary of the graph
 * tells whether a chat comes before, which options it offers and whether an answer is held for
 * this node. Text reaches `submit` from the draft, from a button with a ready message, or from the
 * held answer alone. Only sending the draft empties it, so the other ways leave unsent text in
 * place.
 */
import { type ReactNode, useCallback } from 'react';
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { nameAuthor } from '#shared/graph/message-author.js';
import { NODE_TYPE_PROVIDER } from '#shared/graph/node-families.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { findHeldAnswer, joinHeldAnswer, takeHeldAnswer } from '../../../forwarding/held-answers.js';
import { getThresholdForModel } from '../../../history/memo/model-thresholds.js';
import { useGraphSummary } from '../../kit/context/use-graph-summary.js';
import { NodeButton } from '../../kit/node-button.js';
import type { ChatInputData } from '../../kit/node-data.js';
import { DraftFacts } from '../../kit/prompt/draft-facts.js';
import { PromptBox } from '../../kit/prompt/prompt-box.js';
import { PROVIDER_LOOK } from '../../kit/provider-look.js';
import { ChoiceList } from './choice-list.js';
import { FailureLine } from './failure-line.js';
import { findUpstreamChoices, isChatLinked } from './find-upstream-choices.js';
import type { InputKind } from './input-kinds.js';

/**
 * What the node hands to either composer; `Sending` is what that composer adds for its kind of
 * model.
 */
export type ComposerProps = {
  id: string;
  type: string;
  kind: InputKind;
  data: ChatInputData;
  draft: string;
  setDraft: (text: string) => void;
};

type Sending = {
  /** The model that will answer; its size decides when the context is full. */
  modelId: string;
  /** Says that something is still missing before anything can be sent. */
  isBlocked?: boolean;
  submit: (message: string) => void;
  modelChoice?: ReactNode;
  /** What else there is to say or choose about the model. */
  children?: ReactNode;
};

/** The writing half of an input node: options of the last answer, the text box, and what sends. */
export function Composer({
  id,
  kind,
  data,
  draft,
  setDraft,
  modelId,
  isBlocked = false,
  submit,
  modelChoice,
  children,
}: ComposerProps & Sending) {
  const { hasChoices, continuation } = kind;
  const { interactionState = 'ready' } = data;
  const isReady = interactionState === 'ready';
  const canvas = useCanvas();
  // The callback changes only with the id or with `hasChoices`, so typing a draft does not give
  // the hook a new function.
  const { isLinked, choices, heldType } = useGraphSummary(
    useCallback(
      (nodes: CanvasNode[], edges: CanvasEdge[]) => ({
        isLinked: isChatLinked(id, nodes, edges),
        choices: hasChoices ? findUpstreamChoices(id, nodes, edges) : [],
        heldType: findHeldAnswer(id, nodes)?.type,
      }),
      [id, hasChoices],
    ),
  );
  const Icon = PROVIDER_LOOK[kind.provider].icon;
  // A draft of nothing but spaces cannot be sent, though other text goes out untrimmed.
  const canSend = isReady && !isBlocked && draft.trim() !== '';

  function send(): void {
    // The text box calls this too, so a disabled button alone would not stop a blocked or empty
    // message.
    if (!canSend) return;
    // The held answer is joined before `submit`, so that the message goes out with it.
    if (heldType) joinHeldAnswer(canvas, id);
    submit(draft);
    setDraft('');
  }

  function sendHeldAnswer(): void {
    // With nothing to take there is nothing to submit, and the draft stays as it is either way.
    const message = takeHeldAnswer(canvas, id);
    if (message) submit(message);
  }

  // Outside the ready state only the disabled text box is left. The continuation also needs a
  // linked chat, no held answer and no error, and the options are shown from two upwards.
  return (
    <div className="flex flex-1 flex-col gap-2 p-2.5">
      <FailureLine data={data} />
      {isReady && children}
      {isReady && continuation && isLinked && !heldType && !data.error && (
        <div className="flex items-center gap-2 text-ink-faint text-xs">
          <NodeButton
            title="Continue conversation from previous response"
            onClick={() => submit(continuation.prompt)}
          >
            {continuation.label}
          </NodeButton>
          Ask at once to build on the last answer, or type manual input below
        </div>
      )}
      {isReady && choices.length >= 2 && <ChoiceList choices={choices} onChoose={submit} />}
      <div className="flex min-h-25 flex-1 flex-col gap-1.5">
        {isReady && heldType && (
          <div role="status" className="flex items-center justify-between gap-2 text-ink-soft text-xs">
            {nameAuthor(NODE_TYPE_PROVIDER[heldType] ?? '')} has answered, and waits for what you write here.
            <NodeButton disabled={isBlocked} onClick={sendHeldAnswer}>
              Send the answer alone
            </NodeButton>
          </div>
        )}
        <PromptBox
          value={draft}
          onChange={setDraft}
          onSend={send}
          placeholder={kind.placeholder}
          isDisabled={!isReady}
        />
        {isReady && (
          <div className="flex items-center gap-2">
            {modelChoice}
            <DraftFacts nodeId={id} draft={draft} threshold={getThresholdForModel(modelId)} />
            <span className="flex-1" />
            <NodeButton look="filled" disabled={!canSend} onClick={send}>
              <Icon aria-hidden />
              {heldType ? 'Send with the answer' : kind.sendLabel}
            </NodeButton>
          </div>
        )}
      </div>
    </div>
  );
}
