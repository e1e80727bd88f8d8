/** "Claude, GPT, or Gemini". */
export function anyOf(names: readonly string[]): string {
  return new Intl.ListFormat('en-US', { type: 'disjunction' }).format(names);
}
