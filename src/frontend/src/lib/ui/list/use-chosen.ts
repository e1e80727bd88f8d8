import { useState } from 'react';

/**
 * What is open beside a list: the item that the user has chosen, for as long as it is listed, else the first. So what a search
 * leaves out never stands beside its results. Where the chosen one is deleted, the next one takes its place.
 */
export function useChosen<Item>(
  items: readonly Item[],
  keyOf: (item: Item) => string,
  startKey: string | null = null,
) {
  const [key, setKey] = useState(startKey);
  const [isAsked, setIsAsked] = useState(true);
  const [isListOnly, setIsListOnly] = useState(false);
  const place = items.findIndex((item) => keyOf(item) === key);
  const [last, setLast] = useState({ place, count: items.length });
  if (last.place !== place || last.count !== items.length) {
    setLast({ place, count: items.length });
    const next = items[Math.min(last.place, items.length - 1)];
    // One item less means that the chosen one was deleted. A search leaves out more than one, as a rule.
    if (next && place < 0 && items.length === last.count - 1) {
      setKey(keyOf(next));
      setIsAsked(false);
    }
  }
  const chosen = items[place];
  return {
    shown: chosen ?? (isListOnly ? null : (items[0] ?? null)),
    isUnasked: !chosen || !isAsked,
    choose: (next: string) => {
      setKey(next);
      setIsAsked(true);
    },
    chooseFirst: () => {
      setKey(null);
      setIsListOnly(false);
    },
    close: () => {
      setKey(null);
      setIsListOnly(true);
    },
  };
}
