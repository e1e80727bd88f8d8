import { errorMessage } from '#shared/values/unknown-values.js';
import { requireWrittenText } from '../../models/model-output/require-written-text.js';
import { NoTextError } from '../../models/model-policy/no-text-error.js';
import type { TellWords } from '../../models/model-policy/write-text.js';

/** As much as has come of a text that a model writes. */
export type HalfText = {
  /** Which feature knows where it belongs. */
  kind: string;
  /** What that feature needs to find the place. */
  place: unknown;
  words: string;
  /** The errand by whose name windows ask where the text lies, if that is not the one that has written it. */
  toldAs?: string;
};

/**
 * Stores the beginning of a text, and answers as for a whole one. `problem` is why it broke off; there is none where the user
 * has stopped it.
 */
type StoreHalf<Place, Half> = (place: Place, half: string, problem?: string) => Promise<Half>;

type Writing = {
  signal: AbortSignal;
  tellWords?: TellWords;
  noteHalf?: (half: HalfText) => void;
};

/**
 * What users have read of a text stays when it has no end: they have stopped it, the model has failed, or the application was
 * closed.
 */
export function createHalfTexts() {
  const stores = new Map<string, StoreHalf<never, object>>();

  /** For a feature's texts. Answers how to have one written, which gives the whole answer or what `store` makes of the half. */
  function keepHalves<Place, Half extends object>(kind: string, store: StoreHalf<Place, Half>) {
    stores.set(kind, store);
    return async function write<Whole>(
      place: Place,
      { signal, tellWords, noteHalf }: Writing,
      writeWhole: (onText: TellWords | undefined) => Promise<Whole>,
    ): Promise<Whole | Half> {
      let words = '';
      // Where nobody reads along, it comes as a whole or not at all.
      const onText: TellWords | undefined =
        tellWords &&
        ((text, isFirst) => {
          words = isFirst ? text : words + text;
          tellWords(text, isFirst);
          noteHalf?.({ kind, place, words });
        });
      try {
        return await writeWhole(onText);
      } catch (error) {
        const half = signal.aborted || isBrokenOff(error) ? readHalf(words) : '';
        if (!half) throw error;
        return store(place, half, signal.aborted ? undefined : errorMessage(error));
      }
    };
  }

  /** For a half that an earlier run has left. Null where there is nothing in it. */
  async function storeLeft({ kind, place, words }: HalfText, problem: string): Promise<object | null> {
    const half = readHalf(words);
    // Each kind gets the places that it has given.
    return half ? ((await stores.get(kind)?.(place as never, half, problem)) ?? null) : null;
  }

  return { keepHalves, storeLeft };
}

function isBrokenOff(error: unknown): boolean {
  return error instanceof NoTextError || (error instanceof Error && error.cause instanceof NoTextError);
}

/** What the model says around a text is none of it, and nothing is left of a refusal. */
function readHalf(words: string): string {
  try {
    return requireWrittenText(words);
  } catch {
    return '';
  }
}
