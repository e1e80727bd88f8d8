/*
 * Shows the media of a tweet as a small grid of thumbnails, each of which opens the tweet through
 * the caller's handler; nothing is played or enlarged here. Each thumbnail keeps track of its own
 * loading failure and then removes itself. Once all have done so, the grid is empty and hides as
 * well.
 */
import { Play } from 'lucide-react';
import { useState } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import { TWEET_SITE } from '#shared/news/tweet-page.js';
import type { TweetMedia } from '#shared/news/twitter-trends.js';

/**
 * Items beyond the fourth are left out, which keeps the grid to two rows of two.
 */
const MOST_SHOWN = 4;

type TweetMediaGridProps = { media: readonly TweetMedia[]; onOpen: () => void };

export function TweetMediaGrid({ media, onOpen }: TweetMediaGridProps) {
  // Judged by the media given, not by those that load: if one of two images fails, the other keeps
  // its half of the width and the lower height.
  const isSingle = media.length === 1;
  return (
    <div className={classNames('grid gap-1.5 empty:hidden', !isSingle && 'grid-cols-2')}>
      {media.slice(0, MOST_SHOWN).map((item) => (
        <Thumbnail
          key={item.url}
          item={item}
          className={isSingle ? 'max-h-80' : 'max-h-[200px]'}
          onOpen={onOpen}
        />
      ))}
    </div>
  );
}

type ThumbnailProps = { item: TweetMedia; className: string; onOpen: () => void };

/**
 * Whatever is not a photo gets the play mark, which lets clicks through to the button beneath it.
 */
function Thumbnail({ item: { type, url, altText }, className, onOpen }: ThumbnailProps) {
  // Held for each thumbnail, so one failure leaves the others alone. It is never reset; as the
  // grid keys thumbnails by address, an image with another address starts afresh.
  const [isBroken, setIsBroken] = useState(false);
  if (isBroken) return null;
  return (
    <button
      type="button"
      title={altText || `Open tweet on ${TWEET_SITE} to view media`}
      onClick={onOpen}
      className="relative overflow-hidden rounded-md border border-line bg-ground"
    >
      <img
        src={url}
        alt={altText}
        loading="lazy"
        referrerPolicy="no-referrer"
        onError={() => setIsBroken(true)}
        className={classNames('w-full object-cover', className)}
      />
      {type !== 'photo' && (
        <span className="pointer-events-none absolute inset-0 m-auto flex size-12 items-center justify-center rounded-full bg-black/60">
          <Play aria-label="Video" className="size-5 fill-ink text-ink" />
        </span>
      )}
    </button>
  );
}
