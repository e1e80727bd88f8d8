import { CLOSED, HALF_KEPT } from '#shared/jobs/errands.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { requireWrittenText } from '../../models/model-output/require-written-text.js';
import { NoTextError } from '../../models/model-policy/no-text-error.js';
import type { TellWords } from '../../models/model-policy/write-text.js';

/** What has come of a text that a model writes. */
export type HalfText = {
  /** Which feature knows where it belongs. */
  kind: string;
  /** What that feature needs to find the place. */
  place: unknown;
  /** As much as the model has written. Missing once the feature has stored it, or the answer holds it. */
  words?: string;
  /** What waits for a window, where nothing else would store the text. */
  answer?: object | undefined;
};

type LeftText = {
  answer: object;
  /** What to note until somebody has seen it. */
  half: HalfText;
  /** The errand by whose name windows are told, if that is not the one that has written it. */
  errand: string | undefined;
};

type HalfKind<Place, Half> = {
  /** Stores the beginning of a text, and answers where it lies now. Missing where the window does that which takes the answer. */
  store?(place: Place, half: string): Promise<Place>;
  /** Answers as for a whole text. `problem` is why it broke off; there is none where the user has stopped it. */
  answer(place: Place, half: string, problem?: string): Promise<Half>;
  /** Whether the place was deleted since, for who does not find out by storing or answering. */
  isGone?(place: Place): Promise<boolean>;
  /** The errand by whose name windows ask where the text lies, if others write such texts too. */
  nameErrand?(place: Place): string;
};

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
  const kinds = new Map<string, HalfKind<unknown, object>>();

  /** For a feature's texts. Answers how to have one written, which gives the whole answer or that for the half. */
  function keepHalves<Place, Half extends object>(kind: string, texts: HalfKind<Place, Half>) {
    // Each kind gets the places that it has given.
    kinds.set(kind, texts);
    return async function write<Whole extends object>(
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
      const written = await writeWhole(onText).catch(async (error: unknown) => {
        const half = signal.aborted || isBrokenOff(error) ? readHalf(words) : '';
        if (!half) throw error;
        const stored = texts.store ? await texts.store(place, half) : place;
        return texts.answer(stored, half, signal.aborted ? undefined : errorMessage(error));
      });
      if (!texts.store && tellWords) noteHalf?.({ kind, place, answer: written });
      return written;
    };
  }

  /** For what an earlier run has left. Null where there is nothing in it, or nowhere to put it. */
  async function storeLeft(left: HalfText): Promise<LeftText | null> {
    const texts = kinds.get(left.kind);
    if (!texts || (await texts.isGone?.(left.place))) return null;
    let { place, answer } = left;
    if (left.words !== undefined) {
      const words = readHalf(left.words);
      if (!words) return null;
      if (texts.store) place = await texts.store(place, words);
      else answer = await texts.answer(place, words, CLOSED);
    }
    return {
      answer: answer ?? (await texts.answer(place, '', HALF_KEPT)),
      half: { kind: left.kind, place, answer },
      errand: texts.nameErrand?.(place),
    };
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
