export const DEFAULT_CONTEXT_THRESHOLD = 24_000;

/**
 * How many tokens of context a model works well with: 70 % of its window from 500,000 tokens on, 75 % of a smaller
 * one.
 */
const MODEL_CONTEXT_THRESHOLDS: ReadonlyMap<string, number> = new Map([
  ...withThreshold(700_000, [
    'claude-fable-5-1',
    'claude-fable-5',
    'claude-opus-5',
    'claude-opus-4-8-1m',
    'claude-opus-4-7-1m',
    'claude-sonnet-5',
    'gemini-3.1-pro-preview',
    'gemini-3-pro-preview',
    'gemini-2.5-pro',
    'gemini-2.5-flash',
    'grok-4.3',
    'grok-4.20-0309-reasoning',
    'grok-4.20-0309-non-reasoning',
    'grok-4.20-multi-agent-0309',
  ]),
  ...withThreshold(735_000, ['gpt-6-astra', 'gpt-5.6-sol', 'gpt-5.6-terra', 'gpt-5.6-luna']),
  ...withThreshold(350_000, ['grok-4.6', 'grok-4.5']),
  ...withThreshold(192_000, ['grok-build-0.1']),
  ...withThreshold(150_000, [
    'claude-opus-4-8',
    'claude-opus-4-7',
    'claude-opus-4-6',
    'claude-haiku-4-5',
    'claude-sonnet-4-6',
    'claude-sonnet-4-5-20250929',
    'claude-sonnet-4-20250514',
    'claude-3-5-sonnet-20241022',
    'gpt-5.5',
    'gpt-5.4-pro',
    'gpt-5.4',
    'gpt-5.2',
  ]),
  ...withThreshold(96_000, ['gpt-5.1', 'gpt-5', 'gpt-4o', 'grok-3', 'grok-3-mini', 'grok-2']),
]);

/** For models that are newer than the table; the first match counts. */
const FAMILY_THRESHOLDS: [RegExp, number][] = [
  [/-1m|1m\]/, 700_000],
  [/claude-opus-4|claude-sonnet-4|^gpt-5/, 150_000],
  [/^gpt-4/, 96_000],
  [/^gemini-|^grok-4/, 700_000],
  [/^grok-/, 96_000],
];

export function getThresholdForModel(modelId: unknown): number {
  if (typeof modelId !== 'string') return DEFAULT_CONTEXT_THRESHOLD;
  const family = FAMILY_THRESHOLDS.find(([pattern]) => pattern.test(modelId));
  return MODEL_CONTEXT_THRESHOLDS.get(modelId) ?? family?.[1] ?? DEFAULT_CONTEXT_THRESHOLD;
}

function withThreshold(threshold: number, modelIds: string[]): [string, number][] {
  return modelIds.map((id) => [id, threshold]);
}
