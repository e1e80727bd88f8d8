/** Without signs, as an editor writes the same text in others than a model. */
export function readSentences(text: string): Set<string> {
  const sentences = text
    .replace(/<[^<>]*>/g, '\n')
    .toLowerCase()
    .split(/[.!?:;。！？\n]+/)
    .map((sentence) => sentence.replace(/[^\p{L}\p{M}\p{N}]+/gu, ' ').trim());
  return new Set(sentences.filter(Boolean));
}

/** How many of these also stand in the other text, from 0 to 1. None at all are all there. */
export function measureShared(sentences: ReadonlySet<string>, other: ReadonlySet<string>): number {
  if (sentences.size === 0) return 1;
  return [...sentences].filter((sentence) => other.has(sentence)).length / sentences.size;
}
