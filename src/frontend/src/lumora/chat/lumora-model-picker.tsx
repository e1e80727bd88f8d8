import { useAnswer } from '#lib/server/use-answer.js';
import { currentLumoraModel } from '#lib/settings/lumora-model.js';
import { useLocalModelFiles } from '#lib/settings/use-local-model-files.js';
import { useProviderAvailability } from '#lib/settings/use-provider-availability.js';
import { Select, type SelectOption } from '#lib/ui/select.js';
import { describeModelEnd, modelDisplayName, nameModel } from '#lib/words/model-names.js';
import { MAKERS, NAMED_PROVIDERS } from '#shared/models/catalog.js';
import type { ModelInfo } from '#shared/models/model-info.js';
import { saveModelChoice } from '../../canvas/chrome/model-bar/save-model-choice.js';

const GROUPS = NAMED_PROVIDERS.map((provider) => ({
  provider,
  group: provider === 'anthropic' ? 'Claude' : MAKERS[provider],
}));

/** The model that speaks as Lumora from the next message on. */
export function LumoraModelPicker() {
  const { data: info } = useAnswer<ModelInfo>('/api/model-info');
  const hasKey = useProviderAvailability();
  const files = useLocalModelFiles() ?? [];
  if (!info || !hasKey.loaded) return null;

  const current = currentLumoraModel(info);
  const options: SelectOption[] = [
    ...GROUPS.filter(({ provider }) => hasKey[provider]).flatMap(({ provider, group }) =>
      (info.availableModels[provider] ?? []).map((id) => ({
        value: id,
        label: modelDisplayName(id, provider),
        detail: describeModelEnd(id),
        group,
      })),
    ),
    ...files.map((file) => ({
      value: `local:${file}`,
      ...splitFileName(file),
      group: 'Local (on-device)',
    })),
  ];
  const title = `Lumora model — currently: ${current}`;
  return (
    <div title={title} className="min-w-16 max-w-60">
      <Select
        label={title}
        isLabelHidden
        isSmall
        value={options.some(({ value }) => value === current) ? current : ''}
        placeholder={nameModel(current)}
        options={options}
        onChange={(selectedModel) => void saveModelChoice({ selectedModel })}
      />
    </div>
  );
}

/** A downloaded file is named after its origin, its model and how far that was compressed. */
function splitFileName(file: string): Pick<SelectOption, 'label' | 'detail'> {
  const name = file.replace(/^hf_[^_]+_/, '').replace(/\.gguf$/i, '');
  const [compression] = /[.-]q\d.*$/i.exec(name) ?? [''];
  return { label: name.slice(0, name.length - compression.length), detail: compression.slice(1) };
}
