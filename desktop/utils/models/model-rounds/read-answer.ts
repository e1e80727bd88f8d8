import { SILENT_ANSWER } from '#shared/chat/silent-answer.js';
import type { RoundAnswer } from './model-round.js';

const OUT_OF_TOKENS =
  '⚠️ The model used up its output limit before it came to an answer. Options: ask for less at a time, or switch models for this turn.';

/** The message is not to be sent again without a thought: it would all be done twice. */
export const SILENT_AFTER_TOOLS =
  '⚠️ The model has used its tools, but said nothing about it. Ask it to go on. Sent again, your message may do the same twice.';

/** What the model said, without the line breaks that some put before their calls. */
export function joinTexts({ texts }: Pick<RoundAnswer, 'texts'>, separator: string): string {
  return texts.filter((text) => text.trim()).join(separator);
}

/** True where the end of what the model said is missing, and undefined otherwise, for replies that then say nothing. */
export function isTextCut({ stopReason, texts, toolCalls }: RoundAnswer): true | undefined {
  const endsInText = toolCalls.length === 0 && texts.some((text) => text.trim());
  return (stopReason === 'truncated' && endsInText) || undefined;
}

/**
 * What a user is told where there is no answer, or a filter has ended it. Without it the turn would end as if it had
 * been answered. It is not the model's: no conversation and no memory may keep it as such.
 */
export function explainEnding({ stopReason, refusal, texts, toolCalls }: RoundAnswer): string | undefined {
  if (refusal) return 'words' in refusal ? refusal.words : describeRefusal(refusal.category);
  return stopReason === 'truncated' && isSilent({ texts, toolCalls }) ? OUT_OF_TOKENS : undefined;
}

/**
 * For a turn that the model ends without a word, which would else pass for a success. Throws where the message can be sent
 * again. After tools it gives what the user is told instead.
 */
export function explainSilence(
  answer: Pick<RoundAnswer, 'texts' | 'toolCalls'>,
  turn: { hasSpoken: boolean; hasActed: boolean },
): string | undefined {
  if (turn.hasSpoken || !isSilent(answer)) return undefined;
  if (turn.hasActed) return SILENT_AFTER_TOOLS;
  throw new Error(SILENT_ANSWER);
}

export function isSilent({ texts, toolCalls }: Pick<RoundAnswer, 'texts' | 'toolCalls'>): boolean {
  return toolCalls.length === 0 && !texts.some((text) => text.trim());
}

function describeRefusal(category: string): string {
  return `⚠️ The model declined to answer this request (safety classifier, category: ${category}). On code-heavy contexts this can be a false positive. Options: rephrase the last message, trim attached context, or switch models for this turn.`;
}
