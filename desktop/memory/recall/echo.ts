const MIN_WORD_LENGTH = 4;
const ECHO_SHARE = 0.7;

/** Tells the memories that only repeat a message, such as an earlier turn with the same question. */
export function createEchoTest(message: string): (text: string) => boolean {
  const messageWords = significantWords(message);
  return (text) => {
    const words = significantWords(text);
    const smaller = Math.min(words.size, messageWords.size);
    if (smaller === 0) return false;
    const shared = [...words].filter((word) => messageWords.has(word)).length;
    return shared / smaller >= ECHO_SHARE;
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
