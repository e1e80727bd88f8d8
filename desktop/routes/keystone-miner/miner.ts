/*
 * Starts keystone scans over HTTP, reports on them and reads or changes the settings that steer
 * them. The routes hold no state: a scan lives in the miner passed in, and its limits and last
 * results live in the settings. A client gets a job id at once and then asks the status route how
 * the scan is doing.
 */
import { Router } from 'express';
import type { MinerSettings, MinerStatus } from '#shared/memory/keystones.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import {
  type createKeystoneMiner,
  KEYSTONE_SCAN,
  type KeystoneMinerServices,
} from '../../utils/knowledge/keystone-miner/keystone-miner.js';
import {
  clampMaxProposals,
  readLastScan,
  readMinerLimits,
} from '../../utils/knowledge/keystone-miner/last-scan.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';

export type KeystoneMinerContext = KeystoneMinerServices;

export function createMinerRoutes(
  { errands, settingsManager, activeProfileId }: KeystoneMinerContext,
  miner: ReturnType<typeof createKeystoneMiner>,
) {
  const router = Router();

  router.use('/keystone-miner', onFailure({ success: false }));

  router.post('/keystone-miner/scan', async (req, res) => {
    const { provider, maxProposals } = recordOf(req.body);
    const jobId = miner.startScan({ provider: textOf(provider), maxProposals: Number(maxProposals) });
    // No job id means that no new scan was begun, which is told as a conflict and not as a server
    // failure.
    if (!jobId) throw new Refusal(409, 'Scan already in progress');
    // The answer is settled before the errand responds, so it holds the job id and never the
    // outcome of the scan.
    const answer = Promise.resolve({ success: true, jobId, status: 'started' });
    await errands.respond(req, res, { errand: KEYSTONE_SCAN, answer });
  });

  router.get('/keystone-miner/status', (_req, res) => {
    res.json(miner.getStatus() satisfies MinerStatus);
  });

  router.get('/keystone-miner/settings', (_req, res) => {
    const settings = settingsManager.getSettings();
    res.json({
      enabled: Boolean(settings.keystoneMinerEnabled),
      ...readMinerLimits(settings),
      lastScanAt: readLastScan(settings, activeProfileId),
      lastScanResults: settings.keystoneMinerLastResults || 0,
    } satisfies MinerSettings);
  });

  router.post('/keystone-miner/settings', async ({ body }, res) => {
    const { enabled, intervalDays, maxProposals } = recordOf(body);
    // A field that is missing spreads nothing, so its stored value stays. An interval of 0 or
    // "abc" is falsy as a number and becomes 14, while -3 is raised to 1. For maxProposals, 0 or
    // "abc" becomes 5 before the clamp.
    const settings = await settingsManager.saveSettings({
      ...(enabled !== undefined && { keystoneMinerEnabled: Boolean(enabled) }),
      ...(intervalDays !== undefined && {
        keystoneMinerIntervalDays: Math.max(1, Number(intervalDays) || 14),
      }),
      ...(maxProposals !== undefined && {
        keystoneMinerMaxProposals: clampMaxProposals(Number(maxProposals) || 5),
      }),
    });
    const isEnabled = Boolean(settings.keystoneMinerEnabled);
    res.json({ success: true, enabled: isEnabled, ...readMinerLimits(settings) });
  });

  return router;
}
