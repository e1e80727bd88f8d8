import { useEffect, useMemo, useRef, useState } from 'react';
import { useLatest } from '#lib/ui/use-latest.js';
import { countFindMatches, MAX_MATCHES, MIN_TERM_LENGTH } from './find-matches.js';
import { CURRENT_MARK } from './highlight-find-matches.js';

const TYPING_PAUSE_MS = 300;
/** Until the marks are drawn. */
const SCROLL_DELAY_MS = 50;

export type FindListener = (term: string, current: number, total: number) => void;

type FindOptions = {
  content: string;
  onFind: FindListener;
  initialQuery?: string;
  /** Which of its places comes first, where the text has more of them. */
  initialMatch?: number;
};

/** What the find bar knows: whether it is open, what is typed, and which of how many matches is shown. */
export function useFind({ content, onFind, initialQuery = '', initialMatch = 1 }: FindOptions) {
  const [isOpen, setIsOpen] = useState(false);
  const [wasAskedFor, setWasAskedFor] = useState(false);
  const [text, setText] = useState('');
  const [term, setTerm] = useState('');
  const [current, setCurrent] = useState(0);
  const tell = useLatest(onFind);

  const lastInitial = useRef('');
  useEffect(() => {
    if (initialQuery.trim().length < MIN_TERM_LENGTH || initialQuery === lastInitial.current) return;
    lastInitial.current = initialQuery;
    setText(initialQuery);
    setIsOpen(true);
  }, [initialQuery]);

  useEffect(() => {
    if (text.trim().length < MIN_TERM_LENGTH) return setTerm('');
    const timer = setTimeout(() => setTerm(text), TYPING_PAUSE_MS);
    return () => clearTimeout(timer);
  }, [text]);

  const count = useMemo(() => countFindMatches(content, term), [content, term]);
  const total = Math.min(count, MAX_MATCHES);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text may hold the term as often
  useEffect(() => {
    const first = Math.min(count, term === initialQuery ? initialMatch : 1);
    setCurrent(first);
    tell.current(term, first, count);
  }, [content, term, count]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the first match of another term lies elsewhere
  useEffect(() => {
    if (current === 0) return;
    const timer = setTimeout(() => {
      const [mark] = document.getElementsByClassName(CURRENT_MARK);
      mark?.scrollIntoView({ behavior: 'smooth', block: 'center' });
    }, SCROLL_DELAY_MS);
    return () => clearTimeout(timer);
  }, [current, term, content]);

  /** Goes to the next match or the one before. After the last one comes the first. */
  function step(by: 1 | -1): void {
    if (total === 0) return;
    const next = ((current - 1 + by + total) % total) + 1;
    setCurrent(next);
    tell.current(term, next, total);
  }

  return {
    isOpen,
    text,
    current,
    total,
    /** Whether the user has opened the find bar, which takes the focus only then. */
    wasAskedFor,
    /** While the user types, the figures still belong to an earlier term. */
    isCounted: text === term,
    open: () => {
      setWasAskedFor(true);
      setIsOpen(true);
    },
    close: () => {
      setIsOpen(false);
      setText('');
    },
    setText,
    step,
  };
}
