import type { TokenCounts } from '#shared/models/usage.js';
import type { RoundAnswer, RoundEvent, RoundRequest } from './model-round.js';
import { createRoundMeter } from './round-meter.js';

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
  onHalfAnswer: (half: { text: string; model: string; usage: TokenCounts }) => void;
};

/** Before a call, models say a sentence or two. */
const LONGEST_LEAD = 400;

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
  const meter = createRoundMeter();
  const reader = createPieceReader(tell, form);
  try {
    return await playRound({
      ...request,
      signal,
      onSend(sent) {
        meter.noteSent(sent);
        request.onSend?.(sent);
      },
      onEvent(event) {
        meter.noteEvent(event);
        reader.onEvent(event);
        if (reader.countWaiting() > LONGEST_LEAD) giveUp.abort(new NoCallError());
      },
    });
  } catch (error) {
    if (meter.hasBegun()) {
      onHalfAnswer({ text: reader.getText(), model: meter.readModel(), usage: meter.readUsage() });
    }
    throw error;
  }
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
