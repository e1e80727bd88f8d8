import { useLayoutEffect, useRef, useState } from 'react';
import { linkAddresses } from '#lib/markdown/inline-markdown.js';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { toPlainText } from '#shared/markdown/plain-text.js';
import { listFindMarks, MIN_TERM_LENGTH } from '../find/find-matches.js';
import { CURRENT_LOOK, highlightFindMatches } from '../find/highlight-find-matches.js';

type RecordTextProps = {
  text: string;
  /** Somebody has typed it, so that it has no form but its lines. */
  isTyped?: boolean;
  findTerm: string;
  currentMatch: number;
};

/** A text with its form, and marks on what the user looks for. */
export function RecordText({ text, isTyped, findTerm, currentMatch }: RecordTextProps) {
  const term = findTerm.trim().length < MIN_TERM_LENGTH ? undefined : findTerm;
  // What is bold or leads elsewhere cannot be marked. Then the text stands without its form, so that no place is missed.
  const [unmarked, setUnmarked] = useState<string>();
  if (isTyped && !term) return <p className="whitespace-pre-wrap break-words">{linkAddresses(text)}</p>;
  if (term && (isTyped || term === unmarked)) {
    return (
      <p className="whitespace-pre-wrap break-words">
        {highlightFindMatches(isTyped ? text : toPlainText(text), term, currentMatch)}
      </p>
    );
  }
  return <MarkedText {...{ text, term, currentMatch }} onUnmarked={() => setUnmarked(term)} />;
}

type MarkedTextProps = {
  text: string;
  term: string | undefined;
  currentMatch: number;
  onUnmarked: () => void;
};

function MarkedText({ text, term, currentMatch, onUnmarked }: MarkedTextProps) {
  const frame = useRef<HTMLDivElement>(null);
  // Only the page knows which mark is the third: they are made deep within lists and tables.
  // biome-ignore lint/correctness/useExhaustiveDependencies: other texts and terms have other marks
  useLayoutEffect(() => {
    const marks = [...frame.current!.querySelectorAll('mark')];
    if (term && marks.length < listFindMarks(toPlainText(text), term).length) return onUnmarked();
    for (const [index, mark] of marks.entries()) {
      for (const look of CURRENT_LOOK) mark.classList.toggle(look, index + 1 === currentMatch);
    }
  }, [text, term, currentMatch]);
  return (
    <div ref={frame}>
      <MarkdownLite text={text} highlightTerm={term} />
    </div>
  );
}
