/** About how much a text takes of a model's context: a token has about four letters. */
export function estimateTokens(text: string): number {
  return Math.ceil(text.length / 4);
}
