import { isV1CapabilityEnabled } from '../../../config/v1-execution-policy.js';
import { describeProviderFailure } from '../../models/chat/provider-failure.js';
import type { CompatibleServer } from '../../models/model-rounds/model-rounds.js';
import type { VisionSidecar } from '../../models/vision/vision-sidecar-types.js';
import type { ImageReader } from './image-note.js';
import { type LocalEngine, playOnDeviceTurn } from './on-device-turn.js';
import type { TurnReport } from './turn-report.js';
import type { StreamTurnOptions, TurnEnding } from './turn-types.js';

export type LocalServices = {
  localInference?: LocalEngine;
  ocr?: ImageReader | null;
  visionSidecar?: Pick<VisionSidecar, 'isVisionModel' | 'isInstalled' | 'ensureStarted'> | null;
};

type PlayOnServer = (
  server: CompatibleServer,
  turn: StreamTurnOptions,
  report: TurnReport,
) => Promise<TurnEnding>;

/** A model on this machine answers: through the vision server if it sees pictures, else inside this process. */
export async function playLocalTurn(
  { localInference, ocr, visionSidecar }: LocalServices,
  playOnServer: PlayOnServer,
  turn: StreamTurnOptions,
  report: TurnReport,
): Promise<TurnEnding> {
  const { model: filename, attachedImage, signal, writeEvent } = turn;
  if (!localInference) return { error: 'Local inference engine is not available in this build.' };

  if (
    isV1CapabilityEnabled('visionSidecar') &&
    visionSidecar?.isVisionModel(filename) &&
    visionSidecar.isInstalled()
  ) {
    try {
      const server = await visionSidecar.ensureStarted({ filename });
      if (!('disabled' in server)) {
        void writeEvent({
          type: 'vision-status',
          engine: 'sidecar',
          model: filename,
          seeing: Boolean(attachedImage),
        });
        return await playOnServer(server, turn, report);
      }
    } catch (error) {
      // Another model would say everything again, and run the same tools a second time.
      if (report.hasBegun() || signal.aborted) throw error;
      void writeEvent({ type: 'vision-status', engine: 'fallback', error: describeProviderFailure(error) });
    }
  }
  return playOnDeviceTurn(localInference, ocr, turn, report);
}
