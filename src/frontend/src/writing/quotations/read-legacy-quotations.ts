/** In characters: anything shorter is no quotation. */
const SHORTEST = 10;

/** "A: …" or "A (CEO): …", with the answer in that line or below it. */
const ANSWER = /^A[^\S\n]*(?:\([^)\n]*\)[^\S\n]*)?:\s*(.*)$/gm;
const IN_QUOTES = /[“„]([^“„”‟]+)[”‟]/g;
const NO_QUOTATION = /^(?:Q\d*:\s|all\s+quotes?\s+below)/i;

/**
 * The quotations in the free text of older pieces: the answers of an interview, else what stands in curly quotes, else
 * its paragraphs.
 */
export function readLegacyQuotations(text: string): string[] {
  const lines = text.replace(/\r\n?/g, '\n');
  const readings = [
    () => matchAll(lines, ANSWER).map((answer) => answer.trim().replace(/^["“„](.*?)["”‟]?$/, '$1')),
    () => matchAll(lines, IN_QUOTES),
    () => lines.split(/\n{2,}/),
  ];
  for (const read of readings) {
    const quotations = read()
      .map((quotation) => quotation.trim())
      .filter((quotation) => quotation.length >= SHORTEST && !NO_QUOTATION.test(quotation));
    if (quotations.length > 0) return [...new Set(quotations)];
  }
  return [];
}

function matchAll(text: string, pattern: RegExp): string[] {
  return [...text.matchAll(pattern)].map(([, words = '']) => words);
}
