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
  const follow = () => {
    if (isAtEnd.current && ref.current) ref.current.scrollTop = ref.current.scrollHeight;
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
    isAtEnd.current = scrollHeight - scrollTop - clientHeight < NEAR_PX;
  };
  return { ref, contentRef, onScroll };
}
