import type { ModelsAnswer, ProvidersAnswer } from '../../../shared/models/provider-health.js';
import { useAnswer } from '../lib/use-answer.js';
import { useWindowEvent } from '../lib/window-events.js';

/** Keys and models as the server has them; read again whenever anybody changes them. */
export function useProviders() {
  const status = useAnswer<ProvidersAnswer>('/api/health/providers');
  const models = useAnswer<ModelsAnswer>('/api/health/models');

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
