import { isReservedDeviceName } from './portable-file-name.js';
import { sumText } from './sum-text.js';

/** Letters, digits and emoji that rules for plain English names drop. */
const DROPPED = /[^\p{ASCII}\p{P}\p{Z}\p{C}]/u;
const HASH_LENGTH = 8;

/** Whether a rule for plain English names would make other titles the same as this one. */
export function losesLetters(title: string): boolean {
  return DROPPED.test(title.normalize('NFC'));
}

/**
 * A name for an id, a file or a folder that no other title gets, in whatever language it is. `rule` turns a title into a
 * name of plain letters, and answers an empty one when none are left. What it makes of English titles stays as it is; all
 * others get a short hash behind them.
 */
export function portableName(title: string, rule: (title: string) => string, maxLength = 120): string {
  const whole = title.normalize('NFC');
  const withoutAccents = whole.normalize('NFD').replace(/\p{M}/gu, '');
  const name = rule(withoutAccents).replace(/^[^a-z0-9]+/i, '');
  if (name && name.length <= maxLength && !losesLetters(whole) && !isReservedDeviceName(name)) return name;
  const start = name.slice(0, maxLength - HASH_LENGTH).replace(/[^a-z0-9]+$/i, '') || 'untitled';
  return `${start}-${sumText(whole.toLowerCase())}`;
}
