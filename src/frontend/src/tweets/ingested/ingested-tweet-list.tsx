/*
 * Lists the imported tweets page by page, with a text search and a choice of kind. What is typed
 * lives in search and reaches filter only after a pause; filter alone makes up the request. A new
 * search text or kind also sets the page back to 1, since the old page may lie beyond the end of
 * the new result.
 */
import { useEffect, useState } from 'react';
import { useAnswer, useLastAnswer } from '#lib/server/use-answer.js';
import { Choice, type ChoiceOption } from '#lib/ui/choice.js';
import { FilterBar } from '#lib/ui/filter-bar.js';
import { Notice } from '#lib/ui/notice.js';
import { Pager } from '#lib/ui/pager.js';
import { SearchField } from '#lib/ui/search-field.js';
import { EmptyState, LoadingState } from '#lib/ui/states.js';
import type { IngestedTweets, TweetKind } from '#shared/imports/imported-tweets.js';
import { IngestedTweetCard } from './ingested-tweet-card.js';

export const INGESTED_PATH = '/api/imports/twitter/tweets';
const PAGE_SIZE = 50;
const SEARCH_PAUSE_MS = 250;

const KINDS: ChoiceOption<TweetKind | 'all'>[] = [
  { value: 'all', label: 'All' },
  { value: 'original', label: 'Original' },
  { value: 'reply', label: 'Reply' },
  { value: 'quote', label: 'Quote' },
  { value: 'retweet', label: 'Retweet' },
];

/** The user's own tweets, as they were imported. */
export function IngestedTweetList() {
  const [search, setSearch] = useState('');
  // The three values share one object so that they change in one update. Otherwise a request could
  // go out with the new kind and the old page.
  const [filter, setFilter] = useState({ q: '', kind: KINDS[0]!.value, page: 1 });
  useEffect(() => {
    // Each keystroke clears the timer of the one before, so a request follows only once typing has
    // rested for 250 ms.
    const timer = setTimeout(() => {
      const q = search.trim();
      // Returning the same object tells React that nothing changed. A space typed after the search
      // text on page 3 thus leaves the user on page 3, and the first run after mounting has no
      // effect either.
      setFilter((known) => (known.q === q ? known : { ...known, q, page: 1 }));
    }, SEARCH_PAUSE_MS);
    return () => clearTimeout(timer);
  }, [search]);

  const { q, kind, page } = filter;
  // Page 3 asks for limit 50 and offset 100. An empty q and the kind 'all' add no parameter,
  // because spreading an empty string or false adds nothing.
  const query = new URLSearchParams({
    limit: String(PAGE_SIZE),
    offset: String((page - 1) * PAGE_SIZE),
    ...(q && { q }),
    ...(kind !== 'all' && { kind }),
  });
  const { data, error } = useAnswer<IngestedTweets>(`${INGESTED_PATH}?${query}`, {
    failure: 'Failed to load ingested tweets',
  });
  // The list, the empty state and the pager read shown instead of data, and LoadingState appears
  // only while there is neither an answer to show nor an error. A total of 101 gives 3 pages, and
  // no answer yet gives 0.
  const shown = useLastAnswer(data);

  return (
    <div className="flex flex-col gap-4">
      <FilterBar label="Filter imported tweets">
        <SearchField label="Search your tweets" isSmall value={search} onChange={setSearch} />
        <Choice
          label="Kind"
          isLabelHidden
          options={KINDS}
          value={kind}
          onChange={(next) => setFilter({ q, kind: next, page: 1 })}
        />
      </FilterBar>
      {error && <Notice tone="bad">{error}</Notice>}
      {!shown && !error && <LoadingState />}
      {shown?.tweets.length === 0 && (
        <EmptyState
          title={q || kind !== 'all' ? 'No tweet fits.' : 'No tweets imported yet.'}
          hint={
            q || kind !== 'all' ? undefined : 'Import your archive or connect your account under Importers.'
          }
        />
      )}
      <div className="grid @4xl:grid-cols-2 items-start gap-4 empty:hidden">
        {shown?.tweets.map((tweet) => (
          <IngestedTweetCard key={tweet.id} tweet={tweet} />
        ))}
      </div>
      <Pager
        label="imported tweets"
        page={page}
        pageCount={Math.ceil((shown?.total ?? 0) / PAGE_SIZE)}
        onChange={(next) => setFilter({ ...filter, page: next })}
      />
    </div>
  );
}
