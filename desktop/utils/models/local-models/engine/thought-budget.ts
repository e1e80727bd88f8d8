const THOUGHT_SHARE = 0.25;
const MIN_ANSWER_TOKENS = 128;

/**
 * How many of the tokens that a model may write it may spend on thinking. Without such a limit a reasoning model spends
 * all of them, and its answer is empty.
 */
export function thoughtBudget(maxTokens: unknown): number {
  const tokens = Number(maxTokens);
  if (!Number.isFinite(tokens) || tokens <= 0) return 0;
  return Math.max(0, Math.min(Math.floor(tokens * THOUGHT_SHARE), tokens - MIN_ANSWER_TOKENS));
}
