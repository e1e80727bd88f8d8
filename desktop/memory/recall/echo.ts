const MIN_WORD_LENGTH = 4;
const ECHO_SHARE = 0.7;

/** Tells the memories that only repeat a message, such as the same question asked before. */
export function createEchoTest(message: string): (text: string) => boolean {
  const messageWords = significantWords(message);
  return (text) => {
    const words = significantWords(text);
    if (words.size === 0) return false;
    const shared = [...words].filter((word) => messageWords.has(word)).length;
    // Measured by the memory's words: the answer to a short question holds all words of the question, and more.
    // "The wifi password is heron" adds a single word to the question, which is the answer.
    return shared / words.size >= (text.includes('?') ? ECHO_SHARE : 1);
  };
}

function significantWords(text: string): Set<string> {
  const spoken = text
    .replace(/^\s*user:\s*/i, '')
    // Takes an open bracket along to the end: looking from each of many for its partner would take for ever.
    .replaceAll(/\[[^\]]*\]?/g, (mark) => (mark.endsWith(']') ? ' ' : mark));
  return new Set(
    spoken
      .toLowerCase()
      .split(/\s+/)
      .filter((word) => word.length >= MIN_WORD_LENGTH),
  );
}
