import type { RoundAnswer } from './model-round.js';

const OUT_OF_TOKENS =
  '⚠️ The model used up its output limit before it came to an answer. Options: ask for less at a time, or switch models for this turn.';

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
  const isSilent = toolCalls.length === 0 && !texts.some((text) => text.trim());
  return stopReason === 'truncated' && isSilent ? OUT_OF_TOKENS : undefined;
}

function describeRefusal(category: string): string {
  return `⚠️ The model declined to answer this request (safety classifier, category: ${category}). On code-heavy contexts this can be a false positive. Options: rephrase the last message, trim attached context, or switch models for this turn.`;
}
