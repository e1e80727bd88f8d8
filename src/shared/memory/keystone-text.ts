/**
 * The form in which keystones are stored and compared: typing the same fact with other quotation marks, spaces or
 * invisible characters does not make it another one.
 */
export function normalizeText(text: unknown): string {
  return (
    String(text ?? '')
      // Goes first: between a letter and its accent such a character would keep the two from being joined.
      .replaceAll(/[\u200B-\u200D\uFEFF]/g, '')
      .normalize('NFC')
      .replaceAll(/[\u201C\u201D]/g, '"')
      .replaceAll(/[\u2018\u2019]/g, "'")
      .replaceAll(/\s+/g, ' ')
      .trim()
  );
}
