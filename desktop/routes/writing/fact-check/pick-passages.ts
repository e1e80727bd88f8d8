import { setImmediate } from 'node:timers/promises';
import type { SourceItem, WritingPiece } from '#shared/writing/writing.js';

/** Names, figures and the long words carry a claim. */
const TELLING_WORD =
  /\p{Nd}+(?:[.,:]\p{Nd}+)*|\p{Lu}[\p{L}\p{M}]{2,}|[\p{L}\p{M}]{6,}|\p{Script=Han}{2}|\p{Script=Katakana}{2,}/gu;
const SENTENCE_END = /(?<=[.!?]["”’»]?\s)|(?<=[。！？\n])/u;
/** Recorded talks may have neither sentences nor lines. */
const PASSAGE = /.{1,500}/gsu;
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
  const passages = source
    .split(SENTENCE_END)
    .flatMap((sentence) => sentence.match(PASSAGE) ?? [])
    .map((text, place) => ({ text, place, score: scorePassage(text, wanted) }));
  const picked: typeof passages = [];
  let length = 0;
  for (const passage of passages.toSorted((a, b) => b.score - a.score)) {
    length += passage.text.length + GAP.length;
    if (length > maxLength) break;
    picked.push(passage);
  }
  picked.sort((a, b) => a.place - b.place);
  return picked
    .map(({ text, place }, index) => {
      const goesOn = place === 0 || picked[index - 1]?.place === place - 1;
      return (goesOn ? '' : GAP) + text.trim();
    })
    .join('\n');
}

function scorePassage(text: string, wanted: ReadonlySet<string>): number {
  const shared = [...readTellingWords(text)].filter((word) => wanted.has(word));
  // Figures are what people get wrong: also those count which the draft has otherwise.
  return shared.length * 2 + (/\p{Nd}/u.test(text) ? 1 : 0);
}

function readTellingWords(text: string): Set<string> {
  return new Set((text.match(TELLING_WORD) ?? []).map((word) => word.toLowerCase()));
}
