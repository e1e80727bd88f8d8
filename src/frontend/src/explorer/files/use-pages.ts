import { useMemo, useState } from 'react';
import { listFindMarks } from '../find/find-matches.js';

type PagesOptions = {
  texts: readonly string[];
  pageSize: number;
  findTerm: string;
  /** Counts the marks of all texts, from 1. */
  currentMatch: number;
};

/** Divides texts into pages, and turns to the one with the current match. */
export function usePages({ texts, pageSize, findTerm, currentMatch }: PagesOptions) {
  const [page, setPage] = useState(1);
  /** How many marks stand before each text. */
  const marksBefore = useMemo(() => {
    let count = 0;
    return texts.map((text) => {
      const before = count;
      count += listFindMarks(text, findTerm).length;
      return before;
    });
  }, [texts, findTerm]);

  const match = `${currentMatch} ${findTerm}`;
  const [lastMatch, setLastMatch] = useState(match);
  if (match !== lastMatch) {
    setLastMatch(match);
    const place = marksBefore.findLastIndex((before) => before < currentMatch);
    if (place >= 0) setPage(1 + Math.floor(place / pageSize));
  }
  return {
    page,
    setPage,
    pageCount: Math.ceil(texts.length / pageSize),
    first: (page - 1) * pageSize,
    marksBefore,
  };
}
