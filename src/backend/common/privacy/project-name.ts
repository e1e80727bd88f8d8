import { foldText } from '../words/fold-letters.js';

/** Of a path, the last folder. */
export function lastNameOf(path: string): string {
  return path.split(/[/\\]/).findLast(Boolean) ?? '';
}

/** "Tide tables" and "tide-tables" are one name. */
export function toProjectKey(name: string): string {
  return foldText(name).replace(/[^\p{L}\p{M}\p{N}]+/gu, '');
}
