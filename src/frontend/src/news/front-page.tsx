/*
 * Lays out one digest: its first story large as the lead, the others in a grid, then a remark on
 * searches that failed and the figures of the scan. Lead and others are drawn by the same `Story`,
 * which differs only in size and border. `KeyHint` stands in the `group/lead` wrapper because its
 * own style looks there for an alert that makes it needless.
 */
import type { ReactNode } from 'react';
import { DigestFacts, RelatedInterests } from '#lib/digests/digest-facts.js';
import { DigestLayout } from '#lib/digests/digest-layout.js';
import { classNames } from '#lib/ui/class-names.js';
import { EmptyState } from '#lib/ui/states.js';
import { WebLink } from '#lib/ui/web-link.js';
import type { NewsDigest, NewsStory } from '#shared/news/news.js';
import { SEARCH_PROBLEMS, SOME_NOT_SEARCHED } from '#shared/news/search-problems.js';
import { KeyHint } from './key-hint.js';
import { StorySource } from './story-source.js';

type FrontPageProps = {
  digest: NewsDigest;
  /**
   * Handed on to the layout untouched, so the caller decides whether a list stands beside the
   * news.
   */
  list: ReactNode;
  /** The headline of the story that the user was led to; empty for none. */
  wantedTitle: string;
};

/** The news of one day. */
export function FrontPage({ digest, list, wantedTitle }: FrontPageProps) {
  const { stories = [] } = digest;
  // Without stories `lead` is undefined and `others` is empty: the empty state takes the lead's
  // place, and the grid hides itself through `empty:hidden`.
  const [lead, ...others] = stories;
  return (
    <DigestLayout
      overview={digest.lumoraOverview}
      lead={
        lead ? (
          <div className="group/lead">
            <Story story={lead} digest={digest} isWanted={lead.title === wantedTitle} isLead />
            <KeyHint stories={stories} />
          </div>
        ) : (
          <EmptyState title="This digest contains no stories." />
        )
      }
      list={list}
    >
      <div className="mb-8 grid @2xl:grid-cols-2 gap-x-10 gap-y-8 empty:hidden">
        {others.map((story) => (
          <Story key={story.id} story={story} digest={digest} isWanted={story.title === wantedTitle} />
        ))}
      </div>
      {digest.searchProblem && (
        <p className="mb-3 text-ink-soft text-sm">
          {SOME_NOT_SEARCHED} {SEARCH_PROBLEMS[digest.searchProblem]}
        </p>
      )}
      <DigestFacts
        digest={digest}
        noun="article"
        found={digest.rawArticlesCount}
        fresh={digest.freshArticlesCount}
      />
    </DigestLayout>
  );
}

/**
 * `isWanted` comes from comparing headlines, not ids, so an empty `wantedTitle` marks no story
 * that has a title.
 */
type StoryProps = { story: NewsStory; digest: NewsDigest; isWanted: boolean; isLead?: boolean };

function Story({ story, digest, isWanted, isLead }: StoryProps) {
  const { title, whyItMatters, relatedInterests, sources = [] } = story;
  // The first source gives the headline its link. A story without sources shows its title as plain
  // text.
  const [best] = sources;
  return (
    <article
      ref={isWanted ? bringIntoView : undefined}
      aria-label={title}
      aria-current={isWanted || undefined}
      className={classNames(
        'flex flex-col gap-2',
        !isLead && 'border-line border-t pt-4',
        // The same mark as that of an open entry in a list.
        isWanted && 'relative before:absolute before:inset-y-0 before:-left-4 before:w-0.5 before:bg-sun',
      )}
    >
      <RelatedInterests titles={relatedInterests} known={digest.interestsSnapshot} />
      <h2 className={classNames('text-balance font-semibold', isLead ? 'text-2xl' : 'text-lg')}>
        {best ? (
          <WebLink address={best.url} className="hover:underline">
            {title}
          </WebLink>
        ) : (
          title
        )}
      </h2>
      {whyItMatters && (
        <p className={classNames('text-ink-soft', isLead && 'max-w-[70ch] text-lg')}>{whyItMatters}</p>
      )}
      <ul className="flex flex-col gap-1">
        {sources.map((source, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the same page may stand in a story twice
          <StorySource key={index} source={source} date={digest.date} />
        ))}
      </ul>
    </article>
  );
}

/**
 * React calls a ref function with the element on mounting and with null on unmounting, hence the
 * `?.`. It stands outside the component so that it is the same function at each render; one made
 * inside would be called again each time and pull a reader who has scrolled on back to the story.
 */
function bringIntoView(story: HTMLElement | null): void {
  story?.scrollIntoView({ block: 'center' });
}
