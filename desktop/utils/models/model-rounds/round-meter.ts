import type { TokenCounts } from '#shared/models/usage.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RoundEvent, SentRequest } from './model-round.js';

const LETTERS_PER_TOKEN = 4;
/** Quotes, a colon and a comma. */
const MARKS_PER_PART = 6;
/** Text has a space somewhere before, or letters of its script. */
const PICTURE = /^[!-~]{2000}/;

/** What a round has cost so far, as near as one can tell: half an answer is billed, too, and some providers count only at the end. */
export function createRoundMeter() {
  let sent: SentRequest | undefined;
  let counted: TokenCounts | undefined;
  let letters = 0;
  let hasBegun = false;

  return {
    noteSent(request: SentRequest): void {
      sent = request;
      counted = undefined;
    },
    noteEvent(event: RoundEvent): void {
      hasBegun = true;
      if (event.type === 'usage') counted = event.usage;
      if ('text' in event) letters += event.text.length;
    },
    /** What was refused before costs nothing. */
    hasBegun: () => hasBegun,
    readModel: () => textOf(recordOf(sent?.rawBody).model),
    readUsage(): TokenCounts {
      counted ??= {
        inputTokens: Math.ceil(countLetters(sent?.rawBody ?? '') / LETTERS_PER_TOKEN),
        outputTokens: 0,
        cacheReadTokens: 0,
        cacheCreationTokens: 0,
      };
      const outputTokens = Math.max(counted.outputTokens, Math.ceil(letters / LETTERS_PER_TOKEN));
      return { ...counted, outputTokens };
    },
  };
}

/** About as many as in its JSON, which takes long to write for a whole conversation. */
function countLetters(value: unknown): number {
  if (typeof value === 'string') return PICTURE.test(value) ? 0 : value.length;
  if (typeof value !== 'object' || value === null) return String(value ?? '').length;
  const parts = Object.entries(value);
  return parts.reduce((sum, [name, part]) => sum + name.length + MARKS_PER_PART + countLetters(part), 0);
}
