import { useCallback, useState } from 'react';
import type { MediaLibraryImage } from '#shared/projects/media-library.js';
import { MediaCard } from './media-card.js';

const STEP = 60;
/** How far below the window the next cards are made ready. */
const AHEAD = '0px 0px 1500px 0px';

type MediaGridProps = { images: MediaLibraryImage[]; onOpen: (image: MediaLibraryImage) => void };

/**
 * Rows of equal height, in which each picture is as wide as it is. Grows as the user scrolls: thousands of cards at once
 * would keep the window busy for seconds.
 */
export function MediaGrid({ images, onOpen }: MediaGridProps) {
  const [count, setCount] = useState(STEP);
  const watchEnd = useCallback((end: HTMLElement | null) => {
    if (!end) return;
    const observer = new IntersectionObserver(
      ([entry]) => entry?.isIntersecting && setCount((count) => count + STEP),
      { root: end.closest('main'), rootMargin: AHEAD },
    );
    observer.observe(end);
    return () => observer.disconnect();
  }, []);
  return (
    <div>
      <ul
        aria-label="Images"
        className="flex flex-wrap items-start gap-3 [--row-height:11.5rem] @4xl:[--row-height:14rem]"
      >
        {images.slice(0, count).map((image, place) => (
          <MediaCard
            key={`${image.projectId}/${image.filePath}`}
            image={image}
            isAmongFirst={place < STEP}
            onOpen={onOpen}
          />
        ))}
        {/* Takes what is left of the last row, whose pictures would fill it else. */}
        <li aria-hidden className="grow-[1000]" />
      </ul>
      {/* Another element for each step, since an end that stays in sight would not be reported again. */}
      {count < images.length && <div key={count} ref={watchEnd} className="h-px" />}
    </div>
  );
}
