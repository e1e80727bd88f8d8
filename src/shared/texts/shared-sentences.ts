/** The sentences of a text without their punctuation, which an editor writes otherwise than a model. */
export function readSentences(text: string): Set<string> {
  const sentences = text
    .replace(/<[^<>]*>/g, '\n')
    .toLowerCase()
    .split(/[.!?:;。！？\n]+/)
    .map((sentence) => sentence.replace(/[^\p{L}\p{M}\p{N}]+/gu, ' ').trim());
  return new Set(sentences.filter(Boolean));
}

/**
 * Which part of these sentences also stands in the other text, from 0 to 1. Without any sentences it is 1, since none
 * is missing.
 */
export function measureShared(sentences: ReadonlySet<string>, other: ReadonlySet<string>): number {
  if (sentences.size === 0) return 1;
  return [...sentences].filter((sentence) => other.has(sentence)).length / sentences.size;
}
