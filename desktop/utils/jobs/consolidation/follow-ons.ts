import { type Clock, systemClock } from '#base/clock/clock.js';
import { DAY_MS, HOUR_MS } from '#shared/values/durations.js';
import { toPastTime } from '#shared/values/recorded-times.js';
import type { RouteContext } from '../../../server/route-context.js';
import { readLastDreamRun } from '../dream-cycle/last-runs.js';
import type { InternalJobs } from '../registry/internal-jobs.js';

export type FollowOnServices = Pick<RouteContext, 'activeProfileId' | 'settingsManager'> &
  Pick<InternalJobs, 'startJob'> & { clock?: Clock };

type EndedRun = { trigger?: string; log(line: string): void; reason?: string; isDreamWanted: boolean };

/** What comes after a consolidation: its memos are made findable, and the memories are gone through. */
export function createFollowOns(services: FollowOnServices) {
  const { activeProfileId, settingsManager, startJob, clock = systemClock } = services;

  return function queueNightlyFollowOns(run: EndedRun): void {
    startEmbedding(run);
    if (run.isDreamWanted) startDreamCycle(run);
  };

  function startEmbedding({ trigger, log, reason }: EndedRun): void {
    const isNightly = trigger === 'nightly';
    const note = reason ? ` [${reason}]` : '';
    log(
      isNightly
        ? `Queuing comprehensive embed-index (nightly — all content types, raw entries included)${note}`
        : 'Queuing follow-up embed-index for new memos',
    );
    startJob('embed-index', {
      ...(isNightly ? { continuous: true, _trigger: 'nightly' } : { types: ['memo'], continuous: false }),
      batchSize: 200,
      topNeighbors: 5,
    });
  }

  function startDreamCycle({ trigger, log }: EndedRun): void {
    const settings = settingsManager.getSettings();
    if (!settings.nightlyDreamEnabled) return;
    const nights = Math.max(1, Number(settings.dreamFrequencyNights) || 1);
    const frequency = `frequency=every ${nights} night(s)`;
    const lastRun = readLastDreamRun(settings, activeProfileId);
    // Half a day is taken off, since no night begins on the minute. Every start of the application comes by here too.
    const dueMs = (toPastTime(lastRun, clock) ?? -Infinity) + (nights - 0.5) * DAY_MS;
    const hoursLeft = (dueMs - clock.now()) / HOUR_MS;
    if (hoursLeft > 0) {
      log(
        `Dream cycle skipped: ${frequency}, last run ${lastRun}, ${hoursLeft.toFixed(1)}h until next eligible run`,
      );
      return;
    }
    log(`Queuing follow-up dream-cycle (${frequency})`);
    startJob('dream-cycle', { llmScoring: true, _trigger: trigger ?? 'chained' });
  }
}
