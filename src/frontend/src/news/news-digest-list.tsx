/*
 * Shows the stored digests as a list of buttons, or what stands in for them. `NewsDigestList`
 * settles the cases in order: loading, not known, none yet, and at last the list. It holds no
 * state and fetches nothing; opening, reloading and scanning are all left to the caller through
 * its props.
 */
import { Newspaper } from 'lucide-react';
import type { ReactNode } from 'react';
import type { NewsDigestSummary } from '../../../shared/news.js';
import { FirstScan } from '../lib/digests/first-scan.js';
import { countOf, formatDigestDate } from '../lib/digests/format-digest.js';
import { formatDigestAge } from '../lib/format-times.js';
import { nameModel } from '../lib/model-names.js';
import { RefreshButton } from '../lib/ui/refresh-button.js';
import { RelativeTime } from '../lib/ui/relative-time.js';
import { LoadingState } from '../lib/ui/states.js';

type NewsDigestListProps = {
  /** Null while they are not known. */
  digests: NewsDigestSummary[] | null;
  /**
   * Wins over `digests`: while it is true, even a list that is already known gives way to the
   * loading state.
   */
  isLoading: boolean;
  /** Shown here while there is no digest. */
  scanButton: ReactNode;
  onReload: () => Promise<unknown>;
  /**
   * Gets the digest's `date`, which is also the key of its list item, so no two digests may share
   * a date.
   */
  onOpen: (date: string) => void;
};

export function NewsDigestList({ digests, isLoading, scanButton, onReload, onOpen }: NewsDigestListProps) {
  if (isLoading) return <LoadingState label="Loading digests…" />;
  // Null is kept apart from an empty list: drawing nothing avoids the claim that there are no
  // digests when that is not known.
  if (!digests) return null;
  // Only a list known to be empty leads to the invitation for a first scan.
  if (digests.length === 0) {
    return (
      <FirstScan
        icon={<Newspaper />}
        title="No news digests yet."
        hint={
          <>
            Click <strong>Scan now</strong> to run your first digest. Your interests + directive shape what
            Lumora surfaces.
          </>
        }
        action={scanButton}
      />
    );
  }
  return (
    <section aria-label="News digests">
      <div className="mb-2 flex items-center justify-between text-ink-faint text-sm">
        {countOf(digests.length, 'digest')}
        <RefreshButton onClick={onReload} />
      </div>
      <ul className="flex flex-col gap-2">
        {digests.map((digest) => (
          <li key={digest.date}>
            <DigestButton digest={digest} onOpen={() => onOpen(digest.date)} />
          </li>
        ))}
      </ul>
    </section>
  );
}

function DigestButton({ digest, onOpen }: { digest: NewsDigestSummary; onOpen: () => void }) {
  // Each headline serves as its own key, so those of one digest must differ. `model` may be
  // missing, and its column is then left out; otherwise the short name is shown and the full one
  // is in the tooltip.
  const { date, ranAt, storyCount, headlines, model } = digest;
  return (
    <button
      type="button"
      onClick={onOpen}
      className="w-full rounded-lg border border-line bg-panel px-4 py-3 text-left hover:border-line-strong hover:bg-raised"
    >
      <span className="flex items-baseline gap-4">
        <span className="font-medium">{formatDigestDate(date)}</span>
        <span className="flex-1 text-ink-faint text-xs tabular-nums">{date}</span>
        <span className="text-sm">{countOf(storyCount, 'story', 'stories')}</span>
        {model && (
          <span className="max-w-48 truncate font-mono text-ink-faint text-xs" title={model}>
            {nameModel(model)}
          </span>
        )}
        <span className="w-16 text-right text-ink-faint text-xs">
          <RelativeTime time={ranAt} format={formatDigestAge} />
        </span>
      </span>
      {headlines.map((headline) => (
        <span key={headline} className="mt-1 block truncate text-ink-soft text-sm">
          {headline}
        </span>
      ))}
    </button>
  );
}
