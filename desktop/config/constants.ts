import type { CatalogModel, CloudProvider, ModelPreset, PresetId } from '#shared/models/catalog.js';

/**
 * The models a user can select. The first of a list is the provider's default where nothing is chosen, and menus
 * keep this order.
 */
export const AVAILABLE_MODELS: Readonly<Record<CloudProvider, readonly string[]>> = {
  openai: [
    'gpt-6-astra',
    'gpt-5.6-sol',
    'gpt-5.6-terra',
    'gpt-5.6-luna',
    'gpt-5.5',
    'gpt-5.4',
    'gpt-5.4-pro',
    'gpt-5.2',
    'gpt-5.1',
    'gpt-5',
    'gpt-4o',
  ],
  anthropic: [
    'claude-fable-5-1',
    'claude-fable-5',
    'claude-haiku-4-5',
    'claude-opus-5',
    'claude-opus-4-8-1m',
    'claude-opus-4-8',
    'claude-opus-4-7-1m',
    'claude-opus-4-7',
    'claude-opus-4-6',
    'claude-sonnet-5',
    'claude-sonnet-4-6',
    'claude-sonnet-4-5-20250929',
    'claude-sonnet-4-20250514',
    'claude-3-5-sonnet-20241022',
  ],
  google: [
    'gemini-3.8-flash',
    'gemini-3.1-pro-preview',
    'gemini-3-pro-preview',
    'gemini-2.5-pro',
    'gemini-3.7-flash',
    'gemini-3.6-flash',
    'gemini-3.5-flash',
    'gemini-3.5-flash-lite',
    'gemini-2.5-flash',
  ],
  xai: [
    'grok-4.6',
    'grok-4.5',
    'grok-4.3',
    'grok-4.20-0309-reasoning',
    'grok-4.20-0309-non-reasoning',
    'grok-4.20-multi-agent-0309',
    'grok-build-0.1',
    'grok-3',
    'grok-3-mini',
    'grok-2',
  ],
};

/**
 * The same models from most capable to cheapest: the distance of two positions tells which enabled model replaces
 * a disabled one.
 */
export const MODEL_CATALOG: Readonly<Record<CloudProvider, readonly Readonly<CatalogModel>[]>> = {
  openai: [
    { id: 'gpt-6-astra', displayName: 'GPT-6 Astra', tier: 'premium' },
    { id: 'gpt-5.6-sol', displayName: 'GPT-5.6 Sol', tier: 'premium' },
    { id: 'gpt-5.6-terra', displayName: 'GPT-5.6 Terra', tier: 'standard' },
    { id: 'gpt-5.6-luna', displayName: 'GPT-5.6 Luna', tier: 'budget' },
    { id: 'gpt-5.5', displayName: 'GPT-5.5', tier: 'premium' },
    { id: 'gpt-5.4-pro', displayName: 'GPT-5.4 Pro', tier: 'premium' },
    { id: 'gpt-5.4', displayName: 'GPT-5.4', tier: 'standard' },
    { id: 'gpt-5.2', displayName: 'GPT-5.2', tier: 'standard' },
    { id: 'gpt-5.1', displayName: 'GPT-5.1', tier: 'budget' },
    { id: 'gpt-5', displayName: 'GPT-5', tier: 'budget' },
    { id: 'gpt-4o', displayName: 'GPT-4o', tier: 'budget' },
  ],
  anthropic: [
    { id: 'claude-fable-5-1', displayName: 'Claude Fable 5.1', tier: 'premium' },
    { id: 'claude-fable-5', displayName: 'Claude Fable 5', tier: 'premium' },
    { id: 'claude-opus-5', displayName: 'Claude Opus 5', tier: 'premium' },
    { id: 'claude-opus-4-8-1m', displayName: 'Claude Opus 4.8 (1M context)', tier: 'premium' },
    { id: 'claude-opus-4-8', displayName: 'Claude Opus 4.8', tier: 'premium' },
    { id: 'claude-opus-4-7-1m', displayName: 'Claude Opus 4.7 (1M context)', tier: 'premium' },
    { id: 'claude-opus-4-7', displayName: 'Claude Opus 4.7', tier: 'premium' },
    { id: 'claude-opus-4-6', displayName: 'Claude Opus 4.6', tier: 'premium' },
    { id: 'claude-sonnet-5', displayName: 'Claude Sonnet 5', tier: 'standard' },
    { id: 'claude-haiku-4-5', displayName: 'Claude Haiku 4.5', tier: 'budget' },
    { id: 'claude-sonnet-4-6', displayName: 'Claude Sonnet 4.6', tier: 'standard' },
    { id: 'claude-sonnet-4-5-20250929', displayName: 'Claude Sonnet 4.5', tier: 'standard' },
    { id: 'claude-sonnet-4-20250514', displayName: 'Claude Sonnet 4', tier: 'budget' },
    { id: 'claude-3-5-sonnet-20241022', displayName: 'Claude 3.5 Sonnet', tier: 'budget' },
  ],
  google: [
    { id: 'gemini-3.1-pro-preview', displayName: 'Gemini 3.1 Pro', tier: 'premium' },
    { id: 'gemini-3-pro-preview', displayName: 'Gemini 3 Pro', tier: 'standard' },
    { id: 'gemini-2.5-pro', displayName: 'Gemini 2.5 Pro', tier: 'standard' },
    { id: 'gemini-3.8-flash', displayName: 'Gemini 3.8 Flash', tier: 'standard' },
    { id: 'gemini-3.7-flash', displayName: 'Gemini 3.7 Flash', tier: 'standard' },
    { id: 'gemini-3.6-flash', displayName: 'Gemini 3.6 Flash', tier: 'standard' },
    { id: 'gemini-3.5-flash', displayName: 'Gemini 3.5 Flash', tier: 'standard' },
    { id: 'gemini-3.5-flash-lite', displayName: 'Gemini 3.5 Flash-Lite', tier: 'budget' },
    { id: 'gemini-2.5-flash', displayName: 'Gemini 2.5 Flash', tier: 'budget' },
  ],
  xai: [
    { id: 'grok-4.6', displayName: 'Grok 4.6', tier: 'premium' },
    { id: 'grok-4.5', displayName: 'Grok 4.5', tier: 'premium' },
    { id: 'grok-4.3', displayName: 'Grok 4.3', tier: 'premium' },
    { id: 'grok-4.20-0309-reasoning', displayName: 'Grok 4.2 (Reasoning)', tier: 'standard' },
    { id: 'grok-4.20-0309-non-reasoning', displayName: 'Grok 4.2 (Fast)', tier: 'standard' },
    { id: 'grok-4.20-multi-agent-0309', displayName: 'Grok 4.2 (Multi-Agent)', tier: 'standard' },
    { id: 'grok-build-0.1', displayName: 'Grok Build 0.1', tier: 'budget' },
    { id: 'grok-3', displayName: 'Grok 3 (legacy)', tier: 'budget' },
    { id: 'grok-3-mini', displayName: 'Grok 3 Mini (legacy)', tier: 'budget' },
    { id: 'grok-2', displayName: 'Grok 2 (legacy)', tier: 'budget' },
  ],
};

export const MODEL_PRESETS: Readonly<Record<PresetId, Readonly<ModelPreset>>> = {
  quality: {
    label: 'Best Quality',
    description: 'Most capable models from each provider. Higher cost per request.',
    openai: 'gpt-6-astra',
    anthropic: 'claude-fable-5-1',
    google: 'gemini-3.1-pro-preview',
    xai: 'grok-4.6',
  },
  balanced: {
    label: 'Balanced',
    description: 'Strong models at reasonable cost. Recommended for most users.',
    openai: 'gpt-5.6-terra',
    anthropic: 'claude-sonnet-5',
    google: 'gemini-2.5-pro',
    xai: 'grok-4.20-0309-reasoning',
  },
  budget: {
    label: 'Budget',
    description: 'Capable and affordable. Great for high-volume or exploratory use.',
    openai: 'gpt-5.6-luna',
    anthropic: 'claude-haiku-4-5',
    google: 'gemini-3.5-flash-lite',
    xai: 'grok-build-0.1',
  },
};

/** Answers chats where the user has chosen no model. */
export const FALLBACK_CHAT_MODEL = 'claude-sonnet-4-20250514';
