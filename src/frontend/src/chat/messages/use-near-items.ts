import { type RefObject, useEffect, useState } from 'react';

const NEAR = '1500px 0px';

/**
 * Which items of a long list are or have been near to what is on the screen. Items bear their id as `data-id`; `count`
 * tells when there are more.
 */
export function useNearItems(scroller: RefObject<HTMLElement | null>, count: number): ReadonlySet<string> {
  const [near, setNear] = useState<ReadonlySet<string>>(new Set());

  // biome-ignore lint/correctness/useExhaustiveDependencies: new items are to be watched as well
  useEffect(() => {
    const observer = new IntersectionObserver(
      (entries) => {
        const arrived = entries.filter(({ isIntersecting }) => isIntersecting).map(({ target }) => target);
        if (arrived.length === 0) return;
        for (const item of arrived) observer.unobserve(item);
        setNear((known) => new Set([...known, ...arrived.map((item) => item.getAttribute('data-id')!)]));
      },
      { root: scroller.current, rootMargin: NEAR },
    );
    for (const item of scroller.current!.querySelectorAll('[data-id]')) observer.observe(item);
    return () => observer.disconnect();
  }, [scroller, count]);

  return near;
}
