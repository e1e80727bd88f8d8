/** Puts `replacement` for a word or name, in capitals or not, but never within another word: "Tim" stays in "time". */
export function replaceWord(text: string, word: string, replacement: string): string {
  const literal = word.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
  const pattern = new RegExp(`(?<![\\p{L}\\p{N}])${literal}(?![\\p{L}\\p{N}])`, 'giu');
  return text.replace(pattern, () => replacement);
}
