/*
 * Serves the news over HTTP: the user's directive, the daily schedule, the stored digests, scans
 * and deep reads of single articles. Handlers narrow the untyped body with recordOf and textOf,
 * hand the work to `news` and answer with its result, while a thrown Refusal becomes the error
 * status. Scans and deep reads go through `errands`; the other requests are simply awaited.
 */
import { Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import type {
  NewsDeepReadResult,
  NewsDigestAnswer,
  NewsDigestList,
  NewsMentions,
  NewsScanResult,
  NewsSchedule,
  NewsSettings,
} from '#shared/news/news.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { isDateKey } from '../../utils/feeds/news/digest-store.js';
import { NEWS_SCAN } from '../../utils/feeds/news/news.js';
import { readTimePart } from '../../utils/feeds/news/news-settings.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';

/** A scan calls the application's own API, which has to answer by then. */
const FIRST_ARMING_DELAY_MS = 5000;

export function createNewsRoutes({
  news,
  errands,
  clock = systemClock,
}: Pick<RouteContext, 'news' | 'errands' | 'clock'>) {
  const router = Router();
  // Creating the routes arms nothing yet. With a test clock, the schedule stays unarmed until the
  // clock has been advanced by 5000 ms.
  clock.after(FIRST_ARMING_DELAY_MS, () => void news.armNewsSchedule());

  router.get('/news/directive', async (_req, res) => {
    res.json((await news.readSettings()) satisfies NewsSettings);
  });

  router.put('/news/directive', async ({ body }, res) => {
    // A body without a directive saves an empty text, which clears the earlier one.
    res.json((await news.saveDirective(textOf(recordOf(body).directive))) satisfies NewsSettings);
  });

  router.get('/news/schedule', async (_req, res) => {
    res.json(describeSchedule(await news.readSettings()));
  });

  router.put('/news/schedule', async ({ body }, res) => {
    const { enabled, hour, minute } = recordOf(body);
    // Only fields of the right type are passed on, so a missing or mistyped one keeps its stored
    // value: of { hour: 7.9, minute: 75, enabled: 'yes' } the hour becomes 7, the minute 59, and
    // the switch stays as it was.
    const settings = await news.changeSchedule({
      ...(typeof enabled === 'boolean' && { dailyScanEnabled: enabled }),
      ...(typeof hour === 'number' && { dailyScanHour: readTimePart(hour, 23) }),
      ...(typeof minute === 'number' && { dailyScanMinute: readTimePart(minute, 59) }),
    });
    // Arming comes before describeSchedule, which asks for the next time; the other way round the
    // answer would still tell the old one.
    await news.armNewsSchedule();
    res.json(describeSchedule(settings));
  });

  router.get('/news/digests', async (_req, res) => {
    const missedAt = await news.findMissedScan();
    res.json({
      digests: await news.listDigests(),
      ...(missedAt && { missedAt }),
    } satisfies NewsDigestList);
  });

  router.get('/news/stories', async (_req, res) => {
    res.json({ stories: await news.listMentions() } satisfies NewsMentions);
  });

  router.get('/news/digests/:date', async ({ params }, res) => {
    res.json({ digest: await findDigest(params.date, 'digest not found') } satisfies NewsDigestAnswer);
  });

  router.post(
    '/news/deep-read',
    errands.route(
      ({ body }) => `deep-read/${textOf(recordOf(body).url).trim()}`,
      async ({ body }, { signal }) => {
        const { date, url: named, force } = recordOf(body);
        const url = textOf(named).trim();
        // The date is checked before the address, so a body that is wrong in both is refused for
        // its date.
        const day = requireDate(textOf(date).trim());
        if (!url) throw new Refusal(400, 'url is required');
        const digest = await findDigest(day, 'digest not found for date');
        // Only a literal true forces a new reading; the text 'true' does not.
        const result = await news.readDeeper(digest, { url, force: force === true, signal });
        if (!result) throw new Refusal(404, 'URL not found in this digest');
        return result satisfies NewsDeepReadResult;
      },
    ),
  );

  router.post('/news/scan', onFailure({ success: false, reason: 'unhandled' }), (req, res) => {
    // Not awaited here: errands.respond gets the running promise and does the answering.
    const answer: Promise<NewsScanResult> = news.runScan();
    return errands.respond(req, res, { errand: NEWS_SCAN, answer });
  });

  function describeSchedule(settings: NewsSettings): NewsSchedule {
    return {
      enabled: settings.dailyScanEnabled,
      hour: settings.dailyScanHour,
      minute: settings.dailyScanMinute,
      lastScheduledScanAt: settings.lastScheduledScanAt,
      nextScheduledAt: news.getNextScheduledAt(),
    };
  }

  // A malformed date ends with 400 before anything is read, so 404 means a proper date without a
  // digest.
  async function findDigest(date: string, notFound: string) {
    const digest = await news.readDigest(requireDate(date));
    if (!digest) throw new Refusal(404, notFound);
    return digest;
  }

  return router;
}

/**
 * Gives the date back unchanged, so that it can wrap an argument.
 */
function requireDate(date: string): string {
  if (!isDateKey(date)) throw new Refusal(400, 'date must be YYYY-MM-DD');
  return date;
}
