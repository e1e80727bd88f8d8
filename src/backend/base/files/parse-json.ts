/** For files that people write as well: some editors of Windows put a mark before the text, which JSON does not allow. */
export function parseJson(text: string): unknown {
  return JSON.parse(text.replace(/^\uFEFF/, ''));
}
