/*
 * Lets a client start one memory scan, ask how it stands and stop it. The three routes share a
 * single scan object, made when the routes are built, and a start answers with the job's id rather
 * than with the result.
 */
import { Router } from 'express';
import type { TimelineScanStatus } from '#shared/profile/timeline.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { Proposals } from '../../utils/knowledge/timeline/proposals.js';
import {
  createMemoryScan,
  type MemoryScanServices,
  TIMELINE_SCAN,
} from '../../utils/knowledge/timeline/scan/memory-scan.js';
import { Refusal } from '../../utils/system/http/refusal.js';

export function createScanRoutes(services: MemoryScanServices, proposals: Proposals) {
  const memoryScan = createMemoryScan(services, proposals);
  const router = Router();

  router.post('/timeline/scan', (req, res) => {
    // Only the exact string 'quick' gives a quick scan.
    const mode = recordOf(req.body).mode === 'quick' ? 'quick' : 'full';
    const jobId = memoryScan.startScan(mode);
    // Without an id nothing was started; the refusal names the job of the current status.
    if (!jobId) throw new Refusal(409, 'scan already running', { jobId: memoryScan.getStatus().jobId });
    return services.errands.respond(req, res, {
      errand: TIMELINE_SCAN,
      answer: Promise.resolve({ jobId, mode }),
    });
  });

  router.get('/timeline/scan/status', (_req, res) => {
    res.json(memoryScan.getStatus() satisfies TimelineScanStatus);
  });

  router.post('/timeline/scan/cancel', (_req, res) => {
    res.json({ ok: true, wasRunning: memoryScan.stopScan() });
  });

  return router;
}
