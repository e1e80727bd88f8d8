/*
 * Tells the user what still stands in the way of a scan or, if nothing does, which interests it
 * covers and what it may cost at most. The checks run from the most basic need to the last one,
 * and the first that fails decides the message. The cost comes from the same estimate as in the
 * settings, so both show the same sum.
 */
import type { ReactNode } from 'react';
import { Button } from '#lib/ui/button.js';
import { Notice } from '#lib/ui/notice.js';
import type { TwitterTrendsStatus } from '#shared/news/twitter-trends.js';
import { type CostlyExtent, estimateTrendScanCost, formatTrendsCost } from './trends-cost.js';

type TrendsStatus = CostlyExtent &
  Pick<TwitterTrendsStatus, 'connected' | 'username' | 'interestCount' | 'includedInterestIds'>;

type TrendsStatusBannerProps = {
  status: TrendsStatus;
  /**
   * Both handlers are optional: without one, the notice appears with its text but without the
   * button.
   */
  onNavigateToIngestion?: () => void;
  onNavigateToInterests?: () => void;
};

/** Whether a scan for trends can run, and what one may cost. */
export function TrendsStatusBanner({
  status,
  onNavigateToIngestion,
  onNavigateToInterests,
}: TrendsStatusBannerProps) {
  // For the ids null is read as all interests. An array, even an empty one, leads to the wording
  // "x of y selected", whose numbers come from the counts and not from its length.
  const { connected, username, interestCount, selectedInterestCount, includedInterestIds } = status;
  const interests = interestCount === 1 ? 'interest' : 'interests';
  // The order of the checks matters. Without interests none can be selected either, so if the
  // selection were checked first, a user with none would read "You have 0 interests but none are
  // selected".
  if (!connected) {
    return (
      <Notice tone="info" action={<Lead onClick={onNavigateToIngestion}>Open Importers →</Lead>}>
        Twitter is not connected. Connect it under Library → Importers → X to enable Twitter scans.
      </Notice>
    );
  }
  if (interestCount === 0) {
    return (
      <Notice tone="info" action={<Lead onClick={onNavigateToInterests}>Open Interests →</Lead>}>
        No interests yet. Add at least one Interest so the scan has something to curate against.
      </Notice>
    );
  }
  if (selectedInterestCount === 0) {
    return (
      <Notice tone="warning">
        You have {interestCount} {interests} but none are selected for Twitter scans. Open the{' '}
        <strong>Directive</strong> panel above to pick which interests to include.
      </Notice>
    );
  }
  // With the feed on and 3 interests searched this is $0.50 + $0.30 = $0.80. With both sources off
  // it is $0, and the line still appears.
  const cost = formatTrendsCost(estimateTrendScanCost(status).totalMax);
  return (
    <p className="text-ink-faint text-sm">
      @{username} ·{' '}
      {includedInterestIds === null
        ? `${interestCount} ${interests} (all)`
        : `${selectedInterestCount} of ${interestCount} ${interests} selected`}{' '}
      ·{' '}
      <span title="X API pay-per-use: $0.005 per tweet returned. Feed call up to 100 tweets; each search interest up to 20 tweets.">
        each scan: up to ~{cost} in X API spend
      </span>
    </p>
  );
}

function Lead({ onClick, children }: { onClick?: () => void; children: ReactNode }) {
  if (!onClick) return null;
  return (
    <Button look="quiet" size="small" className="-my-1" onClick={onClick}>
      {children}
    </Button>
  );
}
