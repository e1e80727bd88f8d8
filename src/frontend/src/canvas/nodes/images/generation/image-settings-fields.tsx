/*
 * Lets the user pick provider, model, size and quality for an image through up to four selects. It
 * holds no state: the values shown come from already fitted settings, and a selection leaves
 * through `onChange` as an object with just the changed key. `useImageSettings` takes such partial
 * choices and fits the others to them, so a new provider may also change size and quality.
 */
import { nameModel } from '#lib/words/model-names.js';
import { PICTURE_PROVIDERS } from '#shared/models/pictures.js';
import { NodeSelect } from '../../kit/node-select.js';
import { type ImageChoices, type ImageSettings, listImageModels } from './image-settings.js';

/**
 * The id chosen here is later looked up by `findImageProvider` as a key of `PICTURE_PROVIDERS`, so
 * an entry's id has to equal its key; otherwise the first provider would be taken.
 */
const PROVIDERS = Object.values(PICTURE_PROVIDERS).map(({ id, name }) => ({ value: id, label: name }));

type ImageSettingsFieldsProps = {
  settings: ImageSettings;
  onChange: (changed: ImageChoices) => void;
};

export function ImageSettingsFields({ settings, onChange }: ImageSettingsFieldsProps) {
  const { provider, model, size, quality } = settings;
  // Without `sizes` the select still offers the current size. The set below keeps a size that is
  // not on offer selectable: offered A and B with current C gives A, B, C, while current B adds
  // nothing. `qualities` gets no default, as its absence hides the select.
  const { sizes = [], qualities } = provider;
  return (
    <div className="grid grid-cols-2 gap-2">
      <NodeSelect
        label="Provider"
        value={provider.id}
        options={PROVIDERS}
        onChange={(provider) => onChange({ provider })}
      />
      {model && (
        <NodeSelect
          label="Model"
          title={provider.modelNote}
          value={model}
          options={listImageModels(provider).map((id) => ({
            value: id,
            label: `${nameModel(id)} (${provider.models[id]})`,
          }))}
          onChange={(model) => onChange({ model })}
        />
      )}
      <NodeSelect
        label="Size"
        value={size}
        options={[...new Set([...sizes, size])].map(toOption)}
        onChange={(size) => onChange({ size })}
      />
      {qualities && (
        <NodeSelect
          label="Quality"
          value={quality}
          options={qualities.map(toOption)}
          onChange={(quality) => onChange({ quality })}
        />
      )}
    </div>
  );
}

function toOption(value: string) {
  return { value, label: value };
}
