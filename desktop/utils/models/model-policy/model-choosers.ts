import { CLOUD_PROVIDERS, PROVIDERS } from '#shared/models/catalog.js';
import { FALLBACK_CHAT_MODEL } from '../../../config/constants.js';
import type { Settings } from '../../../settings/settings.js';
import type { SettingsValues } from '../../../settings/settings-values.js';
import { hasApiKey } from '../providers/provider-keys.js';
import { readChosenModel } from './provider-settings.js';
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
const CLAUDE_STAND_IN = PROVIDERS.openai.presets.budget;

/** The chosen model, or the one that stands in for it: replies, bills and memories name who really answered. */
export function findAnsweringModel(model: string, settings: Partial<SettingsValues>): string {
  const needsStandIn = model.startsWith('claude-') && !hasApiKey('anthropic', settings);
  return needsStandIn && hasApiKey('openai', settings) ? CLAUDE_STAND_IN : model;
}

/**
 * The models that features use when their caller names none. Read anew each time, so that a change counts at once. Where a
 * provider has ended the chosen one, its successor is named: output limits, bills and memories go by this name.
 */
export function createModelChoosers(
  settings: Pick<Settings, 'getSettings'>,
  findServing = (model: string) => model,
) {
  const getOrchestratorModel = () => findServing(assistantModel(settings.getSettings()));

  function getModelForProvider(provider: string): string {
    const known = CLOUD_PROVIDERS.find((each) => each === provider);
    return known ? findServing(readChosenModel(known, settings.getSettings())) : getOrchestratorModel();
  }

  return { getModelForProvider, getOrchestratorModel };
}
