import { AVAILABLE_MODELS, FALLBACK_CHAT_MODEL } from '../../../config/constants.js';
import type { Settings } from '../../../settings/settings.js';
import type { SettingsValues } from '../../../settings/settings-values.js';
import { hasApiKey } from '../providers/provider-keys.js';
import { withUsableKey } from './resolve-model.js';

/**
 * The model that speaks as the assistant. Nobody has chosen the first one, so it gives way to one that the user has a key
 * for; what they have chosen stays, and tells when its key is missing.
 */
export function assistantModel(settings: Partial<SettingsValues>): string {
  const { preferredModel, chatModel } = settings;
  return preferredModel || withUsableKey(chatModel || FALLBACK_CHAT_MODEL, settings);
}

/** Answers for Claude where only OpenAI has a key. */
const CLAUDE_STAND_IN = 'gpt-4o-mini';

/** The chosen model, or the one that stands in for it: replies, bills and memories name who really answered. */
export function findAnsweringModel(model: string, settings: Partial<SettingsValues>): string {
  const needsStandIn = model.startsWith('claude-') && !hasApiKey('anthropic', settings);
  return needsStandIn && hasApiKey('openai', settings) ? CLAUDE_STAND_IN : model;
}

/** The models that features use when their caller names none. Read anew each time, so that a change counts at once. */
export function createModelChoosers(settings: Pick<Settings, 'getSettings'>) {
  const getOrchestratorModel = () => assistantModel(settings.getSettings());

  function getModelForProvider(provider: string): string {
    const { openaiModel, anthropicModel, googleModel, xaiModel } = settings.getSettings();
    switch (provider) {
      case 'openai':
        return openaiModel || AVAILABLE_MODELS.openai[0]!;
      case 'anthropic':
        return anthropicModel || 'claude-sonnet-5';
      case 'google':
        return googleModel || AVAILABLE_MODELS.google[0]!;
      case 'xai':
        return xaiModel || 'grok-3';
      default:
        return getOrchestratorModel();
    }
  }

  return { getModelForProvider, getOrchestratorModel };
}
