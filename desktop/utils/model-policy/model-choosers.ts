import { AVAILABLE_MODELS, FALLBACK_CHAT_MODEL } from '../../config/constants.js';
import type { Settings } from '../../settings/settings.js';

/** The models that features use when their caller names none. Read anew each time, so that a change counts at once. */
export function createModelChoosers(settings: Pick<Settings, 'getSettings'>) {
  function getOrchestratorModel(): string {
    const { preferredModel, chatModel } = settings.getSettings();
    return preferredModel || chatModel || FALLBACK_CHAT_MODEL;
  }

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
