import type { CloudProvider } from '#shared/models/catalog.js';

/** Where each provider's own routes are, and what a caller without a key is told. The stream is at `<path>/stream`. */
export const PROVIDER_ROUTES: Record<CloudProvider, { path: string; missingKey: string }> = {
  anthropic: {
    path: '/claude-chat',
    missingKey:
      'Anthropic API key required for direct Claude communication. Please configure it in Settings.',
  },
  openai: {
    path: '/gpt-chat',
    missingKey: 'OpenAI API key required for direct GPT communication. Please configure it in Settings.',
  },
  google: {
    path: '/gemini-chat',
    missingKey: 'Google API key required for direct Gemini communication. Please configure it in Settings.',
  },
  xai: {
    path: '/grok-chat',
    missingKey: 'xAI API key required for Grok communication. Please configure it in Settings.',
  },
};
