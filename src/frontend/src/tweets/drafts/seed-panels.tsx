/*
 * Shows what a draft was written from, with one panel for each seed that is present: a tweet, a
 * news topic or a source. The three checks are independent, so a draft with two seeds gets two
 * panels and one without seeds gets an empty fragment. The panels share one frame, which takes a
 * key for the colour of its edge, the text to quote and a caption as its children.
 */
import type { ReactNode } from 'react';
import { WebLink } from '#lib/ui/web-link.js';
import { formatShortMonth } from '#lib/words/format-times.js';
import type { TweetDraftSeeds } from '#shared/writing/tweet-drafts.js';

/**
 * The keys are also the type of a panel's edge, so a new kind of seed needs an entry here before
 * it compiles. The class names are written out whole because Tailwind finds them by scanning the
 * source text.
 */
const EDGES = {
  trending: 'border-l-teal-400',
  own: 'border-l-rose',
  news: 'border-l-info',
  source: 'border-l-sun',
};

/** What the draft was written from. */
export function SeedPanels({ seeds: { seedTweet, newsTopic, source } }: { seeds: TweetDraftSeeds }) {
  return (
    <>
      {seedTweet && (
        <Panel edge={seedTweet.isTrending ? 'trending' : 'own'} quote={seedTweet.text}>
          <SeedTweetOrigin tweet={seedTweet} />
          {seedTweet.media && (
            <span title={seedTweet.media.altText || 'Lumora saw the attached image during drafting'}>
              {' '}
              · +image
            </span>
          )}
        </Panel>
      )}
      {newsTopic && (
        <Panel edge="news" quote={newsTopic.whyItMatters}>
          Seeded from news story · {newsTopic.title}
        </Panel>
      )}
      {source && (
        <Panel edge="source" quote={source.contentPreview}>
          From source [{source.type === 'tweet_url' ? 'tweet' : source.type}]
          {source.label && ` · ${source.label}`}
          {source.sourceUrl && (
            <>
              {' '}
              · <WebLink address={source.sourceUrl}>{source.sourceUrl}</WebLink>
            </>
          )}
        </Panel>
      )}
    </>
  );
}

/**
 * The trend's title is shown only for a trending tweet and the date only for the user's own, so a
 * trending tweet with a timestamp still shows no date.
 */
function SeedTweetOrigin({ tweet }: { tweet: NonNullable<TweetDraftSeeds['seedTweet']> }) {
  const { isTrending, username, sourceTrendTitle, timestamp } = tweet;
  if (isTrending) {
    return (
      <>
        Seeded from trending tweet
        {username && ` · @${username}`}
        {sourceTrendTitle && ` · trend: ${sourceTrendTitle}`}
      </>
    );
  }
  return (
    <>
      Seeded from your tweet
      {timestamp && ` · ${formatShortMonth(timestamp)}`}
      {username && ` · @${username}`}
    </>
  );
}

type PanelProps = { edge: keyof typeof EDGES; quote: string; children: ReactNode };

/**
 * An empty quote leaves out the second paragraph, as otherwise a bare pair of quotation marks
 * would stand there.
 */
function Panel({ edge, quote, children }: PanelProps) {
  return (
    <div className={`rounded-md border border-line border-l-2 bg-ground px-3 py-2 ${EDGES[edge]}`}>
      <p className="break-words text-ink-faint text-xs">{children}</p>
      {quote && <p className="mt-1 line-clamp-2 text-ink-soft text-sm italic">"{quote}"</p>}
    </div>
  );
}
