import { type CloudProvider, PROVIDERS } from '#shared/models/catalog.js';
import type { ProviderClients } from './provider-clients.js';

/** The ids of all models that a provider says it offers: some go on listing what they have ended. */
export async function listOfferedModels(
  clients: Pick<ProviderClients, 'anthropic' | 'openai' | 'google'>,
  provider: CloudProvider,
): Promise<string[]> {
  const client = await clients[PROVIDERS[provider].dialect](provider);
  const ids: string[] = [];
  for await (const model of await client.models.list()) {
    ids.push('id' in model ? model.id : (model.name ?? '').replace('models/', ''));
  }
  return ids;
}
