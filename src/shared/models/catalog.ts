/** The cloud providers, in the order in which every screen and answer lists them. */
export const CLOUD_PROVIDERS = ['openai', 'anthropic', 'google', 'xai'] as const;

export type CloudProvider = (typeof CLOUD_PROVIDERS)[number];

/** As the user knows them, also where a key is asked for. */
export const MAKERS: Readonly<Record<CloudProvider, string>> = {
  openai: 'OpenAI',
  anthropic: 'Anthropic',
  google: 'Google',
  xai: 'xAI',
};

/** What the models of each provider are called. */
export const MODEL_FAMILIES: Readonly<Record<CloudProvider, string>> = {
  openai: 'GPT',
  anthropic: 'Claude',
  google: 'Gemini',
  xai: 'Grok',
};

/** Who serves a model: a cloud provider, or the user's own machine. */
export type ModelProvider = CloudProvider | 'local';

type ModelTier = 'premium' | 'standard' | 'budget';

export type CatalogModel = { id: string; displayName: string; tier: ModelTier };

/** When two presets come to the same models, the first counts as the active one. */
export const PRESET_IDS = ['quality', 'balanced', 'budget'] as const;

export type PresetId = (typeof PRESET_IDS)[number];

/** One model for every provider, chosen together. */
export type ModelPreset = { label: string; description: string } & Record<CloudProvider, string>;

/** The models the user left enabled; a provider without a list has all its models enabled. */
export type EnabledModels = Record<string, string[]>;
