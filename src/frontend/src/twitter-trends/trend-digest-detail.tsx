/*
 * Shows one digest of trends: first the facts of its scan, then a card for each trend with the
 * tweets behind it. The caller supplies the digest and the loading flag, and nothing is fetched or
 * kept here. An empty digest still shows its facts, with a notice in place of the cards.
 */
import type { Trend, TrendDigest } from '../../../shared/twitter-trends.js';
import { DigestFacts, FoundItems, RelatedInterests } from '../lib/digests/digest-facts.js';
import { DigestLayout } from '../lib/digests/digest-layout.js';
import { countOf } from '../lib/digests/format-digest.js';
import { Card } from '../lib/ui/card.js';
import { EmptyState, LoadingState } from '../lib/ui/states.js';
import { TrendTweetCard } from './trend-tweet-card.js';

type TrendDigestDetailProps = {
  /** Null while there is none to show. */
  digest: TrendDigest | null;
  isLoading: boolean;
};

export function TrendDigestDetail({ digest, isLoading }: TrendDigestDetailProps) {
  // Loading goes first, so a digest that is already at hand is hidden while another is on its way.
  // Without loading, null leaves the place blank.
  if (isLoading) return <LoadingState label="Loading digest…" />;
  if (!digest) return null;
  // The defaults stand in for undefined fields: an absent snapshot then counts as 0 interests, and
  // absent trends lead to the empty state.
  const { interestsSnapshot = [], trends = [] } = digest;
  return (
    <>
      <DigestFacts model={digest.model} directive={digest.directive}>
        <FoundItems
          noun="tweet"
          found={digest.rawTweetsCount}
          fresh={digest.freshTweetsCount}
          known={digest.skippedDuplicates}
        />
        <span>{countOf(digest.readsConsumed, 'Twitter read')}</span>
        <span>{countOf(interestsSnapshot.length, 'interest')}</span>
      </DigestFacts>
      <DigestLayout overview={digest.lumoraOverview}>
        {trends.length === 0 && <EmptyState title="This digest contains no trends." />}
        {trends.map((trend) => (
          <TrendCard key={trend.title} trend={trend} />
        ))}
      </DigestLayout>
    </>
  );
}

/**
 * The reason is left out when it is empty. Tweets are keyed by their id and the cards themselves
 * by title, so titles have to differ within one digest.
 */
function TrendCard({ trend }: { trend: Trend }) {
  const { title, whyItMatters, relatedInterests, tweets } = trend;
  return (
    <Card label={title}>
      <div className="flex flex-col gap-3">
        <h2 className="font-semibold text-lg">{title}</h2>
        {whyItMatters && <p className="text-ink-soft">{whyItMatters}</p>}
        <RelatedInterests titles={relatedInterests} />
        {tweets.map((tweet) => (
          <TrendTweetCard key={tweet.tweetId} tweet={tweet} />
        ))}
      </div>
    </Card>
  );
}
