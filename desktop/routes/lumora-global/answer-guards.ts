import type { HallucinationSignal, OverlayStreamEvent } from '../../../src/shared/lumora-chat.js';
import type { TurnEvent } from '../../../src/shared/lumora-turn.js';
import {
  detectHallucinationPatterns,
  MIN_ANSWER_LENGTH,
} from '../../utils/assistant/hallucination-detector/detect-hallucinations.js';
import { buildHarnessNote } from '../../utils/assistant/hallucination-detector/harness-note.js';
import type {
  StreamTurnOptions,
  StreamTurnResult,
} from '../../utils/assistant/lumora-streaming/turn-types.js';
import { supportsForcedToolUse } from '../../utils/models/chat/anthropic-helpers.js';
import type { ChatMessage } from '../../utils/models/chat/chat-messages.js';
import { EMPTY_NUDGE, REFUSAL_NOTICE, REPEATED_REFUSAL_NOTICE, SILENCE_NOTICE } from './guard-texts.js';
import { createHeldText } from './held-text.js';
import { composeMessages } from './model-messages.js';
import { planFirstPass } from './plan-first-pass.js';
import type { TurnRecord } from './turn-record.js';

export type Pass = {
  messages: ChatMessage[];
  toolChoice: NonNullable<StreamTurnOptions['toolChoice']>;
  /** What the usage log books it under. */
  feature: 'lumora-global' | 'lumora-global-retry';
  show(event: TurnEvent): void;
};

type GuardedTurn = {
  record: TurnRecord;
  /** The user's new message as it was written. */
  message: string;
  currentView?: string;
  model: string;
  hasAttachedImage: boolean;
  signal: AbortSignal;
  write(event: OverlayStreamEvent): void;
  /** Has the model answer, and puts all that it says and does on record. */
  playPass(pass: Pass): Promise<StreamTurnResult>;
};

/**
 * Has the model answer, and once more where it fell silent or told of tool use that never took place. A reply that called
 * a tool is never asked for again: the tool would do everything twice.
 */
export async function playGuarded(turn: GuardedTurn): Promise<void> {
  const { record, message, model, hasAttachedImage, signal, write } = turn;
  const { messages } = record.conversation();
  const { notes, toolChoice } = planFirstPass(turn, messages);
  const held = createHeldText({
    write,
    minLength: MIN_ANSWER_LENGTH,
    isSound: (text) => !detectHallucinationPatterns(text, [], undefined, { hasAttachedImage }),
  });
  let pass = await turn.playPass({
    messages: composeMessages(messages, notes),
    toolChoice,
    feature: 'lumora-global',
    show: held.show,
  });

  if (record.isSilent() && !pass.error && !signal.aborted) {
    await retry([{ type: 'empty-turn' }], {
      messages: composeMessages(messages, { after: EMPTY_NUDGE }),
      toolChoice: 'auto',
    });
    record.mark({ retriedFromEmptyTurn: true });
    write({ type: 'retry-resolved', stillFlagged: false, signals: null });
  } else {
    explain(REFUSAL_NOTICE);
  }

  const signals = judge();
  if (!signals) {
    held.release();
  } else if (toolChoice === 'any' || pass.error || signal.aborted) {
    held.release();
    record.mark({ hallucinationSuspected: true, hallucinationSignals: signals });
    write({ type: 'hallucination-warning', signals });
  } else {
    const enforced = supportsForcedToolUse(model);
    const before = buildHarnessNote(signals, { enforced, draftSnippet: record.read().text });
    await retry(signals, { messages: composeMessages(messages, { before }), toolChoice: 'any' });
    record.mark({ retriedFromHallucination: true, originalHallucinationSignals: signals });
    const remaining = judge();
    if (remaining) record.mark({ hallucinationSuspected: true, hallucinationSignals: remaining });
    write({ type: 'retry-resolved', stillFlagged: remaining !== null, signals: remaining });
  }
  if (pass.stopReason === 'truncated' && !record.isNotice()) record.mark({ truncated: true });

  async function retry(
    signals: Extract<OverlayStreamEvent, { type: 'retry-pending' }>['signals'],
    options: Pick<Pass, 'messages' | 'toolChoice'>,
  ): Promise<void> {
    held.discard();
    record.restart();
    write({ type: 'retry-pending', signals });
    pass = await turn.playPass({ ...options, feature: 'lumora-global-retry', show: write });
    explain(REPEATED_REFUSAL_NOTICE);
    if (record.isSilent() && !pass.error && !signal.aborted) say(SILENCE_NOTICE);
  }

  /** Why there is no answer, or not all of it. */
  function explain(refusalNotice: string): void {
    if (pass.stopReason === 'refused' && record.isSilent()) say(refusalNotice);
    else if (pass.error) write({ type: 'error', error: pass.error });
  }

  function say(notice: string): void {
    held.discard();
    record.setNotice(notice);
    write({ type: 'delta', text: notice });
  }

  function judge(): HallucinationSignal[] | null {
    if (record.isNotice()) return null;
    const { text, toolCalls } = record.read();
    // A reply that broke off is short for another reason than that the model skipped what was asked for.
    const asked = pass.error || signal.aborted ? undefined : message;
    const facts = { hasAttachedImage, textSeams: pass.textSeams };
    return detectHallucinationPatterns(text, toolCalls, asked, facts)?.signals ?? null;
  }
}
