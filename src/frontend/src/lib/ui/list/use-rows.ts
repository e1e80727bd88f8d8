import { defaultRangeExtractor, useVirtualizer, type VirtualItem } from '@tanstack/react-virtual';
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';

/** Where the user left each list, by its name, for as long as the window is open. */
const places = new Map<string, { offset: number; measured: VirtualItem[]; cursor: number }>();

type RowsOptions = {
  keys: readonly string[];
  /** The row whose item is open. When another one opens, the list scrolls to its row. */
  openKey: string | null;
  /** What a row is likely to measure; the real height is taken from the page. */
  rowHeight: number;
  name?: string;
  /** What the rows were chosen by. With another query the list begins at its top. */
  query?: string;
};

export type Rows = ReturnType<typeof useRows>;

/**
 * The rows of a list or tree of any length, of which only those in sight exist, and the one that the arrow keys stand
 * on. The focus stays on the scrolling element: a row would take it along when it scrolls away or is deleted.
 */
export function useRows({ keys, openKey, rowHeight, name, query }: RowsOptions) {
  const scroller = useRef<HTMLDivElement>(null);
  const [cursorKey, setCursorKey] = useState(openKey);
  const [lastPlace] = useState(() => (name ? places.get(name) : undefined));
  const lastIndex = useRef(lastPlace?.cursor ?? 0);
  const found = cursorKey === null ? -1 : keys.indexOf(cursorKey);
  // Where its row is gone, the cursor stands on the one that took its place.
  const cursor = found >= 0 ? found : Math.min(lastIndex.current, keys.length - 1);
  useEffect(() => {
    lastIndex.current = Math.max(cursor, 0);
  }, [cursor]);

  // With a new function at each render, the places of all rows would be worked out again.
  const getItemKey = useCallback((index: number) => keys[index]!, [keys]);
  const virtualizer = useVirtualizer({
    count: keys.length,
    getScrollElement: () => scroller.current,
    estimateSize: () => rowHeight,
    getItemKey,
    initialOffset: lastPlace?.offset,
    initialMeasurementsCache: lastPlace?.measured,
    overscan: 8,
    rangeExtractor: (range) => {
      const shown = defaultRangeExtractor(range);
      // Screen readers follow the cursor to an element that has to exist.
      return cursor < 0 || shown.includes(cursor) ? shown : [...shown, cursor].sort((a, b) => a - b);
    },
  });

  useLayoutEffect(() => {
    return () => {
      if (!name) return;
      places.set(name, {
        offset: virtualizer.scrollOffset ?? 0,
        measured: virtualizer.takeSnapshot(),
        cursor: lastIndex.current,
      });
    };
  }, [name, virtualizer]);

  /**
   * Puts the cursor on a row without scrolling to it: a row under the pointer must not move away before the button is
   * released.
   */
  const standOn = (index: number) => {
    lastIndex.current = index;
    setCursorKey(keys[index] ?? null);
  };
  const moveTo = (index: number) => {
    standOn(index);
    virtualizer.scrollToIndex(index);
  };

  const shownQuery = useRef(query);
  useEffect(() => {
    if (shownQuery.current === query) return;
    shownQuery.current = query;
    lastIndex.current = 0;
    setCursorKey(null);
    virtualizer.scrollToOffset(0);
  }, [query, virtualizer]);

  const openIndex = openKey === null ? -1 : keys.indexOf(openKey);
  const isOpenListed = openIndex >= 0;
  // Rows that were opened from this list, which does not scroll to them: an item may take a while to open, and the
  // cursor is long elsewhere by then. A list that comes back also stays where it was left.
  const [openedHere] = useState(() => new Set(lastPlace && [openKey]));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list goes there once, not whenever rows come and go
  useEffect(() => {
    if (isOpenListed && !openedHere.delete(openKey)) moveTo(openIndex);
  }, [openKey, isOpenListed]);

  /** Called before a row is opened from this list, which then stays where it is. */
  const expectOpen = (index: number) => {
    if (keys[index] !== openKey) openedHere.add(keys[index]!);
  };

  /** The row that a key leads to, null for keys that lead nowhere. */
  const targetOf = (key: string): number | null => {
    const page = Math.max(Math.floor((scroller.current?.clientHeight ?? 0) / rowHeight) - 1, 1);
    const targets: Record<string, number> = {
      ArrowDown: cursor + 1,
      ArrowUp: cursor - 1,
      PageDown: cursor + page,
      PageUp: cursor - page,
      Home: 0,
      End: keys.length - 1,
    };
    const target = Object.hasOwn(targets, key) ? targets[key]! : null;
    return target === null || keys.length === 0 ? null : Math.min(Math.max(target, 0), keys.length - 1);
  };

  return { scroller, virtualizer, cursor, standOn, moveTo, expectOpen, targetOf };
}
