/*
 * Gives the Twitter trend scans their HTTP interface: settings, schedule, stored digests and the
 * start of a scan. Handlers narrow what a request brings, pass it to the shared trends service and
 * send back its result; no settings are kept here. A schedule change is saved, then armed, then
 * described, because the next run time comes from the service and not from the settings.
 */
import { Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import type {
  ScanExtent,
  TrendDigestAnswer,
  TrendDigestList,
  TrendScanResult,
  TrendSchedule,
  TwitterTrendSettings,
  TwitterTrendsStatus,
} from '#shared/news/twitter-trends.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { readTimePart } from '../../utils/feeds/news/news-settings.js';
import { isDigestIdentifier } from '../../utils/feeds/twitter-trends/digest-store.js';
import { readInterestIds } from '../../utils/feeds/twitter-trends/trend-settings.js';
import { TRENDS_SCAN } from '../../utils/feeds/twitter-trends/twitter-trends.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';

/** A scan calls the application's own API, which has to answer by then. */
const FIRST_ARMING_DELAY_MS = 5000;

export function createTwitterTrendsRoutes({
  twitterTrends: trends,
  errands,
  clock = systemClock,
}: Pick<RouteContext, 'twitterTrends' | 'errands' | 'clock'>) {
  const router = Router();
  // Runs once per call of this function, on the given clock, so a test decides when it fires.
  // Nothing waits for the promise.
  clock.after(FIRST_ARMING_DELAY_MS, () => void trends.armTwitterTrendsSchedule());

  router.get('/twitter-trends/status', async (_req, res) => {
    res.json((await trends.readStatus()) satisfies TwitterTrendsStatus);
  });

  router.put('/twitter-trends/scan-interests', async ({ body }, res) => {
    const { includedInterestIds: ids = null } = recordOf(body);
    // A missing key has become null by now and passes; any other value that is not a list is
    // refused.
    if (ids !== null && !Array.isArray(ids)) {
      throw new Refusal(400, 'includedInterestIds must be an array of strings or null');
    }
    // Null goes through untouched. An empty list is truthy, so it does reach readInterestIds.
    const extent = await trends.saveReach({ includedInterestIds: ids && readInterestIds(ids) });
    res.json(extent satisfies ScanExtent);
  });

  router.put('/twitter-trends/scan-sources', async ({ body }, res) => {
    const { feedBasedScan, externalSearchEnabled } = recordOf(body);
    // Only real booleans enter the change, so "no" or a missing key leaves the stored value alone.
    const extent = await trends.saveReach({
      ...(typeof feedBasedScan === 'boolean' && { feedBasedScan }),
      ...(typeof externalSearchEnabled === 'boolean' && { externalSearchEnabled }),
    });
    res.json(extent satisfies ScanExtent);
  });

  router.get('/twitter-trends/directive', async (_req, res) => {
    res.json((await trends.readSettings()) satisfies TwitterTrendSettings);
  });

  router.put('/twitter-trends/directive', async ({ body }, res) => {
    const settings = await trends.saveDirective(textOf(recordOf(body).directive));
    res.json(settings satisfies TwitterTrendSettings);
  });

  router.get('/twitter-trends/schedule', async (_req, res) => {
    res.json(describeSchedule(await trends.readSettings()));
  });

  router.put('/twitter-trends/schedule', async ({ body }, res) => {
    const { enabled, cadence, dayOfWeek, hour, minute } = recordOf(body);
    // Fields of the wrong type and unknown cadences are left out and keep their stored values.
    // Numbers are brought into range: an hour of 24.9 is saved as 23.
    const settings = await trends.changeSchedule({
      ...(typeof enabled === 'boolean' && { scheduleEnabled: enabled }),
      ...((cadence === 'daily' || cadence === 'weekly') && { scheduleCadence: cadence }),
      ...(typeof dayOfWeek === 'number' && { scheduleDayOfWeek: readTimePart(dayOfWeek, 6) }),
      ...(typeof hour === 'number' && { scheduleHour: readTimePart(hour, 23) }),
      ...(typeof minute === 'number' && { scheduleMinute: readTimePart(minute, 59) }),
    });
    // Has to come after the save and before the answer, since describeSchedule asks the service
    // for the next time.
    await trends.armTwitterTrendsSchedule();
    res.json(describeSchedule(settings));
  });

  router.get('/twitter-trends/digests', async (_req, res) => {
    const missedAt = await trends.findMissedScan();
    // missedAt is left out altogether when no scan was missed, not sent as null.
    res.json({
      digests: await trends.listDigests(),
      ...(missedAt && { missedAt }),
    } satisfies TrendDigestList);
  });

  router.get('/twitter-trends/digests/:identifier', async ({ params: { identifier } }, res) => {
    // Checked before the store is asked: 2026-6-1 gets 400 here, a well-formed day without a
    // digest gets 404 below.
    if (!isDigestIdentifier(identifier)) {
      throw new Refusal(400, 'identifier must be YYYY-MM-DD or YYYY-MM-DD__HHMMSS');
    }
    const digest = await trends.readDigest(identifier);
    if (!digest) throw new Refusal(404, 'digest not found');
    res.json({ digest } satisfies TrendDigestAnswer);
  });

  router.post('/twitter-trends/scan', onFailure({ success: false, reason: 'unhandled' }), (req, res) => {
    // Not awaited here: errands.respond receives the running promise together with the request.
    const answer: Promise<TrendScanResult> = trends.runScan();
    return errands.respond(req, res, { errand: TRENDS_SCAN, answer });
  });

  // nextScheduledAt is no setting: it is read from the service at the moment of the call, and is
  // null while the schedule is off.
  function describeSchedule(settings: TwitterTrendSettings): TrendSchedule {
    return {
      enabled: settings.scheduleEnabled,
      cadence: settings.scheduleCadence,
      dayOfWeek: settings.scheduleDayOfWeek,
      hour: settings.scheduleHour,
      minute: settings.scheduleMinute,
      lastScheduledScanAt: settings.lastScheduledScanAt,
      nextScheduledAt: trends.getNextScheduledAt(),
    };
  }

  return router;
}
