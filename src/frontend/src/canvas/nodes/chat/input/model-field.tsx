import { useAnswer } from '#lib/server/use-answer.js';
import { currentLumoraModel } from '#lib/settings/lumora-model.js';
import { useProviderAvailability } from '#lib/settings/use-provider-availability.js';
import { raise } from '#lib/window/window-events.js';
import type { ChatProvider } from '#shared/graph/node-families.js';
import { CLOUD_PROVIDERS } from '#shared/models/catalog.js';
import type { ModelInfo } from '#shared/models/model-info.js';
import { listModels } from '../../../chrome/model-bar/list-models.js';
import { ModelSelect } from '../../../chrome/model-bar/model-select.js';
import { saveModelChoice } from '../../../chrome/model-bar/save-model-choice.js';
import { useController } from '../../../controller/canvas-context.js';
import { createNodeCreators } from '../../../palette/node-creators.js';
import { NodeButton } from '../../kit/node-button.js';
import { CLOUD_PROVIDER_OF } from '../../kit/provider-needs.js';

/** A large canvas shows many messages that are still to be written. */
const SHARED = { freshForMs: 5000 };

/** Whoever wonders which model to choose may ask several at once. */
const COMPARISON = { value: 'compare', label: 'Compare several models…' };

const CLOSING_MS = 50;

/** Who will answer, where the message is written. The choice holds for all messages to this provider. */
export function ModelField({ provider }: { provider: Exclude<ChatProvider, 'local'> }) {
  const { data } = useAnswer<ModelInfo>('/api/model-info', SHARED);
  const availability = useProviderAvailability();
  const { canvas } = useController();
  const choose = (value: string, save: () => Promise<unknown>) => {
    // The list gives the focus back as it closes; then the new node takes it.
    if (value === COMPARISON.value) setTimeout(createNodeCreators(canvas).onAddRoundtable, CLOSING_MS);
    else void save();
  };
  if (!data || !availability.loaded) return null;

  if (provider === 'lumora') {
    const models = CLOUD_PROVIDERS.filter((id) => availability[id]).flatMap((id) => listModels(data, id));
    return (
      <span className="flex items-center gap-1.5 text-ink-faint text-xs">
        Model:
        <ModelSelect
          label="Model that Lumora answers with"
          value={currentLumoraModel(data)}
          options={[...models, COMPARISON]}
          onChange={(selectedModel) => choose(selectedModel, () => saveModelChoice({ selectedModel }))}
        />
      </span>
    );
  }
  const id = CLOUD_PROVIDER_OF[provider];
  if (!availability[id]) {
    return (
      <NodeButton look="quiet" className="text-sun!" onClick={() => raise('kestrelbay:open-api-providers')}>
        Add an API key
      </NodeButton>
    );
  }
  return (
    <ModelSelect
      label="Model that answers"
      value={data.selectedModels[id] ?? ''}
      options={[...listModels(data, id), COMPARISON]}
      onChange={(model) => choose(model, () => saveModelChoice({ models: { [id]: model } }))}
    />
  );
}
