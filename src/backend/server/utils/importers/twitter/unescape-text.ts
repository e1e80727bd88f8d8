const ESCAPES: Record<string, string> = { '&amp;': '&', '&lt;': '<', '&gt;': '>' };

/** Archives hold these three letters as a web page does. */
export function unescapeText(text: string): string {
  return text.replace(/&(?:amp|lt|gt);/g, (letter) => ESCAPES[letter]!);
}
