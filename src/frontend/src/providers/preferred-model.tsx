import { useAttempts } from '#lib/server/use-attempts.js';
import { Select, type SelectOption } from '#lib/ui/select.js';
import { describeModelEnd, nameModel } from '#lib/words/model-names.js';
import { CLOUD_PROVIDERS } from '#shared/models/catalog.js';
import type { ModelsAnswer, ProvidersAnswer } from '#shared/models/provider-health.js';
import { nameLocalModelId } from '../local-models/local-model-facts.js';
import { changeModels } from './change-models.js';

type PreferredModelProps = { models: ModelsAnswer; providers: ProvidersAnswer['providers'] };

/** The model that speaks as Lumora. New projects begin with its provider. */
export function PreferredModel({ models, providers }: PreferredModelProps) {
  const { attempt, isRunning } = useAttempts();
  const preferred = models.preferredModel;
  const options = listModels(models, providers);
  // The key of its provider may be gone: then the field says what is wrong.
  const isUsable = options.some(({ value }) => value === preferred);
  const known = isUsable ? options : [{ value: preferred, label: nameModel(preferred) }, ...options];
  return (
    <div className="flex flex-wrap items-center justify-between gap-x-8 gap-y-2">
      <div className="min-w-52 flex-1">
        <p className="font-medium text-sm">Lumora speaks with</p>
        <p className="text-ink-faint text-sm">
          This is your preferred model, and new projects begin with its provider. The choices above leave it
          as it is. They set what each provider answers with when you call that provider itself.
        </p>
        {!isUsable && <p className="mt-1 text-sm text-sun">This one cannot answer now. Choose another.</p>}
      </div>
      <Select
        label="Lumora speaks with"
        isLabelHidden
        placeholder="Choose a model"
        className="w-64"
        value={preferred}
        options={known}
        disabled={isRunning()}
        onChange={(modelId) =>
          attempt('The models were not changed', () =>
            changeModels('/api/health/preferred-model', { modelId }),
          )
        }
      />
    </div>
  );
}

/** Those that can answer: their provider has a key, or they lie on this computer. */
function listModels({ catalog }: ModelsAnswer, providers: ProvidersAnswer['providers']): SelectOption[] {
  return [
    ...CLOUD_PROVIDERS.filter((id) => providers[id]?.hasKey).flatMap((id) =>
      catalog[id]
        .filter(({ enabled }) => enabled)
        .map((model) => ({
          value: model.id,
          label: model.displayName,
          detail: describeModelEnd(model.id),
          group: providers[id].name,
        })),
    ),
    ...(catalog.local ?? []).map(({ id }) => ({
      value: id,
      label: nameLocalModelId(id),
      group: 'On this computer',
    })),
  ];
}
