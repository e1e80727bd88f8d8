const ALIKE = 0.6;

/** Whether most of the longer words of a note stand in one of the others, which then says much the same. */
export function isAlike(note: string, others: readonly string[]): boolean {
  const words = [...longWords(note)];
  return others.some((other) => {
    const known = longWords(other);
    return words.filter((word) => known.has(word)).length / (words.length || 1) > ALIKE;
  });
}

function longWords(text: string): Set<string> {
  const plain = text.toLowerCase().replace(/[^\p{L}\p{M}\p{N}\s]/gu, '');
  return new Set(plain.split(/\s+/).filter((word) => word.length > 3));
}
