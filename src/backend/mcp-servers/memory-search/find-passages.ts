import { cutText, cutTextStart } from '#shared/texts/cut-text.js';

/** What stands before and after the words that were asked for. */
const SURROUNDINGS = 300;

/** Every place of a text that holds the query, in any case, with what stands around it; places near to each other are one. */
export function findPassages(text: string, query: string): string[] {
  const literal = query.replace(/[\\^$.*+?()[\]{}|/-]/g, '\\$&');
  const spans: { start: number; end: number }[] = [];
  for (const { index, 0: found } of text.matchAll(new RegExp(literal, 'gi'))) {
    const start = Math.max(0, index - SURROUNDINGS);
    const end = index + found.length + SURROUNDINGS;
    const last = spans.at(-1);
    if (last && start <= last.end) last.end = end;
    else spans.push({ start, end });
  }
  return spans.map(({ start, end }) => {
    const passage = cutTextStart(cutText(text, end), Math.min(end, text.length) - start);
    return `${start > 0 ? '…' : ''}${passage}${end < text.length ? '…' : ''}`;
  });
}
