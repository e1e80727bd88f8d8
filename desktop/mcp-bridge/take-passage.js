const MAX_LENGTH = 600;
/** So much stands before the first word that was asked for. */
const LEAD_LENGTH = 80;

/** Of a long text, the part that holds most of the query's words. */
export function takePassage(text, query) {
  if (text.length <= MAX_LENGTH) return text;
  const lowerCase = text.toLowerCase();
  const words = query.toLowerCase().match(/[\p{L}\p{N}]{3,}/gu) ?? [];
  const places = [...new Set(words)].flatMap((word) =>
    Array.from(lowerCase.matchAll(RegExp(word, 'g')), ({ index }) => ({ word, index })),
  );
  const countFrom = (start) =>
    new Set(
      places.flatMap(({ word, index }) =>
        index >= start && index < start + MAX_LENGTH - LEAD_LENGTH ? word : [],
      ),
    ).size;
  let best = { start: 0, count: 0 };
  for (const { index } of places.slice(0, 200)) {
    const count = countFrom(index);
    if (count > best.count) best = { start: index, count };
  }
  const start = Math.max(0, best.start - LEAD_LENGTH);
  const end = start + MAX_LENGTH;
  // Half of a letter outside the basic plane would reach the assistant as a question mark.
  const passage = text.slice(start, end).toWellFormed();
  return `${start > 0 ? '…' : ''}${passage}${end < text.length ? '…' : ''}`;
}
