import { CLOUD_PROVIDERS, type CloudProvider, PROVIDERS, type Provider } from '#shared/models/catalog.js';
import { findFacts, findServingModel } from '#shared/models/serving-model.js';
import { ownValue } from '#shared/values/unknown-values.js';

export function modelDisplayName(modelId: string, provider: CloudProvider): string {
  const name = provider === 'anthropic' ? readClaudeName(modelId) : readExportedName(modelId);
  const { models, menuNames }: Provider = PROVIDERS[provider];
  const listed = menuNames
    ? menuNames.find(([pattern]) => pattern.test(modelId))?.[1]
    : ownValue(models, modelId)?.name;
  return name ?? listed ?? modelId;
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
    findFacts(modelId)?.name ??
    FORMER_MODELS.find(([pattern]) => pattern.test(modelId))?.[1] ??
    modelId;
  const [, size = ''] = SIZE.exec(modelId) ?? [];
  return name.toLowerCase().includes(size) ? name : `${name} ${size[0]!.toUpperCase()}${size.slice(1)}`;
}

/** What menus say beside a model that its provider has ended. Its name stays as the user knows it. */
export function describeModelEnd(modelId: string): string | undefined {
  const today = new Date().toISOString().slice(0, 10);
  const successor = findServingModel(modelId, today);
  return successor === modelId ? undefined : `ended, ${nameModel(successor)} answers`;
}

/** What imports note as the model where none is told. "all" is whom the message was for. */
const NO_MODELS: readonly unknown[] = ['', 'all', 'unknown'];

export function isModelKnown(modelId: string | undefined): modelId is string {
  return modelId !== undefined && !NO_MODELS.includes(modelId);
}

const MODEL_IDS = CLOUD_PROVIDERS.flatMap((id) => Object.keys(PROVIDERS[id].models));
const FIRST_WORDS = new Set(MODEL_IDS.map((id) => id.split('-')[0]));
const MODEL_ID = new RegExp(`\\b(?:${[...FIRST_WORDS].join('|')})-[\\w.-]*\\w`, 'g');

/** Puts names in the place of model ids, which the server uses in its sentences. */
export function nameModelsIn(text: string): string {
  return text.replace(MODEL_ID, nameModel);
}

/** A downloaded file is named after its origin, its model, its quantisation and the part of it that it holds. */
export function shortLocalModelName(fileName: string): string {
  const name = fileName.replace(/\.gguf$/i, '').replace(/-\d{5}-of-\d{5}$/, '');
  const [, model, tag] = /^hf_[^_]+_(.+?)(?:\.(q\d\w*))?$/i.exec(name) ?? [];
  if (!model) return name;
  return tag ? `${model} (${tag.toUpperCase()})` : model;
}
