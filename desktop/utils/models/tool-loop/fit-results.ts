import { shortenText } from '#shared/texts/cut-text.js';
import { contentToText } from '../chat/chat-messages.js';
import type { CallOutcome } from './call-runner.js';

/** In letters, of a single result. */
const MAX_RESULT_LENGTH = 60_000;

/** Of all results of one answer together. It leaves a model of the usual size room to go on. */
const MAX_ROUND_LENGTH = 240_000;

/** Shortens what is too long for the model: a provider refuses the whole conversation over one large file. */
export function fitResults(outcomes: CallOutcome[], maxLength = MAX_RESULT_LENGTH): CallOutcome[] {
  const texts = outcomes.map(({ result }) => contentToText(result));
  const length = Math.min(maxLength, shareRoom(texts.map((text) => text.length)));
  return outcomes.map((outcome, index) => {
    const text = texts[index]!;
    return text.length > length
      ? { ...outcome, result: shortenText(text, length, describeCut(text.length)) }
      : outcome;
  });
}

/** How long each may be so that all find room. What the short ones leave, the long ones get. */
function shareRoom(lengths: number[]): number {
  let room = MAX_ROUND_LENGTH;
  for (const [index, length] of lengths.toSorted((a, b) => a - b).entries()) {
    const share = Math.floor(room / (lengths.length - index));
    if (length > share) return share;
    room -= length;
  }
  return Number.POSITIVE_INFINITY;
}

function describeCut(length: number): string {
  return `\n\n[The result goes on: it has ${length} characters. Ask for the part of it that you need.]`;
}
