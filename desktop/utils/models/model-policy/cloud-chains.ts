import { type CloudProvider, PROVIDERS } from '#shared/models/catalog.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { FALLBACK_CHAT_MODEL } from '../../../config/constants.js';
import type { SettingsValues } from '../../../settings/settings-values.js';
import { hasApiKey } from '../providers/provider-keys.js';
import { pickDefaultModel } from './default-model.js';
import { PROVIDER_MODEL_SETTING } from './provider-settings.js';

/** What a caller may ask of a cloud chain; each chain reads only the option meant for it. */
export type CallOptions = {
  /** Daily insight: a model the caller chose. */
  override?: string;
  /** Memo generation: the voice of the memo, a provider or the assistant persona. */
  genus?: string;
  /** Keystone miner: a provider the caller asks for. */
  provider?: string;
};

export type CloudChain = (settings: Partial<SettingsValues>, options: CallOptions) => string;

const { anthropic, openai, google } = PROVIDERS;

/** Where a chain ends when the settings say nothing. */
export const LEGACY = {
  processingDefault: google.presets.budget,
  ideaMinerAnthropic: 'claude-sonnet-4-6',
  keystoneAnthropic: 'claude-sonnet-4-6',
  keystoneGoogle: google.defaultModel,
  keystoneOpenai: openai.defaultModel,
  timelineAnthropic: anthropic.presets.balanced,
  timelineOpenai: openai.presets.balanced,
  timelineGoogle: google.presets.budget,
  threadBriefOpenai: openai.presets.budget,
  threadBriefAnthropic: anthropic.presets.budget,
  lumoraChat: FALLBACK_CHAT_MODEL,
} as const;

/** The providers that the miners know how to call, in their order of preference. */
const MINER_PROVIDERS: readonly CloudProvider[] = ['anthropic', 'openai', 'google'];

export const processing: CloudChain = ({ processingModel }) => processingModel || LEGACY.processingDefault;

export const dailyInsight: CloudChain = (settings, options) =>
  options.override || processing(settings, options);

export const ideaMiner: CloudChain = (settings) =>
  settings.processingModel || settings.anthropicModel || LEGACY.ideaMinerAnthropic;

export const memoGeneration: CloudChain = (settings, options) => {
  const { genus = '' } = options;
  if (genus === 'lumora' && settings.preferredModel) return settings.preferredModel;
  const modelSetting = ownValue(PROVIDER_MODEL_SETTING, genus);
  return (modelSetting && settings[modelSetting]) || processing(settings, options);
};

export const keystoneMiner: CloudChain = (settings, options) => {
  switch (options.provider?.toLowerCase() || firstMinerProvider(settings)) {
    case 'anthropic':
      return settings.anthropicModel || LEGACY.keystoneAnthropic;
    case 'google':
      return settings.googleModel || LEGACY.keystoneGoogle;
    default:
      return settings.openaiModel || LEGACY.keystoneOpenai;
  }
};

export const timeline: CloudChain = (settings) => {
  switch (firstMinerProvider(settings)) {
    case 'anthropic':
      return settings.anthropicModel || LEGACY.timelineAnthropic;
    case 'openai':
      return settings.openaiModel || LEGACY.timelineOpenai;
    case 'google':
      return settings.googleModel || LEGACY.timelineGoogle;
    default:
      return LEGACY.timelineAnthropic;
  }
};

export const profileProse: CloudChain = (settings) =>
  settings.processingModel ||
  settings.googleModel ||
  pickDefaultModel({ provider: 'google', settings }) ||
  LEGACY.processingDefault;

export const threadBrief: CloudChain = (settings, options) => {
  if (hasApiKey('openai', settings)) return LEGACY.threadBriefOpenai;
  if (hasApiKey('anthropic', settings)) return LEGACY.threadBriefAnthropic;
  return processing(settings, options);
};

export const newsDigest: CloudChain = (settings, options) =>
  settings.processingModel || lumoraChat(settings, options);

export const lumoraChat: CloudChain = (settings) =>
  settings.preferredModel || settings.chatModel || LEGACY.lumoraChat;

function firstMinerProvider(settings: Partial<SettingsValues>): CloudProvider | undefined {
  return MINER_PROVIDERS.find((provider) => hasApiKey(provider, settings));
}
