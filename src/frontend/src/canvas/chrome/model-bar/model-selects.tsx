/*
 * Lays out the model selects in up to three groups: one select for each provider with a key, one
 * for the local files, and one for Lumora, which draws on both. The values come from the props,
 * and a change is not kept here but sent off, through saveModelChoice or, for the default local
 * model, through the choose function of localChoice.
 */
import { currentLumoraModel } from '#lib/settings/lumora-model.js';
import { shortLocalModelName } from '#lib/words/model-names.js';
import { CLOUD_PROVIDERS, type CloudProvider, MAKERS, MODEL_FAMILIES } from '#shared/models/catalog.js';
import type { ModelInfo } from '#shared/models/model-info.js';
import { listModels } from './list-models.js';
import { LocalModelSelect } from './local-model-select.js';
import { ModelGroup } from './model-group.js';
import { ModelSelect } from './model-select.js';
import { saveModelChoice } from './save-model-choice.js';
import type { useLocalChoice } from './use-local-choice.js';

type ModelSelectsProps = {
  choices: ModelInfo;
  /**
   * Decides which providers are offered at all; one without a key appears neither in its own
   * select nor among the Lumora options.
   */
  hasKey: Record<CloudProvider, boolean>;
  localChoice: ReturnType<typeof useLocalChoice>;
};

export function ModelSelects({ choices, hasKey, localChoice }: ModelSelectsProps) {
  const { selectedModels } = choices;
  const { files, chosen, choose } = localChoice;
  // Computed once for two uses: the provider group shows the models as they are, and the Lumora
  // select copies them with the maker's name in front of the label.
  const offered = CLOUD_PROVIDERS.filter((provider) => hasKey[provider]).map((provider) => ({
    provider,
    name: MAKERS[provider],
    label: `${MAKERS[provider]} model for ${MODEL_FAMILIES[provider]} nodes`,
    models: listModels(choices, provider),
  }));

  // A provider select sends only its own entry, so the others are not part of the change. In the
  // Lumora select a local file carries a prefix, such as "local:a.gguf" for a.gguf, which tells it
  // from a provider's model id; the local select passes the bare file name. A current value that
  // matches no option is shown by ModelSelect as the placeholder.
  return (
    <div className="flex min-w-0 divide-x divide-line-strong overflow-x-auto">
      {offered.length > 0 && (
        <ModelGroup caption="Provider Models">
          {offered.map(({ provider, label, models }) => (
            <ModelSelect
              key={provider}
              label={label}
              value={selectedModels[provider] ?? ''}
              options={models}
              onChange={(id) => void saveModelChoice({ models: { [provider]: id } })}
            />
          ))}
        </ModelGroup>
      )}
      {files.length > 0 && (
        <ModelGroup caption="Local Models">
          <LocalModelSelect files={files} chosen={chosen} onChange={(file) => void choose(file)} />
        </ModelGroup>
      )}
      <ModelGroup caption="Lumora">
        <ModelSelect
          label="Lumora — the model that powers identity-aware chat, Roundtable synthesis, and system defaults"
          value={currentLumoraModel(choices)}
          options={[
            ...offered.flatMap(({ name, models }) =>
              models.map((model) => ({ ...model, label: `${name}: ${model.label}` })),
            ),
            ...files.map((file) => ({
              value: `local:${file}`,
              label: `Local: ${shortLocalModelName(file)}`,
            })),
          ]}
          onChange={(selectedModel) => void saveModelChoice({ selectedModel })}
        />
      </ModelGroup>
    </div>
  );
}
