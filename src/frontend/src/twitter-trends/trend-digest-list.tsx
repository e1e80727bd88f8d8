/*
 * Lists the stored digests grouped by day, each as a button that reports its identifier to the
 * caller. The caller holds the digests, the loading flag and the scan button; this code only
 * chooses between loading, nothing, an invitation to the first scan, and the list. Grouping
 * happens on each render from the date of the digests. How a day looks depends on whether it has
 * one scan or several.
 */
import { CalendarDays, TrendingUp } from 'lucide-react';
import type { ReactNode } from 'react';
import type { TrendDigestSummary } from '../../../shared/twitter-trends.js';
import { FirstScan } from '../lib/digests/first-scan.js';
import { countOf, formatDigestDate } from '../lib/digests/format-digest.js';
import { formatClock, formatDigestAge } from '../lib/format-times.js';
import { nameModel } from '../lib/model-names.js';
import { RefreshButton } from '../lib/ui/refresh-button.js';
import { RelativeTime } from '../lib/ui/relative-time.js';
import { LoadingState } from '../lib/ui/states.js';

type TrendDigestListProps = {
  /** Null while they are not known. */
  digests: readonly TrendDigestSummary[] | null;
  isLoading: boolean;
  /** Shown here while there is no digest. */
  scanButton: ReactNode;
  onOpen: (identifier: string) => void;
  onReload: () => Promise<unknown>;
};

export function TrendDigestList(props: TrendDigestListProps) {
  const { digests, isLoading, scanButton, onOpen, onReload } = props;
  if (isLoading) return <LoadingState label="Loading digests…" />;
  // Null and an empty list differ: with null it is not known whether there are digests, so nothing
  // is claimed, whereas an empty list invites the user to a first scan.
  if (!digests) return null;
  if (digests.length === 0) {
    return (
      <FirstScan
        icon={<TrendingUp />}
        title="No Twitter trend digests yet."
        hint={
          <>
            Click <strong>Scan now</strong> to run your first scan. Each scan searches Twitter once per
            interest, clusters the top tweets into trends, and saves a digest you can browse later.
          </>
        }
        action={scanButton}
      />
    );
  }
  // A Set keeps the order in which values first appear, so the days follow the order of the
  // digests. Three digests with the dates B, B, A give the days B and A, with two scans and one;
  // the summary then counts 3 digests across 2 days.
  const dates = [...new Set(digests.map(({ date }) => date))];
  return (
    <section aria-label="Trend digests">
      <div className="mb-2 flex items-center justify-between text-ink-faint text-sm">
        {countOf(digests.length, 'digest')} across {countOf(dates.length, 'day')}
        <RefreshButton onClick={onReload} />
      </div>
      <div className="flex flex-col gap-2">
        {dates.map((date) => (
          <Day
            key={date}
            date={date}
            scans={digests.filter((digest) => digest.date === date)}
            onOpen={onOpen}
          />
        ))}
      </div>
    </section>
  );
}

type DayProps = Pick<TrendDigestListProps, 'onOpen'> & { date: string; scans: TrendDigestSummary[] };

/**
 * Shows the scans of one day. Several of them share a heading with the date, and each button is
 * named by its time; a single scan has no heading, and its button bears the date itself.
 */
function Day({ date, scans, onOpen }: DayProps) {
  const hasMany = scans.length > 1;
  // Built once, since it goes either into the heading or into the only button, never into both.
  const name = (
    <>
      <CalendarDays aria-hidden className="size-4 text-ink-faint" /> {formatDigestDate(date)}
    </>
  );
  return (
    <div className="flex flex-col gap-2">
      {hasMany && (
        <h2 className="mt-2 flex items-center gap-2 font-medium">
          {name} <span className="font-normal text-ink-faint text-xs">{scans.length} scans</span>
        </h2>
      )}
      {scans.map((digest) => (
        <button
          key={digest.identifier}
          type="button"
          onClick={() => onOpen(digest.identifier)}
          className="w-full rounded-lg border border-line bg-panel px-4 py-3 text-left hover:border-line-strong hover:bg-raised"
        >
          <span className="flex items-center gap-4">
            <span className="flex items-center gap-2 font-medium">
              {hasMany ? formatScanTime(digest.ranAt) : name}
            </span>
            <span className="flex-1 text-ink-faint text-xs tabular-nums">{date}</span>
            <ScanFacts digest={digest} />
          </span>
          {digest.titles.map((title) => (
            <span key={title} className="mt-1 block truncate text-ink-soft text-sm">
              {title}
            </span>
          ))}
        </button>
      ))}
    </div>
  );
}

/**
 * The facts at the right end of a button. Reads are left out when there were 0, and the model when
 * it is not known; the full model name stays in the tooltip, as the visible one may be cut. The
 * age has a fixed width, so that it lines up from row to row.
 */
function ScanFacts({ digest }: { digest: TrendDigestSummary }) {
  const { trendCount, readsConsumed, model, ranAt } = digest;
  return (
    <>
      <span className="text-sm">{countOf(trendCount, 'trend')}</span>
      {readsConsumed > 0 && <span className="text-ink-faint text-xs">{countOf(readsConsumed, 'read')}</span>}
      {model && (
        <span className="max-w-48 truncate font-mono text-ink-faint text-xs" title={model}>
          {nameModel(model)}
        </span>
      )}
      <span className="w-16 text-right text-ink-faint text-xs">
        <RelativeTime time={ranAt} format={formatDigestAge} />
      </span>
    </>
  );
}

/**
 * Names a scan within a day of several. Without a time the plain word is used, so that the button
 * still has a name.
 */
function formatScanTime(ranAt: string | null): string {
  return ranAt ? formatClock(ranAt) : 'scan';
}
