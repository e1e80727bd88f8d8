import { setImmediate } from 'node:timers/promises';
import { withoutEnd } from '#shared/texts/without-end.js';
import type { SourceItem, WritingPiece } from '#shared/writing/writing.js';

/** Names, figures and the words that carry a claim. Raised digits are no part of a figure: "1627³" has a note. */
const TELLING_WORD =
  /\p{Nd}[\p{Nd}.,:]*|\p{Lu}[\p{L}\p{M}]{2,}|[\p{L}\p{M}]{6,}|\p{Script=Han}{2}|\p{Script=Katakana}{2,}/gu;
/** Sentences and lines. Recorded talks may have neither. */
const PASSAGE = /(?:[^\n.!?。！？]|[.!?](?!["”’»]?(?:\s|$))){1,500}[.!?。！？]*["”’»]?/gu;
const GAP = '[…] ';

/** What long sources say about the things that the draft speaks of. Each may be as long as `maxLength`. */
export async function pickPassages(piece: WritingPiece, maxLength: number): Promise<SourceItem[]> {
  const wanted = readTellingWords(piece.draft);
  const sources: SourceItem[] = [];
  for (const source of piece.sources) {
    sources.push({ ...source, content: shortenSource(source.content ?? '', wanted, maxLength) });
    // Interviews are long, and others wait for the server.
    await setImmediate();
  }
  return sources;
}

function shortenSource(source: string, wanted: ReadonlySet<string>, maxLength: number): string {
  if (source.length <= maxLength) return source;
  const passages = Array.from(source.matchAll(PASSAGE), ([text], index) => {
    const shared = [...readTellingWords(text)].filter((word) => wanted.has(word));
    // Figures are what people get wrong: also those count which the draft has otherwise.
    return { text, index, score: shared.length * 2 + (/\p{Nd}/u.test(text) ? 1 : 0) };
  });
  const picked = new Set<number>();
  let length = 0;
  for (const { text, index } of passages.toSorted((a, b) => b.score - a.score || a.index - b.index)) {
    length += text.length + GAP.length;
    if (length > maxLength) break;
    picked.add(index);
  }
  return passages
    .filter(({ index }) => picked.has(index))
    .map(({ text, index }) => (index > 0 && !picked.has(index - 1) ? GAP : '') + text.trim())
    .join('\n');
}

function readTellingWords(text: string): Set<string> {
  return new Set(
    Array.from(text.matchAll(TELLING_WORD), ([word]) => withoutEnd(word.toLowerCase(), /[.,:]/)),
  );
}
