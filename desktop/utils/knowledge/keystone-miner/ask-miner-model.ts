import { MAKERS } from '#shared/models/catalog.js';
import type { RouteContext } from '../../../server/route-context.js';
import { isLocalModelId, resolveModelProvider } from '../../models/model-id/model-id.js';
import { cloudModelFor, resolveFor, withUsableKey } from '../../models/model-policy/resolve-model.js';
import { hasApiKey } from '../../models/providers/provider-keys.js';

export type MinerModelServices = Pick<RouteContext, 'settingsManager' | 'writeText'>;

type Question = {
  system: string;
  prompt: string;
  /** The provider that the request names; without one, that of the settings. */
  provider?: string;
};

const MODEL_FUNCTION = 'keystoneMiner';
const MAX_TOKENS = 4096;

/** Has the miner's model write a text. What is meant for a model on this machine goes to no provider. */
export function createMinerModel({ settingsManager, writeText }: MinerModelServices) {
  return async function askMinerModel({ provider, ...texts }: Question): Promise<string> {
    const settings = settingsManager.getSettings();
    const options = { provider };
    const assigned = resolveFor(MODEL_FUNCTION, settings, options);
    const isLocal = isLocalModelId(assigned);
    // In the cloud, a provider that the request names comes before the model that was assigned to the miner.
    const cloudModel = provider
      ? cloudModelFor(MODEL_FUNCTION, settings, options)
      : withUsableKey(assigned, settings);
    const cloudProvider = resolveModelProvider(cloudModel);
    if (!isLocal && cloudProvider !== 'local' && !hasApiKey(cloudProvider, settings)) {
      throw new Error(`${MAKERS[cloudProvider]} API key not configured`);
    }
    const { text, isTruncated } = await writeText({
      ...texts,
      functionKey: MODEL_FUNCTION,
      cloudModel,
      maxTokens: MAX_TOKENS,
      feature: 'keystone-mining',
      route: '/api/keystone-miner',
    });
    if (isTruncated) throw new Error('The answer of the model broke off');
    return text;
  };
}
