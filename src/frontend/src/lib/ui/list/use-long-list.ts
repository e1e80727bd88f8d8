import { defaultRangeExtractor, useVirtualizer } from '@tanstack/react-virtual';
import { isValidElement, type ReactNode, useCallback, useLayoutEffect, useRef, useState } from 'react';

/** Shorter lists are there as a whole, so that the browser's own search finds everything in them. */
const LONG = 60;
/** What a row is likely to measure; the real height is taken from the page. */
const ROW_HEIGHT = 56;
const AHEAD = 12;

/**
 * Which rows of a list exist that scrolls with its screen. The room of the others is left free above and below them. A row
 * that has the focus stays, with those on the way to it: somebody may be typing in it.
 */
export function useLongList(rows: readonly ReactNode[]) {
  const count = rows.length;
  const list = useRef<HTMLUListElement>(null);
  const [top, setTop] = useState(0);
  const isLong = count > LONG;
  const virtualizer = useVirtualizer({
    count,
    enabled: isLong,
    getScrollElement: () => findScroller(list.current),
    estimateSize: () => ROW_HEIGHT,
    getItemKey: (index) => (isValidElement(rows[index]) && rows[index].key) || index,
    scrollMargin: top,
    overscan: AHEAD,
    rangeExtractor(range) {
      const shown = defaultRangeExtractor(range);
      const focused = findFocusedRow(list.current);
      if (focused === null || focused >= count) return shown;
      const [first, last] = [Math.min(focused, shown[0]!), Math.max(focused, shown.at(-1)!)];
      return Array.from({ length: last - first + 1 }, (_, place) => first + place);
    },
  });
  const shown = isLong ? virtualizer.getVirtualItems() : [];
  const [first, last] = [shown[0], shown.at(-1)];

  useLayoutEffect(() => {
    const { current } = list;
    const scroller = isLong && findScroller(current);
    if (!current || !scroller) return;
    const distance = current.getBoundingClientRect().top - scroller.getBoundingClientRect().top;
    setTop(Math.round(distance + scroller.scrollTop));
    for (const [place, row] of [...current.children].entries()) {
      const index = (first?.index ?? 0) + place;
      row.setAttribute('data-index', String(index));
      row.setAttribute('aria-posinset', String(index + 1));
      row.setAttribute('aria-setsize', String(count));
      virtualizer.measureElement(row);
    }
    // Forgets the rows that are gone.
    virtualizer.measureElement(null);
  });

  const scrollTo = useCallback(
    (index: number) => virtualizer.scrollToIndex(index, { align: 'start' }),
    [virtualizer],
  );

  if (!isLong) return { list, scrollTo, start: 0, end: count };
  return {
    list,
    scrollTo,
    start: first?.index ?? 0,
    end: last ? last.index + 1 : 0,
    style: {
      paddingTop: first ? first.start - top : 0,
      paddingBottom: last ? virtualizer.getTotalSize() - (last.end - top) : virtualizer.getTotalSize(),
    },
  };
}

function findScroller(element: HTMLElement | null): HTMLElement | null {
  const parent = element?.parentElement ?? null;
  if (!parent || /auto|scroll/.test(getComputedStyle(parent).overflowY)) return parent;
  return findScroller(parent);
}

function findFocusedRow(list: HTMLElement | null): number | null {
  const row = list?.contains(document.activeElement) && document.activeElement?.closest('[data-index]');
  return row && row.parentElement === list ? Number(row.getAttribute('data-index')) : null;
}
