import { CLOUD_PROVIDERS, type CloudProvider } from '#shared/models/catalog.js';

/** How the ids of a provider's models are told to the user. The first that fits counts. */
const MODEL_NAMES: Record<CloudProvider, [pattern: RegExp, label: string][]> = {
  openai: [
    [/^gpt-6-astra/, 'GPT-6 Astra'],
    [/^gpt-5\.6-sol|^gpt-5\.6$/, 'GPT-5.6 Sol'],
    [/^gpt-5\.6-terra/, 'GPT-5.6 Terra'],
    [/^gpt-5\.6-luna/, 'GPT-5.6 Luna'],
    [/^gpt-5\.5/, 'GPT-5.5'],
    [/^gpt-5\.4-pro$/, 'GPT-5.4 Pro'],
    [/^gpt-5\.4/, 'GPT-5.4'],
    [/^gpt-5\.2/, 'GPT-5.2'],
    [/^gpt-5\.1/, 'GPT-5.1'],
    [/^gpt-5(?!\.)/, 'GPT-5'],
    [/^gpt-4o/, 'GPT-4o'],
  ],
  // Their ids tell name and version, but for this one.
  anthropic: [[/claude-3-5-sonnet/, 'Claude 3.5 Sonnet']],
  google: [
    [/^gemini-3\.8-flash/, 'Gemini 3.8 Flash'],
    [/^gemini-3\.1-pro/, 'Gemini 3.1 Pro'],
    [/^gemini-3-pro/, 'Gemini 3 Pro'],
    [/^gemini-2\.5-pro/, 'Gemini 2.5 Pro'],
    [/^gemini-2\.5-flash/, 'Gemini 2.5 Flash'],
  ],
  xai: [
    [/^grok-3$/, 'Grok 3'],
    [/^grok-3-mini$/, 'Grok 3 Mini'],
    [/^grok-2$/, 'Grok 2'],
  ],
};

export function modelDisplayName(modelId: string, provider: CloudProvider): string {
  const name = provider === 'anthropic' ? readClaudeName(modelId) : readExportedName(modelId);
  return name ?? MODEL_NAMES[provider].find(([pattern]) => pattern.test(modelId))?.[1] ?? modelId;
}

/** ChatGPT's exports call GPT-5.3 `gpt-5-3-thinking`. In `gpt-5-2025-08-07` the date follows. */
function readExportedName(modelId: string): string | undefined {
  const [, major, minor] = /^gpt-(\d+)-(\d)(?!\d)/.exec(modelId) ?? [];
  return major && `GPT-${major}.${minor}`;
}

/** `claude-opus-4-8-1m-20260101` is Claude Opus 4.8 (1M). */
function readClaudeName(modelId: string): string | undefined {
  const found = /claude-([a-z]+)-(\d+)(?:-(\d{1,2})(?![\da-z]))?(-1m)?/.exec(modelId);
  if (!found) return undefined;
  const [, family = '', major, minor, isWide] = found;
  const version = minor ? `${major}.${minor}` : major;
  return `Claude ${family[0]!.toUpperCase()}${family.slice(1)} ${version}${isWide ? ' (1M)' : ''}`;
}

/** Parts of an id that tell apart models of one name, which may cost ten times as much as each other. */
const SIZE = /-(mini|nano|lite|pro)\b/;

/** Nobody can choose these any more, but years of imported chats were held with them. */
const FORMER_MODELS: [pattern: RegExp, label: string][] = [
  [/^gpt-4(?![\do])/, 'GPT-4'],
  [/^gpt-3\.5|^text-davinci-002-render/, 'GPT-3.5'],
];

/** The name of a model whose provider is not known. Local models go by their files. */
export function nameModel(modelId: string): string {
  if (modelId.startsWith('local:')) return shortLocalModelName(modelId.slice('local:'.length));
  const names = CLOUD_PROVIDERS.map((provider) => modelDisplayName(modelId, provider));
  const name =
    names.find((each) => each !== modelId) ??
    FORMER_MODELS.find(([pattern]) => pattern.test(modelId))?.[1] ??
    modelId;
  const [, size = ''] = SIZE.exec(modelId) ?? [];
  return name.toLowerCase().includes(size) ? name : `${name} ${size[0]!.toUpperCase()}${size.slice(1)}`;
}

/** What imports note as the model where none is told. "all" is whom the message was for. */
const NO_MODELS: readonly unknown[] = ['', 'all', 'unknown'];

export function isModelKnown(modelId: string | undefined): modelId is string {
  return modelId !== undefined && !NO_MODELS.includes(modelId);
}

/** Puts names in the place of model ids, which the server uses in its sentences. */
export function nameModelsIn(text: string): string {
  return text.replace(/\b(?:gpt|claude|gemini|grok)-[\w.-]*\w/g, nameModel);
}

/** A downloaded file is named after its origin, its model, its quantisation and the part of it that it holds. */
export function shortLocalModelName(fileName: string): string {
  const name = fileName.replace(/\.gguf$/i, '').replace(/-\d{5}-of-\d{5}$/, '');
  const [, model, tag] = /^hf_[^_]+_(.+?)(?:\.(q\d\w*))?$/i.exec(name) ?? [];
  if (!model) return name;
  return tag ? `${model} (${tag.toUpperCase()})` : model;
}
