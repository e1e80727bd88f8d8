import { mapProviders } from '#shared/models/catalog.js';

export const PROVIDER_MODEL_SETTING = mapProviders((_provider, id) => `${id}Model` as const);
