/*
 * Turns the extent of a scan and its cadence into a sentence about cost, per scan and per month.
 * The sums for one scan come from the shared estimate, so they agree with those in the status
 * banner; this code multiplies them by the scans in a month and highlights a high result.
 */
import { classNames } from '#lib/ui/class-names.js';
import { countOf } from '#lib/words/count-of.js';
import type { TrendSchedule } from '#shared/news/twitter-trends.js';
import { type CostlyExtent, estimateTrendScanCost, formatTrendsCost } from './trends-cost.js';

/**
 * The sentence below spells out the same 30 and 4 in words, so both places have to change
 * together.
 */
const SCANS_PER_MONTH = { daily: 30, weekly: 4 };
const MUCH_PER_MONTH_USD = 10;

type TrendScanSpendPanelProps = { extent: CostlyExtent; cadence: TrendSchedule['cadence'] };

/** What the settings may cost, beside the settings. */
export function TrendScanSpendPanel({ extent, cadence }: TrendScanSpendPanelProps) {
  const { feedMax, searchMax, totalMax } = estimateTrendScanCost(extent);
  const monthly = totalMax * SCANS_PER_MONTH[cadence];
  // Exactly $10 is not yet much. The feed alone costs $0.50 a scan: daily that is $15 and is
  // highlighted, weekly it is $2 and is not. The hint also needs the daily cadence, as it suggests
  // the weekly one.
  const isMuch = monthly > MUCH_PER_MONTH_USD;
  // A source that is off yields false and is filtered out. With both off the brackets vanish too,
  // and the cost reads $0.
  const parts = [
    extent.feedBasedScan && `feed up to ${formatTrendsCost(feedMax)}`,
    extent.externalSearchEnabled &&
      `search ${countOf(extent.selectedInterestCount, 'interest')} up to ${formatTrendsCost(searchMax)}`,
  ].filter(Boolean);
  return (
    <p
      className={classNames(
        'rounded-md border px-3 py-2.5 text-ink-soft text-sm',
        isMuch ? 'border-sun/40 bg-sun/10' : 'border-line bg-ground',
      )}
    >
      Each scan: up to <strong>{formatTrendsCost(totalMax)}</strong> in X API spend
      {parts.length > 0 && ` (${parts.join(' + ')})`}.{' '}
      {cadence === 'daily' ? 'Daily × 30 days' : 'Weekly × 4 weeks'} = up to{' '}
      <strong>{formatTrendsCost(monthly)}/month</strong>.
      {isMuch && cadence === 'daily' && ' Consider weekly cadence to cut spend ~5×.'}{' '}
      <span className="text-ink-faint">Billed at $0.005/tweet returned; real spend typically lower.</span>
    </p>
  );
}
