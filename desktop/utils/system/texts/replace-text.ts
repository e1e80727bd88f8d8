import { createHash } from 'node:crypto';
import { REPLACING } from '#shared/texts/known-base.js';
import { Refusal } from '../http/refusal.js';
import { type Cut, findCut, holdsCut } from './find-cut.js';

/** A long text on its way into the place of the stored one. */
export type TextChange = {
  stored: string;
  next: string;
  /**
   * The text, or its hash, on which the new one was written, or `REPLACING` and its hash. Whoever gives none replaces
   * whatever there is.
   */
  base?: string;
  /** A model has written the new one: the user is to get back behind it, though it knew the stored one. */
  isRewritten?: boolean;
};

/** What goes with a text that is replaced: all of it, or what was cut out of it. */
export type Loss = 'text' | Cut;

/** Somebody else has changed the text since. Whoever wrote the new one puts the two together, and saves again. */
export class TextChangedError extends Refusal {
  constructor() {
    super(409, 'The text has been changed meanwhile');
  }
}

/**
 * Every long text that may be written in two places passes here before it is replaced. Throws a `TextChangedError` where
 * the new one does not know the stored one; answers what a history must hold from then on, as nobody could type it again.
 */
export function findLoss({ stored, next, base, isRewritten }: TextChange): Loss | null {
  // The same text again comes from a save whose first answer was lost.
  if (stored === next) return null;
  const isReplaced = base === REPLACING + stored || base === REPLACING + hashOf(stored);
  const isKnown = base === undefined || isReplaced || base === stored || base === hashOf(stored);
  if (!isKnown) throw new TextChangedError();
  const length = measure(stored);
  if (length === 0) return null;
  if (base === undefined || isReplaced || isRewritten || measure(next) < length / 2) return 'text';
  return findCut(stored, next);
}

/** Whether an earlier text holds what goes. */
export function isHeld(loss: Loss, stored: string, earlier: readonly string[]): boolean {
  return earlier.some((text) => text === stored || (loss !== 'text' && holdsCut(text, loss)));
}

/** Also for what an editor makes of no text. */
export function isBlank(text: string): boolean {
  return measure(text) === 0;
}

/** How much there is to read or to see. */
function measure(text: string): number {
  return text.replace(/<(?!img\b)[^<>]*>|&nbsp;/gi, '').trim().length;
}

export function hashOf(text: string): string {
  return createHash('sha256').update(text).digest('hex');
}
