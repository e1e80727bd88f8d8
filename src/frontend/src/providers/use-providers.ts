import type { ModelsAnswer, ProvidersAnswer } from '../../../shared/models/provider-health.js';
import { useRequest } from '../lib/use-request.js';
import { useWindowEvent } from '../lib/window-events.js';

/** Keys and models as the server has them; read again whenever anybody changes them. */
export function useProviders() {
  const status = useRequest<ProvidersAnswer>('/api/health/providers');
  const models = useRequest<ModelsAnswer>('/api/health/models');

  const reload = () => {
    void status.reload();
    void models.reload();
  };
  useWindowEvent('kestrelbay:refresh-model-info', reload);

  return {
    providers: status.data?.providers,
    optional: status.data?.optional ?? {},
    models: models.data,
    error: status.error,
    modelsError: models.error,
    isLoading: status.isLoading,
    reload,
  };
}
