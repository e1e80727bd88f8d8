import {
  type CatalogModel,
  type CloudProvider,
  type ModelPreset,
  mapProviders,
  PROVIDERS,
  type PresetId,
} from '#shared/models/catalog.js';

/**
 * The models a user can select, from most capable to cheapest: the distance of two positions tells which enabled model replaces
 * a disabled one.
 */
export const MODEL_CATALOG: Readonly<Record<CloudProvider, readonly Readonly<CatalogModel>[]>> = mapProviders(
  ({ models }) =>
    Object.entries(models).flatMap(([id, { name, tier }]) =>
      name && tier ? [{ id, displayName: name, tier }] : [],
    ),
);

/** The same in the order of menus. */
export const AVAILABLE_MODELS: Readonly<Record<CloudProvider, readonly string[]>> = mapProviders(
  ({ menu }, provider) => menu ?? MODEL_CATALOG[provider].map(({ id }) => id),
);

export const MODEL_PRESETS: Readonly<Record<PresetId, Readonly<ModelPreset>>> = {
  quality: {
    label: 'Best Quality',
    description: 'Most capable models from each provider. Higher cost per request.',
    ...mapProviders(({ presets }) => presets.quality),
  },
  balanced: {
    label: 'Balanced',
    description: 'Strong models at reasonable cost. Recommended for most users.',
    ...mapProviders(({ presets }) => presets.balanced),
  },
  budget: {
    label: 'Budget',
    description: 'Capable and affordable. Great for high-volume or exploratory use.',
    ...mapProviders(({ presets }) => presets.budget),
  },
};

/** Answers chats where the user has chosen no model. */
export const FALLBACK_CHAT_MODEL = PROVIDERS.anthropic.defaultModel;
