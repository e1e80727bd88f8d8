import type { TokenCounts } from '#shared/models/usage.js';
import type { RoundAnswer, RoundEvent, RoundRequest, SentRequest } from './model-round.js';

type Pieces = {
  /** Gets the next words. Without it the answer comes as a whole. */
  tell?: (text: string) => void;
  /** Between the texts of one answer, as where they are joined in the end. */
  separator: string;
  /**
   * Without a call of a tool the answer will be thrown away, so nothing is told before one. Rejects with `NoCallError` as
   * soon as it is plain that none will come: the user would wait for, and pay, a whole text that nobody reads.
   */
  waitsForCall?: boolean;
  /** Called before it rejects, where the answer broke off or was stopped: this had been told of it, and is billed. */
  onHalfAnswer: (half: { text: string; usage: TokenCounts }) => void;
};

/** Before a call, models say a sentence or two. */
const LONGEST_LEAD = 400;
export const LETTERS_PER_TOKEN = 4;
/** Quotes, a colon and a comma. */
const MARKS_PER_PART = 6;
/** Text has a space somewhere before, or letters of its script. */
const PICTURE = /^[!-~]{2000}/;

export class NoCallError extends Error {}

/** One call of a model whose words are told while it writes them. They add up to what `joinTexts` gives. */
export async function playInPieces(
  playRound: (request: RoundRequest) => Promise<RoundAnswer>,
  request: RoundRequest,
  { tell, onHalfAnswer, ...form }: Pieces,
): Promise<RoundAnswer> {
  const giveUp = new AbortController();
  // A signal of its own for each call: the providers' libraries leave their listeners on it.
  const signal = AbortSignal.any([giveUp.signal, ...(request.signal ? [request.signal] : [])]);
  if (!tell) return playRound({ ...request, signal });
  let sent: SentRequest | undefined;
  let usage: TokenCounts | undefined;
  let written = 0;
  const reader = createPieceReader(tell, form);
  try {
    return await playRound({
      ...request,
      signal,
      onSend(given) {
        sent = given;
        request.onSend?.(given);
      },
      onEvent(event) {
        if (event.type === 'usage') usage = event.usage;
        if ('text' in event) written += event.text.length;
        reader.onEvent(event);
        if (reader.countWaiting() > LONGEST_LEAD) giveUp.abort(new NoCallError());
      },
    });
  } catch (error) {
    // Silent thoughts are billed as well.
    if (written > 0 || usage) {
      const known = usage ?? { ...NO_TOKENS, inputTokens: estimateInput(sent) };
      const outputTokens = Math.max(known.outputTokens, Math.ceil(written / LETTERS_PER_TOKEN));
      onHalfAnswer({ text: reader.getText(), usage: { ...known, outputTokens } });
    }
    throw error;
  }
}

const NO_TOKENS: TokenCounts = {
  inputTokens: 0,
  outputTokens: 0,
  cacheReadTokens: 0,
  cacheCreationTokens: 0,
};

/** Some providers count only at the end. */
export function estimateInput(sent: SentRequest | undefined): number {
  return Math.ceil(countLetters(sent?.rawBody ?? '') / LETTERS_PER_TOKEN);
}

/** About as many as in its JSON, which takes long to write for a whole conversation. */
function countLetters(value: unknown): number {
  if (typeof value === 'string') return PICTURE.test(value) ? 0 : value.length;
  if (typeof value !== 'object' || value === null) return String(value ?? '').length;
  const parts = Object.entries(value);
  return parts.reduce((sum, [name, part]) => sum + name.length + MARKS_PER_PART + countLetters(part), 0);
}

function createPieceReader(
  tell: (text: string) => void,
  { separator, waitsForCall = false }: Pick<Pieces, 'separator' | 'waitsForCall'>,
) {
  let told = '';
  let untold = '';
  /** Some models put blank texts before their calls, which nobody is told of. */
  let blank = '';
  let isBlank = true;
  let isWaiting = waitsForCall;

  function onEvent(event: RoundEvent): void {
    if (event.type === 'tool-call') isWaiting = false;
    if (event.type === 'text') add(event.text, event.isNewPiece);
    if (!untold || isWaiting) return;
    told += untold;
    tell(untold);
    untold = '';
  }

  function add(text: string, isNewPiece: boolean): void {
    if (isNewPiece) {
      blank = told || untold ? separator : '';
      isBlank = true;
    }
    blank += text;
    isBlank &&= !text.trim();
    if (isBlank) return;
    untold += blank;
    blank = '';
  }

  return { onEvent, getText: () => told, countWaiting: () => (isWaiting ? untold.length : 0) };
}
