/*
 * Lays out one digest as a page: the first trend as the lead story, the others in a grid below it,
 * and the facts of the scan at the end. The list of digests is passed in ready-made and only put
 * in its place. Both kinds of story go through the same component, which differs in size and in
 * how it spreads the tweets.
 */
import type { ReactNode } from 'react';
import { DigestFacts, RelatedInterests } from '#lib/digests/digest-facts.js';
import { DigestLayout } from '#lib/digests/digest-layout.js';
import { classNames } from '#lib/ui/class-names.js';
import { EmptyState } from '#lib/ui/states.js';
import { countOf } from '#lib/words/count-of.js';
import type { Trend, TrendDigest, TrendTweet } from '#shared/news/twitter-trends.js';
import { TrendTweetCard } from './trend-tweet-card.js';

/** What one scan has found, with the tweets that tell it. */
export function TrendPage({ digest, list }: { digest: TrendDigest; list: ReactNode }) {
  // The order of the trends decides which one leads. With no trends, or none given, the lead is
  // undefined and the empty state takes its place.
  const [lead, ...others] = digest.trends ?? [];
  return (
    <DigestLayout
      overview={digest.lumoraOverview}
      lead={
        lead ? (
          <TrendStory trend={lead} digest={digest} isLead />
        ) : (
          <EmptyState title="This digest contains no trends." />
        )
      }
      list={list}
    >
      <div className="mb-8 grid @2xl:grid-cols-2 items-start gap-x-10 gap-y-8 empty:hidden">
        {others.map((trend) => (
          <TrendStory key={trend.id || trend.title} trend={trend} digest={digest} />
        ))}
      </div>
      <DigestFacts digest={digest} noun="tweet" found={digest.rawTweetsCount} fresh={digest.freshTweetsCount}>
        <span>{countOf(digest.readsConsumed, 'Twitter read')}</span>
      </DigestFacts>
    </DigestLayout>
  );
}

type TrendStoryProps = { trend: Trend; digest: TrendDigest; isLead?: boolean };

/**
 * The lead has larger text and two balanced columns of tweets. Any other story puts all its tweets
 * into one column, wrapped in an array so that the same markup serves both. A column can be empty,
 * for example the right one when there is a single tweet; hence the optional access in its key and
 * the class that hides it.
 */
function TrendStory({ trend, digest, isLead }: TrendStoryProps) {
  const { title, whyItMatters, relatedInterests, tweets } = trend;
  return (
    <article
      aria-label={title}
      className={classNames('flex flex-col gap-2', !isLead && 'border-line border-t pt-4')}
    >
      <RelatedInterests titles={relatedInterests} known={digest.interestsSnapshot} />
      <h2 className={classNames('text-balance font-semibold', isLead ? 'text-2xl' : 'text-lg')}>{title}</h2>
      {whyItMatters && (
        <p className={classNames('text-ink-soft', isLead && 'max-w-[70ch] text-lg')}>{whyItMatters}</p>
      )}
      <div className={classNames('mt-2 grid items-start gap-3', isLead && '@2xl:grid-cols-2')}>
        {(isLead ? fillColumns(tweets) : [tweets]).map((column) => (
          <div key={column[0]?.tweetId} className="flex min-w-0 flex-col gap-3 empty:hidden">
            {column.map((tweet) => (
              <TrendTweetCard key={tweet.tweetId} tweet={tweet} />
            ))}
          </div>
        ))}
      </div>
    </article>
  );
}

/** Two of about the same height: each tweet goes below the shorter one. */
function fillColumns(tweets: readonly TrendTweet[]): TrendTweet[][] {
  const left: TrendTweet[] = [];
  const right: TrendTweet[] = [];
  /** In lines, by which the left one is longer. */
  let lead = 0;
  for (const tweet of tweets) {
    const { text, media, quotedTweet } = tweet;
    // An estimate, not a measurement: 5 for any tweet, 1 for each 50 characters, 12 for media
    // however many there are, and 4 for a quoted tweet. A text of 100 characters with one photo
    // comes to 5 + 2 + 12 = 19.
    const lines = 5 + text.length / 50 + (media?.length ? 12 : 0) + (quotedTweet ? 4 : 0);
    // A tie goes left, so the first tweet does too. With tweets of 19, 7 and 7 lines the lead runs
    // 19, 12, 5: the first goes left and the next two right. Each column keeps the order of the
    // tweets.
    const isLeft = lead <= 0;
    (isLeft ? left : right).push(tweet);
    lead += isLeft ? lines : -lines;
  }
  return [left, right];
}
