/*
 * Shows one digest as a page: the facts of its scan on top, then its overview and a card for each
 * story. `NewsDigestDetail` takes the digest apart and hands each `Story` the digest's date, which
 * goes on to the sources.
 */
import type { NewsDigest, NewsStory } from '../../../shared/news.js';
import { DigestFacts, FoundItems, RelatedInterests } from '../lib/digests/digest-facts.js';
import { DigestLayout } from '../lib/digests/digest-layout.js';
import { countOf } from '../lib/digests/format-digest.js';
import { Card } from '../lib/ui/card.js';
import { EmptyState, LoadingState } from '../lib/ui/states.js';
import { StorySource } from './story-source.js';

export function NewsDigestDetail({ digest, isLoading }: { digest: NewsDigest; isLoading: boolean }) {
  // Comes before the digest is read, so while loading none of its fields are touched.
  if (isLoading) return <LoadingState label="Loading digest…" />;
  // The defaults let a digest without these lists be shown: it counts no interests and gets the
  // empty state instead of failing at `length` or `map`.
  const { model, directive, interestsSnapshot = [], stories = [] } = digest;
  return (
    <>
      <DigestFacts model={model} directive={directive}>
        <FoundItems
          noun="article"
          found={digest.rawArticlesCount}
          fresh={digest.freshArticlesCount}
          known={digest.skippedDuplicates}
        />
        <span>{countOf(interestsSnapshot.length, 'interest')}</span>
      </DigestFacts>
      <DigestLayout overview={digest.lumoraOverview}>
        {stories.length === 0 && <EmptyState title="This digest contains no stories." />}
        {stories.map((story) => (
          <Story key={story.id} story={story} date={digest.date} />
        ))}
      </DigestLayout>
    </>
  );
}

function Story({ story, date }: { story: NewsStory; date: string }) {
  // Without sources the card still shows its text, above an empty list.
  const { title, whyItMatters, relatedInterests, sources = [] } = story;
  return (
    <Card label={title}>
      <div className="flex flex-col gap-3">
        <h2 className="font-semibold text-lg">{title}</h2>
        {whyItMatters && <p className="text-ink-soft">{whyItMatters}</p>}
        <RelatedInterests titles={relatedInterests} />
        <ul className="flex flex-col gap-2 border-line border-t pt-3">
          {sources.map((source, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the same page may stand in a story twice
            <StorySource key={index} source={source} date={date} />
          ))}
        </ul>
      </div>
    </Card>
  );
}
