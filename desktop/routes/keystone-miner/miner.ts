import { Router } from 'express';
import type { MinerSettings, MinerStatus } from '../../../src/shared/keystones.js';
import { recordOf, textOf } from '../../../src/shared/unknown-values.js';
import type {
  createKeystoneMiner,
  KeystoneMinerServices,
} from '../../utils/knowledge/keystone-miner/keystone-miner.js';
import {
  clampMaxProposals,
  readLastScan,
  readMinerLimits,
} from '../../utils/knowledge/keystone-miner/last-scan.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { tellingSuccess } from './telling-success.js';

export type KeystoneMinerContext = KeystoneMinerServices;

export function createMinerRoutes(
  { settingsManager, activeProfileId }: KeystoneMinerContext,
  miner: ReturnType<typeof createKeystoneMiner>,
) {
  const router = Router();

  router.post(
    '/keystone-miner/scan',
    tellingSuccess((req) => {
      const { provider, maxProposals } = recordOf(req.body);
      const jobId = miner.startScan({ provider: textOf(provider), maxProposals: Number(maxProposals) });
      if (!jobId) throw new Refusal(409, 'Scan already in progress');
      return { jobId, status: 'started' };
    }),
  );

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

  router.post(
    '/keystone-miner/settings',
    tellingSuccess((req) => {
      const { enabled, intervalDays, maxProposals } = recordOf(req.body);
      const settings = settingsManager.saveSettings({
        ...(enabled !== undefined && { keystoneMinerEnabled: Boolean(enabled) }),
        ...(intervalDays !== undefined && {
          keystoneMinerIntervalDays: Math.max(1, Number(intervalDays) || 14),
        }),
        ...(maxProposals !== undefined && {
          keystoneMinerMaxProposals: clampMaxProposals(Number(maxProposals) || 5),
        }),
      });
      return { enabled: Boolean(settings.keystoneMinerEnabled), ...readMinerLimits(settings) };
    }),
  );

  return router;
}
