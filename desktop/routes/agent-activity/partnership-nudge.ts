/*
 * Decides whether to offer the user a partnership, and stores a refusal. A status request passes
 * the checks on the settings first and reads the activity log last, and the check that ends it
 * gives the reason. The dismiss request writes the very setting that the first check reads, so
 * later status requests stop there.
 */
import { type Request, Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import type { PartnershipNudge } from '#shared/agents/agent-activity.js';
import { DAY_MS } from '#shared/values/durations.js';
import type { RouteContext } from '../../server/route-context.js';
import { ASYNC_QUERY_SOURCE } from '../../utils/agents/async-queries/ask-models.js';
import { getPartnerProfileId, resolveActiveProfileId } from '../../utils/system/profiles/partnerships.js';

const RECENT_DAYS = 30;
/**
 * Limits the count too: 50 entries and 500 both give a recentActivityCount of 50.
 */
const MAX_ENTRIES = 50;
const MAX_CLIENTS = 5;

type NudgeContext = Pick<RouteContext, 'activityLog' | 'settingsManager' | 'activeProfileId' | 'clock'>;

/** Offers a profile of its own to an outside AI that comes regularly, until the user has said no once. */
export function createPartnershipNudgeRoutes(context: NudgeContext) {
  const { activityLog, settingsManager, clock = systemClock } = context;
  const router = Router();

  router.get('/partnerships/nudge-status', async (req, res) => void res.json(await findNudge(req)));

  router.post('/partnerships/nudge-dismiss', async (_req, res) => {
    await settingsManager.saveSettings({ partnershipNudgeDismissedAt: new Date(clock.now()).toISOString() });
    res.json({ success: true });
  });

  async function findNudge(req: Request): Promise<PartnershipNudge> {
    if (settingsManager.getSettings().partnershipNudgeDismissedAt) {
      return { shouldNudge: false, reason: 'dismissed' };
    }
    const activeProfile = resolveActiveProfileId(req, context);
    const partnerId = getPartnerProfileId(settingsManager, activeProfile);
    if (partnerId) return { shouldNudge: false, reason: 'partnership-exists', partnerId };

    // The window slides with the injected clock, so a visit 31 days ago no longer counts.
    const found = await activityLog.listActivity({
      actor: 'external-ai',
      since: new Date(clock.now() - RECENT_DAYS * DAY_MS).toISOString(),
    });
    // Any agent's question to several models goes out under that name, also one of the user's own assistant.
    const entries = found.filter(({ source }) => source !== ASYNC_QUERY_SOURCE).slice(0, MAX_ENTRIES);
    if (entries.length === 0) return { shouldNudge: false, reason: 'no-recent-external-ai' };
    // An entry without a client id adds nothing to the set but still counts as activity, so the
    // answer can have a count of 3 and an empty list of ids. The set keeps the order of the log.
    const clientIds = new Set(entries.flatMap(({ clientId }) => clientId || []));
    return {
      shouldNudge: true,
      reason: 'external-ai-without-partnership',
      activeProfile,
      recentClientIds: [...clientIds].slice(0, MAX_CLIENTS),
      recentActivityCount: entries.length,
    };
  }

  return router;
}
