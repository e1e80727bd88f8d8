import type { ReactNode } from 'react';

/** The text with marks on all that the pattern finds. The pattern needs the flag `g`. */
export function markWords(text: string, pattern: RegExp | null): ReactNode {
  if (!pattern) return text;
  let end = 0;
  const pieces: ReactNode[] = [];
  for (const { 0: found, index } of text.matchAll(pattern)) {
    pieces.push(
      text.slice(end, index),
      <mark key={index} className="rounded-[2px] bg-sun/25 text-inherit">
        {found}
      </mark>,
    );
    end = index + found.length;
  }
  return [...pieces, text.slice(end)];
}
