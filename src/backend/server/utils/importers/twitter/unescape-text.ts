const ESCAPES: Record<string, string> = { '&amp;': '&', '&lt;': '<', '&gt;': '>' };

/** X tells these three letters as a web page does, in archives and through its API. */
export function unescapeText(text: string): string {
  return text.replace(/&(?:amp|lt|gt);/g, (letter) => ESCAPES[letter]!);
}
