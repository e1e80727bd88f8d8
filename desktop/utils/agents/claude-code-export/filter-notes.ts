/*
 * Removes the sentences that touch an unwanted category from a text and keeps its lines otherwise.
 * `filterNotes` numbers the sentences, has the judge tag them and rebuilds each line from the
 * rest; if the judge rejects, so does it.
 */
import type { Classification } from './classify-keystones.js';

type Judge = (passages: { id: string; content: string }[]) => Promise<Classification>;

/** Lumora's notes tell of the user's life in passing, so they are judged sentence by sentence. */
export async function filterNotes(notes: string, unwanted: readonly string[], judge: Judge) {
  // Segments keep their trailing spaces, so joining them without a separator restores the line.
  const sentences = new Intl.Segmenter(undefined, { granularity: 'sentence' });
  const lines = notes.split('\n').map((line) => [...sentences.segment(line)].map(({ segment }) => segment));
  const passages = lines
    .flat()
    .filter((sentence) => sentence.trim())
    .map((content, index) => ({ id: `note-${index + 1}`, content }));
  const tags = await judge(passages);
  const isUnwanted = ({ id }: { id: string }) => (tags.get(id) ?? []).some((tag) => unwanted.includes(tag));
  const leftOut = new Set(passages.filter(isUnwanted).map(({ content }) => content));
  const kept = lines.map((line) =>
    line
      .filter((sentence) => !leftOut.has(sentence))
      .join('')
      .trimEnd(),
  );
  // Sentences were compared by text, so a repeated one disappears everywhere but counts once.
  return {
    notes: kept
      .join('\n')
      .replace(/\n{3,}/g, '\n\n')
      .trim(),
    leftOut: leftOut.size,
  };
}
