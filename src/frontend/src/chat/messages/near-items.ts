import { type RefObject, useEffect, useRef, useState } from 'react';

const NEAR = '1500px 0px';

/** Calls `onNear` once, when the item first comes near to what is on the screen. Returns what ends the watch. */
export type WatchItem = (item: Element, onNear: () => void) => () => void;

/** Watches the items of a scrolling element. */
export function useItemWatch(scroller: RefObject<HTMLElement | null>): WatchItem {
  const [watch] = useState(() => createItemWatch(scroller));
  return watch;
}

function createItemWatch(scroller: RefObject<HTMLElement | null>): WatchItem {
  const waiting = new Map<Element, () => void>();
  let observer: IntersectionObserver | undefined;

  return (item, onNear) => {
    observer ??= new IntersectionObserver(
      (entries) => {
        for (const { target, isIntersecting } of entries) if (isIntersecting) waiting.get(target)?.();
      },
      { root: scroller.current, rootMargin: NEAR },
    );
    waiting.set(item, onNear);
    observer.observe(item);
    return () => {
      waiting.delete(item);
      observer?.unobserve(item);
    };
  };
}

/** Whether an item is or has been near to what is on the screen. */
export function useIsNear<Item extends Element>(watch: WatchItem, isNearAtFirst: boolean) {
  const ref = useRef<Item>(null);
  const [isNear, setIsNear] = useState(isNearAtFirst);
  useEffect(() => (isNear ? undefined : watch(ref.current!, () => setIsNear(true))), [watch, isNear]);
  return { ref, isNear };
}
