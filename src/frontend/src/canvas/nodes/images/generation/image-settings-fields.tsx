import type { ImageProvider } from '#shared/chat/image-generation.js';
import { NodeSelect } from '../../kit/node-select.js';
import {
  IMAGE_QUALITIES_BY_MODEL,
  IMAGE_SIZES_BY_PROVIDER,
  type ImageSettings,
  type OpenAiImageModel,
} from './image-settings.js';

const PROVIDERS: { value: ImageProvider; label: string }[] = [
  { value: 'openai', label: 'OpenAI' },
  { value: 'gemini', label: 'Google Imagen 4' },
  { value: 'grok', label: 'Grok Aurora' },
];

const MODELS: { value: OpenAiImageModel; label: string }[] = [
  { value: 'dall-e-3', label: 'DALL-E 3 (default)' },
  { value: 'gpt-image-2', label: 'GPT Image 2 (requires OpenAI org verification)' },
];

const MODEL_NOTE =
  'DALL-E 3 works with any OpenAI API key. GPT Image 2 can do more, but OpenAI first wants your organization verified (government ID and a selfie) on the organization settings page of its platform.';

type ImageSettingsFieldsProps = {
  settings: ImageSettings;
  onChange: (changed: Partial<ImageSettings>) => void;
};

export function ImageSettingsFields({ settings, onChange }: ImageSettingsFieldsProps) {
  const { provider, model, size, quality } = settings;
  const sizes = new Set([...IMAGE_SIZES_BY_PROVIDER[provider], size]);
  return (
    <div className="grid grid-cols-2 gap-2">
      <NodeSelect
        label="Provider"
        value={provider}
        options={PROVIDERS}
        onChange={(provider) => onChange({ provider })}
      />
      {provider === 'openai' && (
        <NodeSelect
          label="Model"
          title={MODEL_NOTE}
          value={model}
          options={MODELS}
          onChange={(model) => onChange({ model })}
        />
      )}
      <NodeSelect
        label="Size"
        value={size}
        options={[...sizes].map(toOption)}
        onChange={(size) => onChange({ size })}
      />
      {provider === 'openai' && (
        <NodeSelect
          label="Quality"
          value={quality}
          options={IMAGE_QUALITIES_BY_MODEL[model].map(toOption)}
          onChange={(quality) => onChange({ quality })}
        />
      )}
    </div>
  );
}

function toOption(value: string) {
  return { value, label: value };
}
