import { useEffect, useLayoutEffect, useRef } from 'react';

const NEAR_PX = 24;

/**
 * For texts that grow at their end, such as logs and conversations: the scrolling element with this ref and handler
 * follows the newest lines, unless the reader has scrolled back. An element within it with `contentRef` is followed
 * also when it grows by itself, as when pictures arrive.
 */
export function useStickToEnd<T extends HTMLElement>(content: unknown) {
  const ref = useRef<T>(null);
  const contentRef = useRef<HTMLDivElement>(null);
  const isAtEnd = useRef(true);
  const lastTop = useRef(0);
  const follow = () => {
    if (!isAtEnd.current || !ref.current) return;
    ref.current.scrollTop = ref.current.scrollHeight;
    lastTop.current = ref.current.scrollTop;
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: new content is what it follows
  useLayoutEffect(follow, [content]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it always does the same
  useEffect(() => {
    // An element that shrinks keeps its first lines in sight, not its last.
    const observer = new ResizeObserver(follow);
    observer.observe(ref.current!);
    if (contentRef.current) observer.observe(contentRef.current);
    return () => observer.disconnect();
  }, []);
  const onScroll = () => {
    const { scrollHeight, scrollTop, clientHeight } = ref.current!;
    const isNear = scrollHeight - scrollTop - clientHeight < NEAR_PX;
    // This comes late: there may be more by now, and the end farther away, though nobody has scrolled back.
    isAtEnd.current = isNear || (isAtEnd.current && scrollTop >= lastTop.current);
    lastTop.current = scrollTop;
  };
  return { ref, contentRef, onScroll };
}
