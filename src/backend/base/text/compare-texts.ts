/** Sorts by plain character codes, as ISO times want it: much faster than by the rules of a language. */
export function compareTexts(a: string, b: string): number {
  return a < b ? -1 : Number(a > b);
}
