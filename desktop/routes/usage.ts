/*
 * Serves the usage ledger over HTTP: a filtered list, a summary of a period, the log files and a
 * way to clear them. Query values are turned into filters here, while reading and adding up are
 * left to the ledger. When usageLog is not given, each route still answers in its usual shape,
 * with empty values.
 */
import { Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import type { UsageFilesAnswer, UsageListAnswer, UsageSummaryAnswer } from '#shared/models/usage.js';
import { DAY_MS } from '#shared/values/durations.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../server/route-context.js';
import { summarizeUsage } from '../utils/models/usage-log/usage-summary.js';

const DEFAULT_LIMIT = 500;
const MAX_LIMIT = 5000;

type UsageRoutesContext = Pick<RouteContext, 'debugLog' | 'clock'> & Partial<Pick<RouteContext, 'usageLog'>>;

/** The usage and cost screen's view of the ledger. Without a ledger there is nothing to show, which is no error. */
export function createUsageRoutes({ debugLog, usageLog, clock = systemClock }: UsageRoutesContext) {
  const router = Router();

  router.get('/usage/list', async (req, res) => {
    const { since, until, provider, feature, limit } = req.query;
    // Empty or missing filters become null. For the limit, text that is no number and 0 both give
    // 500, -3 gives 1 and 9000 gives 5000.
    const entries = await usageLog?.listEntries({
      since: textOf(since) || null,
      until: textOf(until) || null,
      provider: textOf(provider) || null,
      feature: textOf(feature) || null,
      limit: Math.min(Math.max(Number(limit) || DEFAULT_LIMIT, 1), MAX_LIMIT),
    });
    res.json({ entries: entries ?? [] } satisfies UsageListAnswer);
  });

  router.get('/usage/summary', async (req, res) => {
    // Summarizing an empty list gives the full shape with zero totals, so the screen needs no
    // special case.
    if (!usageLog) {
      res.json({
        ...summarizeUsage([]),
        period: 'all',
        since: null,
        until: null,
      } satisfies UsageSummaryAnswer);
      return;
    }
    // Lower case makes TODAY work. The period is sent back as asked, even when windowStart does
    // not know it and since is null.
    const period = (textOf(req.query.period) || '30d').toLowerCase();
    const since = windowStart(period, clock.now());
    const summary = await usageLog.summarize({ since });
    res.json({ ...summary, period, since, until: null } satisfies UsageSummaryAnswer);
  });

  router.get('/usage/files', async (_req, res) => {
    const files = await usageLog?.listLogFiles();
    const logsDir = await usageLog?.getLogsDir();
    res.json({ files: files ?? [], logsDir: logsDir ?? null } satisfies UsageFilesAnswer);
  });

  router.post('/usage/clear', async (_req, res) => {
    // Undefined without a ledger, which the answer turns into 0.
    const removed = await usageLog?.clearAll();
    debugLog('usage ledger cleared');
    res.json({ removed: removed ?? 0 });
  });

  return router;
}

/** Today is the user's own day, which may have begun yesterday in UTC. Any other period is the whole ledger. */
function windowStart(period: string, nowMs: number): string | null {
  switch (period) {
    case 'today':
      // setHours works in local time and returns milliseconds. In Tokyo, 03:00 UTC on 12 May gives
      // 15:00 UTC on 11 May.
      return new Date(new Date(nowMs).setHours(0, 0, 0, 0)).toISOString();
    case '7d':
      // Counts back exact days from this moment, not from midnight, so the oldest day is usually
      // only partly covered.
      return new Date(nowMs - 7 * DAY_MS).toISOString();
    case '30d':
      return new Date(nowMs - 30 * DAY_MS).toISOString();
    default:
      return null;
  }
}
