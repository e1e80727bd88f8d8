import { foldAccents } from '#shared/texts/fold-text.js';

/** Of a path, the last folder. */
export function lastNameOf(path: string): string {
  return path.split(/[/\\]/).findLast(Boolean) ?? '';
}

/** "Tide tables" and "tide-tables" are one name; "C++" and "C#" are two, and so are two emoji. */
export function toProjectKey(name: string): string {
  const folded = foldAccents(name);
  const key = folded.replace(/[^\p{L}\p{M}\p{N}+#]+/gu, '');
  return /[\p{L}\p{N}]/u.test(key) ? key : folded.trim();
}
