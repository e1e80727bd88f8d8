import { PROVIDER_THEME } from '../../../graph/node-themes.js';

/** Who gave an answer that is compared, by the type of its node. Other types go by the label of their node. */
export const COMPARISON_SOURCE_STYLES: Readonly<Record<string, { label: string; colour: string }>> = {
  claudeResponse: { label: 'Claude', colour: PROVIDER_THEME.claude.accent },
  gptResponse: { label: 'GPT', colour: PROVIDER_THEME.gpt.accent },
  geminiResponse: { label: 'Gemini', colour: PROVIDER_THEME.gemini.accent },
  localChatResponse: { label: 'Local', colour: PROVIDER_THEME.local.accent },
  lumoraResponse: { label: 'Lumora', colour: PROVIDER_THEME.lumora.accent },
  enhancedLumoraResponse: { label: 'Lumora', colour: PROVIDER_THEME.enhanced.accent },
};
