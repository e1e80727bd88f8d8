import type { CloudProvider } from '#shared/models/catalog.js';

type SetupProvider = {
  id: CloudProvider;
  name: string;
  hint: string;
  dotLook: string;
  /** How the provider's keys usually begin. */
  placeholder: string;
};

export const SETUP_PROVIDERS: readonly SetupProvider[] = [
  { id: 'openai', name: 'OpenAI', hint: 'GPT models', dotLook: 'bg-gpt', placeholder: 'sk-…' },
  {
    id: 'anthropic',
    name: 'Anthropic',
    hint: 'Claude models',
    dotLook: 'bg-claude',
    placeholder: 'sk-ant-…',
  },
  { id: 'google', name: 'Google', hint: 'Gemini models', dotLook: 'bg-gemini', placeholder: 'AIza…' },
  { id: 'xai', name: 'xAI', hint: 'Grok models', dotLook: 'bg-grok', placeholder: 'xai-…' },
];
