/*
 * Reports whether the vision runtime is there and may run, and downloads it on request. The
 * download runs as a streamed errand that goes on when the caller leaves, and passes progress from
 * the sidecar to the stream.
 */
import { Router } from 'express';
import type { DownloadStreamEvent, VisionRuntimeStatus } from '#shared/models/local-models.js';
import { disabledExecutionResult, isV1CapabilityEnabled } from '../../config/v1-execution-policy.js';
import type { ErrandRun } from '../../utils/jobs/errands/errands.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { LocalModelRoutesContext } from './local-models-context.js';

const NOT_CONFIGURED = 'Vision sidecar not configured in this build.';

/** The program through which local models see pictures. */
export function createVisionRuntimeRoutes({ visionSidecar, errands, debugLog }: LocalModelRoutesContext) {
  const router = Router();

  router.get('/local-models/vision-runtime/status', (_req, res) => {
    const executionEnabled = isV1CapabilityEnabled('visionSidecar');
    // The policy's answer comes after the spread, so nothing in runtimeInfo can override it.
    const status: VisionRuntimeStatus = visionSidecar
      ? { available: true, ...visionSidecar.runtimeInfo(), executionEnabled }
      : { available: false, installed: false, executionEnabled, reason: NOT_CONFIGURED };
    res.json(status);
  });

  router.post('/local-models/vision-runtime/download', async (req, res) => {
    // The policy is asked first: where it forbids the runtime the answer is 403, whether or not a
    // sidecar exists.
    if (!isV1CapabilityEnabled('visionSidecar')) {
      res.status(403).json(disabledExecutionResult('visionSidecar'));
      return;
    }
    if (!visionSidecar) throw new Refusal(400, NOT_CONFIGURED);
    await errands.stream(req, res, { errand: 'vision-runtime', work: download, outlivesCaller: true });
  });

  async function download({ signal, report }: ErrandRun<DownloadStreamEvent>) {
    try {
      // The route has already refused when there is no sidecar, which is what the assertion relies
      // on. The await matters: without it a failed download would bypass the catch and its log
      // line.
      return await visionSidecar!.downloadRuntime(
        (progress) => report({ type: 'progress', ...progress }),
        signal,
      );
    } catch (error) {
      debugLog('[local-models] vision runtime not installed');
      throw error;
    }
  }

  return router;
}
