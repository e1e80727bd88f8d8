import type { RouteContext } from '../../server/route-context.js';
import type {
  DownloadedModel,
  LocalInference,
} from '../../utils/models/local-models/local-inference-types.js';

export type HealthRoutesContext = Pick<
  RouteContext,
  'debugLog' | 'providers' | 'clock' | 'setLocalKeyAside'
> & {
  settingsManager: Pick<RouteContext['settingsManager'], 'getSettings' | 'saveSettings' | 'changeSettings'>;
  usageLog?: Pick<RouteContext['usageLog'], 'recordUsage'>;
  /** Without it, no local model is offered. */
  localInference?: Pick<LocalInference, 'listModels'>;
};

/** A local engine that cannot list its models never keeps the cloud models from showing. */
export async function listDownloadedModels({
  localInference,
  debugLog,
}: HealthRoutesContext): Promise<DownloadedModel[]> {
  try {
    return (await localInference?.listModels()) ?? [];
  } catch {
    debugLog('local models not listed');
    return [];
  }
}
