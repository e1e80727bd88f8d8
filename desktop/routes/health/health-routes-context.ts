import type { Clock } from '../../../src/backend/base/clock/clock.js';
import type { RouteContext } from '../../server/route-context.js';
import type { LocalInference, LocalModel } from '../../server/service-types.js';
import type { ProviderClients } from '../../utils/providers/provider-clients.js';

export type HealthRoutesContext = Pick<RouteContext, 'debugLog'> & {
  settingsManager: Pick<RouteContext['settingsManager'], 'getSettings' | 'saveSettings'>;
  usageLog?: Pick<RouteContext['usageLog'], 'recordUsage'>;
  /** Without it, no local model is offered. */
  localInference?: Pick<LocalInference, 'listModels'>;
  providers: ProviderClients;
  clock?: Clock;
};

/** A local engine that cannot list its models never keeps the cloud models from showing. */
export async function listDownloadedModels({
  localInference,
  debugLog,
}: HealthRoutesContext): Promise<LocalModel[]> {
  try {
    return (await localInference?.listModels()) ?? [];
  } catch {
    debugLog('local models not listed');
    return [];
  }
}
