import type { ReactNode } from 'react';
import { WebLink } from '#lib/ui/web-link.js';
import type { IngestedTweet } from '#shared/imports/imported-tweets.js';

const SHORT_LINK = /(https?:\/\/t\.co\/\w+)/;

/** The text with what its shortened links stand for. */
export function expandTweetLinks(text: string, urls: IngestedTweet['urls']): ReactNode[] {
  // The group in the pattern puts every link between the texts around it.
  return text.split(SHORT_LINK).map((piece, index) => {
    if (index % 2 === 0) return piece;
    const known = urls?.find(({ url }) => url === piece);
    return (
      // biome-ignore lint/suspicious/noArrayIndexKey: the pieces have no other identity
      <WebLink key={index} address={known?.expandedUrl || piece}>
        {known?.displayUrl || piece}
      </WebLink>
    );
  });
}
