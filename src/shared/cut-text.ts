/** Providers refuse a whole request over half a character, which a cut through an emoji leaves behind. */
export function cutText(text: string, length: number): string {
  return text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '');
}

/** The end of a text, which begins with a whole character. */
export function cutTextStart(text: string, length: number): string {
  return text.slice(Math.max(0, text.length - length)).replace(/^[\uDC00-\uDFFF]/, '');
}
