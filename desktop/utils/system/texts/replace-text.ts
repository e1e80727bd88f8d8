import { createHash } from 'node:crypto';
import { Refusal } from '../http/refusal.js';

/** A long text on its way into the place of the stored one. */
export type TextChange = {
  stored: string;
  next: string;
  /** The text, or its hash, on which the new one was written. Whoever gives none replaces whatever there is. */
  base?: string;
  /** A model has written the new one: the user is to get back behind it, though it knew the stored one. */
  isRewritten?: boolean;
};

/** Somebody else has changed the text since. Whoever wrote the new one puts the two together, and saves again. */
export class TextChangedError extends Refusal {
  constructor() {
    super(409, 'The text has been changed meanwhile');
  }
}

/**
 * Every long text that may be written in two places passes here before it is replaced. Throws a `TextChangedError` where
 * the new one does not know the stored one; answers whether a history must keep that, as it cannot be typed back.
 */
export function isKeptWhenReplaced({ stored, next, base, isRewritten }: TextChange): boolean {
  // The same text again comes from a save whose first answer was lost.
  if (stored === next) return false;
  if (base !== undefined && base !== stored && base !== hashOf(stored)) throw new TextChangedError();
  const length = measure(stored);
  return length > 0 && (base === undefined || Boolean(isRewritten) || measure(next) < length / 2);
}

/** Also for what an editor makes of no text. */
export function isBlank(text: string): boolean {
  return measure(text) === 0;
}

/** How much there is to read. */
function measure(text: string): number {
  return text.replace(/<[^<>]*>|&nbsp;/g, '').trim().length;
}

function hashOf(text: string): string {
  return createHash('sha256').update(text).digest('hex');
}
