/**
 * The one form in which names are kept and compared. Where a Mac's disk, its archives or a phone write "ü" as a "u" and its
 * dots, two folders would look alike and be two.
 */
export function toNameForm(name: string): string {
  return name.normalize('NFC');
}

/** Whether people take two names for one: letter case makes no difference to them. */
export function isSameName(name: string, other: string): boolean {
  return toNameForm(name).toLowerCase() === toNameForm(other).toLowerCase();
}

/** What somebody calls something, for where marks such as ":" cannot stand. It keeps the letters of every language. */
export function withoutMarks(name: string): string {
  return toNameForm(name)
    .replace(/[^\p{L}\p{M}\p{N} _-]/gu, '')
    .trim();
}

/** What is left of a name in that of a file, which can hold no "?" and no ":". */
export function lettersOf(name: string): string {
  return toNameForm(name)
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, '');
}
