import { useAnswer } from '#lib/server/use-answer.js';
import type { ModelInfo } from '#shared/models/model-info.js';
import { modelDisplayLabel, providerDisplayName } from './model-badge-names.js';

/** Names the one active model, where the server does not offer a choice for each provider. */
export function ModelBadge() {
  const { data } = useAnswer<Partial<ModelInfo>>('/api/model-info');
  if (!data || (data.availableModels && data.selectedModels)) return null;
  const { provider, model = '' } = data;
  return (
    <p className="flex shrink-0 items-center gap-1.5 text-ink-soft text-xs">
      <span aria-hidden className="text-good">
        ●
      </span>
      {providerDisplayName(provider)}
      <span aria-hidden className="text-ink-faint">
        |
      </span>
      <span title={model}>{modelDisplayLabel(model)}</span>
    </p>
  );
}
