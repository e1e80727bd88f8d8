import { useShownAnswer } from '#lib/server/save-shown.js';
import { reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import type {
  LocalModelList,
  LocalModelStatus,
  LocalModelTools,
  RecommendedModelList,
  UnfinishedDownloadList,
  VisionRuntimeStatus,
} from '#shared/models/local-models.js';
import type { ModelInfo } from '#shared/models/model-info.js';
import { useHardware } from './use-hardware.js';

export const STATUS_PATH = '/api/local-models/status';
export const TOOLS_PATH = '/api/local-models/tools';
/** How the addresses begin whose answers the models on this machine are part of. */
export const CHANGED_BY_MODELS = ['/api/local-models/', '/api/model-info'];

/** Everything about the models on this machine. What cannot be read stays as it was, and the first reason is told. */
export function useLocalModels() {
  const status = useShownAnswer<LocalModelStatus>(STATUS_PATH);
  const list = useAnswer<LocalModelList>('/api/local-models/list');
  const unfinished = useAnswer<UnfinishedDownloadList>('/api/local-models/unfinished');
  const recommended = useAnswer<RecommendedModelList>('/api/local-models/recommended');
  const tools = useShownAnswer<LocalModelTools>(TOOLS_PATH);
  const visionRuntime = useAnswer<VisionRuntimeStatus>('/api/local-models/vision-runtime/status');
  const info = useAnswer<ModelInfo>('/api/model-info');
  const hardware = useHardware(status.data);
  const answers = [status, list, unfinished, recommended, tools, visionRuntime, info];
  return {
    status: status.data,
    hardware,
    models: list.data?.models,
    unfinished: unfinished.data?.downloads,
    recommended: recommended.data?.models,
    tools: tools.data,
    visionRuntime: visionRuntime.data,
    preferredModel: info.data?.selectedModels.preferred,
    error: answers.find(({ error }) => error)?.error,
    // The engine takes seconds to tell what it runs on; the models are there before.
    isLoading: list.isLoading || recommended.isLoading,
    isHardwareLoading: status.isLoading && !hardware,
  };
}

export function reloadLocalModels(): Promise<void> {
  return reloadAnswers(...CHANGED_BY_MODELS);
}
