import { Router } from 'express';
import type { DownloadStreamEvent, VisionRuntimeStatus } from '../../../src/shared/models/local-models.js';
import { errorMessage } from '../../../src/shared/unknown-values.js';
import { disabledExecutionResult, isV1CapabilityEnabled } from '../../config/v1-execution-policy.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { startServerSentEvents } from '../../utils/system/http/streams.js';
import type { LocalModelRoutesContext } from './local-models-context.js';

const NOT_CONFIGURED = 'Vision sidecar not configured in this build.';

/** The program through which local models see pictures. */
export function createVisionRuntimeRoutes({ visionSidecar, debugLog }: LocalModelRoutesContext) {
  const router = Router();

  router.get('/local-models/vision-runtime/status', (_req, res) => {
    const executionEnabled = isV1CapabilityEnabled('visionSidecar');
    const status: VisionRuntimeStatus = visionSidecar
      ? { available: true, ...visionSidecar.runtimeInfo(), executionEnabled }
      : { available: false, installed: false, executionEnabled, reason: NOT_CONFIGURED };
    res.json(status);
  });

  /** Goes on when the caller leaves: the next one finds it installed. */
  router.post('/local-models/vision-runtime/download', async (_req, res) => {
    if (!isV1CapabilityEnabled('visionSidecar')) {
      res.status(403).json(disabledExecutionResult('visionSidecar'));
      return;
    }
    if (!visionSidecar) throw new Refusal(400, NOT_CONFIGURED);
    const stream = startServerSentEvents(res);
    const send = (event: DownloadStreamEvent) => stream.write(event);
    try {
      const result = await visionSidecar.downloadRuntime((progress) => {
        send({ type: 'progress', ...progress });
      });
      send({ type: 'done', ...result });
    } catch (error) {
      debugLog('[local-models] vision runtime not installed');
      send({ type: 'error', error: errorMessage(error) });
    }
    stream.end();
  });

  return router;
}
