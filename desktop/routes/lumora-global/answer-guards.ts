import type { HallucinationSignal, OverlayStreamEvent } from '#shared/lumora/lumora-chat.js';
import type { TurnEvent } from '#shared/lumora/lumora-turn.js';
import {
  detectHallucinationPatterns,
  MIN_ANSWER_LENGTH,
} from '../../utils/assistant/hallucination-detector/detect-hallucinations.js';
import { buildHarnessNote } from '../../utils/assistant/hallucination-detector/harness-note.js';
import { readRequestKind } from '../../utils/assistant/hallucination-detector/request-kind.js';
import type {
  StreamTurnOptions,
  StreamTurnResult,
} from '../../utils/assistant/lumora-streaming/turn-types.js';
import { supportsForcedToolUse } from '../../utils/models/chat/anthropic-helpers.js';
import type { ChatMessage } from '../../utils/models/chat/chat-messages.js';
import { SILENT_AFTER_TOOLS } from '../../utils/models/model-rounds/read-answer.js';
import { EMPTY_NUDGE, REFUSAL_NOTICE, REPEATED_REFUSAL_NOTICE, SILENCE_NOTICE } from './guard-texts.js';
import { createHeldText } from './held-text.js';
import { composeMessages, type DescribeView } from './model-messages.js';
import { planFirstPass } from './plan-first-pass.js';
import type { TurnRecord } from './turn-record.js';

export type Pass = {
  messages: ChatMessage[];
  toolChoice: NonNullable<StreamTurnOptions['toolChoice']>;
  /** What the usage log books it under. */
  feature: 'lumora-global' | 'lumora-global-retry';
  /** Shows an event and puts it on record. A tool runs once its start has been taken. */
  take(event: TurnEvent): Promise<void>;
};

type GuardedTurn = {
  record: TurnRecord;
  /** The user's new message as it was written. */
  message: string;
  model: string;
  hasAttachedImage: boolean;
  describeView: DescribeView;
  signal: AbortSignal;
  write(event: OverlayStreamEvent): void;
  playPass(pass: Pass): Promise<StreamTurnResult>;
};

/**
 * Has the model answer, and once more where it fell silent or told of tool use that never took place. A reply that called
 * a tool is never asked for again: the tool would do everything twice.
 */
export async function playGuarded(turn: GuardedTurn): Promise<void> {
  const { record, message, model, describeView, signal, write } = turn;
  const { messages } = record.conversation();
  const { notes, toolChoice } = planFirstPass(turn, messages);
  const facts = {
    hasAttachedImage: turn.hasAttachedImage,
    request: readRequestKind(messages.flatMap(({ role, content }) => (role === 'user' ? [content] : []))),
  };
  const held = createHeldText({
    write,
    minLength: MIN_ANSWER_LENGTH,
    isSound: (text) => !detectHallucinationPatterns(text, [], undefined, facts),
  });
  let pass = await turn.playPass({
    messages: composeMessages(messages, describeView, notes),
    toolChoice,
    feature: 'lumora-global',
    take: takeBy(held.show),
  });

  if (record.isSilent() && !pass.error && !signal.aborted) await askSilentModel();
  else explain(REFUSAL_NOTICE);

  const signals = judge();
  const isFinal = toolChoice === 'any' || pass.error || signal.aborted;
  const isBetter = signals && !isFinal && (await askForBetter(signals));
  if (!isBetter) held.release();
  if (signals && !isBetter) {
    record.mark({ hallucinationSuspected: true, hallucinationSignals: signals });
    write({ type: 'hallucination-warning', signals });
  }
  const { text, toolCalls } = record.read();
  if (toolCalls.length > 0 && !text.trim() && !pass.error && !signal.aborted) {
    write({ type: 'error', error: SILENT_AFTER_TOOLS });
  }
  if (pass.leftOutCount > 0 && !record.isNotice()) record.mark({ leftOutCount: pass.leftOutCount });
  // A better one that broke off has the whole first one below it.
  if (!pass.error || isBetter) record.complete();
  if (pass.stopReason === 'truncated' && !record.isNotice()) record.mark({ truncated: true });

  async function askSilentModel(): Promise<void> {
    held.discard();
    record.restart();
    write({ type: 'retry-pending', signals: [{ type: 'empty-turn' }] });
    pass = await turn.playPass({
      messages: composeMessages(messages, describeView, { after: EMPTY_NUDGE }),
      toolChoice: 'auto',
      feature: 'lumora-global-retry',
      take: takeBy(write),
    });
    explain(REPEATED_REFUSAL_NOTICE);
    if (record.isSilent() && !pass.error && !signal.aborted) say(SILENCE_NOTICE);
    record.mark({ retriedFromEmptyTurn: true });
    write({ type: 'retry-resolved', stillFlagged: false, signals: null });
  }

  /** The first reply stays until another one is better: it really acts, or says in words what is true. */
  async function askForBetter(signals: HallucinationSignal[]): Promise<boolean> {
    const first = record.read().text;
    const enforced = supportsForcedToolUse(model);
    const before = buildHarnessNote(signals, { enforced, draftSnippet: first });
    const second = createSecondReply({
      take: takeBy(write),
      replaceFirst() {
        held.discard();
        record.restart();
        write({ type: 'retry-pending', signals });
      },
    });
    const next = await turn.playPass({
      messages: composeMessages(messages, describeView, { before }),
      toolChoice: 'any',
      feature: 'lumora-global-retry',
      take: second.take,
    });
    const hasFailed = Boolean(next.error) || signal.aborted || !next.assistantText;
    if (!second.hasBegun()) {
      const { assistantText, textSeams } = next;
      if (hasFailed || detectHallucinationPatterns(assistantText, [], message, { ...facts, textSeams })) {
        return false;
      }
      await second.begin();
    }
    pass = next;
    record.mark({ retriedFromHallucination: true, originalHallucinationSignals: signals });
    if (hasFailed) {
      // Its tools have run, and stay on record.
      const text = next.assistantText ? `\n\n${first}` : first;
      await takeBy(write)({ type: 'delta', text });
      record.mark({ hallucinationSuspected: true, hallucinationSignals: signals });
      if (next.error) write({ type: 'error', error: next.error });
    }
    write({ type: 'retry-resolved', stillFlagged: hasFailed, signals: hasFailed ? signals : null });
    return true;
  }

  function takeBy(show: (event: TurnEvent) => void): Pass['take'] {
    return (event) => {
      show(event);
      return record.add(event);
    };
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
    const { textSeams } = pass;
    return detectHallucinationPatterns(text, toolCalls, asked, { ...facts, textSeams })?.signals ?? null;
  }
}

type SecondReplyOptions = Pick<Pass, 'take'> & {
  /** Is called once, before the first event. */
  replaceFirst(): void;
};

/** A reply that nobody is told of until it runs a tool, or is found to be the better one. */
function createSecondReply({ take, replaceFirst }: SecondReplyOptions) {
  let untold: TurnEvent[] | null = [];

  async function begin(): Promise<void> {
    const events = untold ?? [];
    untold = null;
    replaceFirst();
    for (const event of events) await take(event);
  }

  return {
    begin,
    hasBegun: () => untold === null,
    async take(event: TurnEvent): Promise<void> {
      if (event.type === 'tool-start' && untold) await begin();
      if (untold) untold.push(event);
      else await take(event);
    },
  };
}
