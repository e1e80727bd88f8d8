import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { StreamOpenAI } from '../../utils/assistant/lumora-streaming/turn-types.js';
import type { LocalGeneration } from '../../utils/models/local-models/local-generation-types.js';
import type { LocalInference } from '../../utils/models/local-models/local-inference-types.js';
import type { OcrService } from '../../utils/models/ocr/ocr-types.js';
import type { VisionSidecar } from '../../utils/models/vision/vision-sidecar-types.js';

// What chats ask of the models, the text recognition and the vision server that run on this machine.

export type ExecuteRequestTool = (name: string, args: JsonRecord) => Promise<unknown>;

export type WriteEvent = (event: JsonRecord) => void;

export type ChatVisionServer = Pick<
  VisionSidecar,
  'isVisionModel' | 'isInstalled' | 'ensureStarted' | 'getActive'
>;

export type GenerateWithLocalModel = LocalGeneration['generateWithLocalModel'];

export type ChatLocalServices = {
  localInference?: LocalInference;
  ocr?: Pick<OcrService, 'ocrMessages'> | null;
  visionSidecar?: ChatVisionServer | null;
  /** Speaks to the vision server. */
  streamOpenAI: StreamOpenAI;
};
