import { listProviders, PROVIDERS } from '#shared/models/catalog.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../../server/route-context.js';
import type { Settings, SettingsValues } from '../../../settings/settings.js';
import { isLocalModelId } from '../../models/model-id/model-id.js';
import { pickDefaultModel } from '../../models/model-policy/default-model.js';
import { PROVIDER_MODEL_SETTING } from '../../models/model-policy/provider-settings.js';
import { effectiveFor, LOCAL_ANY } from '../../models/model-policy/resolve-model.js';
import { hasApiKey } from '../../models/providers/provider-keys.js';

export type ProfileWriterServices = Pick<RouteContext, 'writeText' | 'debugLog'> & {
  settingsManager: Pick<Settings, 'getSettings'>;
};

type ProfileTextRequest = {
  system: string;
  prompt: string;
  maxTokens: number;
  route: string;
  feature: string;
  /** Under which a local run counts, where that is another one. */
  localFeature?: string;
  /** The user chose the local model for this text, so no provider may see it. */
  isLocal?: boolean;
};

/** Empty, with the reason for the user, when no model has written it. */
type ProfileText = { text: string; problem?: string };

/** Has a model write about the user: each caller has something to show without it. The settings choose the model. */
export async function writeForProfile(
  services: ProfileWriterServices,
  { isLocal = false, feature, localFeature = feature, ...request }: ProfileTextRequest,
): Promise<ProfileText> {
  const settings = services.settingsManager.getSettings();
  const model =
    isLocal || isLocalModelId(effectiveFor('profileProse', settings)) ? LOCAL_ANY : pickCloudModel(settings);
  if (!model) return { text: '', problem: 'Add a key under Tools → API Providers.' };
  try {
    const { text, isTruncated } = await services.writeText({
      ...request,
      model,
      feature: model === LOCAL_ANY ? localFeature : feature,
    });
    return isTruncated ? { text: '', problem: 'The answer was too long and broke off' } : { text };
  } catch (error) {
    const problem = errorMessage(error);
    services.debugLog(`[profile] no text for ${feature}: ${problem}`);
    return { text: '', problem };
  }
}

/** Null without any key. Models of a provider are taken from the user's choices for background work and for chats. */
export function pickCloudModel(settings: SettingsValues): string | null {
  const { processingModel, preferredModel, chatModel } = settings;
  const choose = (prefix: string, fallback: string) =>
    [processingModel, preferredModel, chatModel].find((model) => model?.startsWith(prefix)) ?? fallback;
  if (hasApiKey('anthropic', settings)) return choose('claude-', PROVIDERS.anthropic.defaultModel);
  if (hasApiKey('openai', settings)) return choose('gpt-', PROVIDERS.openai.presets.budget);
  const provider = listProviders('google').find((id) => hasApiKey(id, settings));
  return provider
    ? settings[PROVIDER_MODEL_SETTING[provider]] || pickDefaultModel({ provider, settings })
    : null;
}
