import { CLOUD_PROVIDERS, type CloudProvider, PROVIDERS } from '#shared/models/catalog.js';

const ADDRESS = new RegExp(`^/(${CLOUD_PROVIDERS.join('|')})/v1(?:beta)?/models\\b`);

/** All models that a provider has ever had, since some go on listing what they have ended. Undefined at other addresses. */
export function listModels(url = ''): object | undefined {
  const provider = ADDRESS.exec(url)?.[1] as CloudProvider | undefined;
  if (!provider) return undefined;
  const { models, dialect } = PROVIDERS[provider];
  const ids = Object.keys(models);
  return dialect === 'google'
    ? { models: ids.map((id) => ({ name: `models/${id}` })) }
    : { object: 'list', data: ids.map((id) => ({ id })), has_more: false };
}
