import { recordOf } from '#shared/values/unknown-values.js';

export type RecallSettings = ReturnType<typeof readRecallSettings>;

/** The stored object is whatever the settings screen, or the user's own editor, last wrote. */
export function readRecallSettings(stored: unknown) {
  const settings = recordOf(stored);
  const numberOr = (value: unknown, fallback: number) => (typeof value === 'number' ? value : fallback);
  return {
    enabled: settings.enabled !== false,
    /** Guesses at what the sought memory says, when the user asks for one. */
    hyde: settings.hyde !== false,
    hydeTimeoutMs: numberOr(settings.hydeTimeoutMs, 5000),
    /** The least likeness to the message. */
    threshold: numberOr(settings.threshold, 0.45),
    maxItems: numberOr(settings.maxItems, 3),
    tokenBudget: numberOr(settings.tokenBudget, 1800),
  };
}
