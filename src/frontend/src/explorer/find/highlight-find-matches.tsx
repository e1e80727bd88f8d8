import type { ReactNode } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import { listFindMarks } from './find-matches.js';

/** By this class the find bar knows the mark that it has come to. */
export const CURRENT_MARK = 'content-find-current';
export const CURRENT_LOOK = [CURRENT_MARK, 'bg-sun', 'text-on-sun', 'outline-2', 'outline-sun'];

/** The text with marks on what is looked for. `current` counts the marks from 1. */
export function highlightFindMatches(text: string, term: string, current: number): ReactNode {
  const marks = listFindMarks(text, term);
  if (marks.length === 0) return text;
  let end = 0;
  const pieces = marks.flatMap((mark, index) => {
    const before = text.slice(end, mark.start);
    end = mark.end;
    return [
      before,
      <mark
        key={mark.start}
        className={classNames(
          'content-find-highlight rounded-[2px]',
          index + 1 === current ? CURRENT_LOOK.join(' ') : 'bg-sun/25 text-inherit',
        )}
      >
        {text.slice(mark.start, mark.end)}
      </mark>,
    ];
  });
  return [...pieces, text.slice(end)];
}
