import { ANTHROPIC } from './providers/anthropic.js';
import { GOOGLE } from './providers/google.js';
import type { ModelTier } from './providers/model-facts.js';
import { OPENAI } from './providers/openai.js';
import type { Provider } from './providers/provider.js';
import { XAI } from './providers/xai.js';

export { PRESET_IDS, type PresetId, type Provider } from './providers/provider.js';

/** The cloud providers, in the order in which every screen and answer lists them. A new one is a file like theirs and a line here. */
export const PROVIDERS = { openai: OPENAI, anthropic: ANTHROPIC, google: GOOGLE, xai: XAI };

export type CloudProvider = keyof typeof PROVIDERS;

/** Who serves a model: a cloud provider, or the user's own machine. */
export type ModelProvider = CloudProvider | 'local';

export type ModelFamily = (typeof PROVIDERS)[CloudProvider]['family'];

/** What the names of nodes, routes and stored choices call their models, such as `grok` in `grokInput`. */
export type FamilyKey = Lowercase<ModelFamily>;

type Describe<Value> = (provider: Provider, id: CloudProvider) => Value;

export const CLOUD_PROVIDERS = Object.keys(PROVIDERS) as CloudProvider[];

export const FAMILY_KEYS = mapProviders(({ family }) => family.toLowerCase() as FamilyKey);

/** One value for each provider. */
export function mapProviders<Value>(describe: Describe<Value>): Record<CloudProvider, Value> {
  return mapBy((id) => id, describe);
}

/** The same under the names of settings, such as `xaiModel`. */
export function mapProviderFields<Ending extends 'ApiKey' | 'Model', Value>(
  ending: Ending,
  describe: Describe<Value>,
): Record<`${CloudProvider}${Ending}`, Value> {
  return mapBy((id) => `${id}${ending}` as const, describe);
}

/** The same for their families, such as `grok`. */
export function mapFamilies<Value>(describe: Describe<Value>): Record<FamilyKey, Value> {
  return mapBy((id) => FAMILY_KEYS[id], describe);
}

/** The same for the types of their nodes on the canvas, such as `grokInput`. */
export function mapFamilyNodes<Ending extends 'Input' | 'Response', Value>(
  ending: Ending,
  describe: Describe<Value>,
): Record<`${FamilyKey}${Ending}`, Value> {
  return mapBy((id) => `${FAMILY_KEYS[id]}${ending}` as const, describe);
}

/** The same under names of any kind. */
export function mapBy<Key extends string, Value>(
  toKey: (id: CloudProvider) => Key,
  describe: Describe<Value>,
): Record<Key, Value> {
  const entries = CLOUD_PROVIDERS.map((id) => [toKey(id), describe(PROVIDERS[id], id)]);
  return Object.fromEntries(entries) as Record<Key, Value>;
}

/** All of them, led by some. */
export function listProviders(...first: CloudProvider[]): CloudProvider[] {
  return [...new Set([...first, ...CLOUD_PROVIDERS])];
}

/** The order in which menus and sentences name them. */
export const NAMED_PROVIDERS = listProviders('anthropic');

/** As the user knows them, also where a key is asked for. */
export const MAKERS = mapProviders(({ maker }) => maker);

/** What the models of each provider are called. */
export const MODEL_FAMILIES = mapProviders((_provider, id): ModelFamily => PROVIDERS[id].family);

/** For sentences: "Claude, GPT, …". */
export const FAMILY_NAMES = NAMED_PROVIDERS.map((id) => MODEL_FAMILIES[id]).join(', ');

/** Where each answers. It streams at `<path>/stream`. */
export const CHAT_PATHS = mapProviders((_provider, id) => `/api/${FAMILY_KEYS[id]}-chat`);

/** Whose model it is, by the beginning of its id. */
export function findCloudProvider(modelId: string): CloudProvider | undefined {
  return CLOUD_PROVIDERS.find((id) =>
    PROVIDERS[id].modelPrefixes.some((prefix) => modelId.startsWith(prefix)),
  );
}

export type CatalogModel = { id: string; displayName: string; tier: ModelTier };

/** One model for every provider, chosen together. */
export type ModelPreset = { label: string; description: string } & Record<CloudProvider, string>;

/** The models the user left enabled; a provider without a list has all its models enabled. */
export type EnabledModels = Record<string, string[]>;
