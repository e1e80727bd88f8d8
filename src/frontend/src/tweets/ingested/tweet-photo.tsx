import { useState } from 'react';
import { withPageKey } from '#lib/server/page-key.js';
import { WebLink } from '#lib/ui/web-link.js';
import type { TweetMedium } from '#shared/imports/imported-tweets.js';

const LOOK = 'max-h-48 rounded-md border border-line';

/** The copy on this computer. X would learn from each request for its own when the user reads their tweets. */
export function TweetPhoto({ photo: { url, localPath, altText } }: { photo: TweetMedium }) {
  const [isMissing, setIsMissing] = useState(false);
  // A profile may have come from another system.
  const name = localPath?.split(/[/\\]/).at(-1);
  if (!name || isMissing) {
    const label = altText ? `Photo: ${altText}` : 'Photo';
    return (
      <p className="text-ink-faint text-sm">
        {url ? <WebLink address={url}>{`${label} (on X)`}</WebLink> : `${label} (no longer on this computer)`}
      </p>
    );
  }
  const src = withPageKey(`/api/imports/twitter/picture?${new URLSearchParams({ name })}`);
  const onError = () => setIsMissing(true);
  // X keeps animated pictures as videos.
  if (/\.mp4$/i.test(name)) {
    return (
      <video src={src} title={altText ?? undefined} controls loop muted onError={onError} className={LOOK} />
    );
  }
  const image = <img src={src} alt={altText ?? ''} loading="lazy" onError={onError} className={LOOK} />;
  if (!url) return image;
  return (
    <a href={url} target="_blank" rel="noopener noreferrer" title={altText || 'Open original'}>
      {image}
    </a>
  );
}
