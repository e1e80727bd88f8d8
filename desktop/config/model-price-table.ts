/** Prices in US dollars; token rates are per million tokens. */
export type PriceRow = {
  input: number;
  output: number;
  cacheRead: number;
  cacheWrite?: number;
  /** Rates for prompts above `tierThreshold`; the names keep 200k whatever the threshold. */
  inputAbove200k?: number;
  outputAbove200k?: number;
  cacheReadAbove200k?: number;
  /** 200,000 tokens when absent. */
  tierThreshold?: number;
  perCallCost?: number;
  perResourcePrice?: number;
  /** Units of a quota that is not money. */
  unitsPerCall?: number;
  /** When the row was last checked against the provider's price list. */
  verifiedAt: string;
};

const VERIFIED_AT = '2026-09-08';

/**
 * The price of every model and paid service by exact id; `*` stands for any other id of its provider. Models billed
 * per image have zero rows, so their calls do not count as missing a price.
 */
export const MODEL_PRICING: Readonly<Record<string, Readonly<Record<string, Readonly<PriceRow>>>>> = {
  openai: {
    'gpt-6-astra': {
      ...tokens(10, 50, 1),
      inputAbove200k: 20,
      outputAbove200k: 75,
      tierThreshold: 272_000,
    },
    'gpt-5.6-sol': tokens(4, 20, 0.4),
    'gpt-5.6-terra': tokens(2, 12, 0.2),
    'gpt-5.6-luna': tokens(0.2, 1.2, 0.02),
    'gpt-5.5': tokens(5, 30, 0.5),
    'gpt-5.5-pro': tokens(30, 180, 30),
    'gpt-5.4': tokens(2.5, 15, 0.25),
    'gpt-5.4-mini': tokens(0.75, 4.5, 0.075),
    'gpt-5.4-nano': tokens(0.2, 1.25, 0.02),
    'gpt-5.4-pro': tokens(30, 180, 30),
    'gpt-5.2': tokens(2.5, 15, 0.25),
    'gpt-5.1': tokens(0.75, 4.5, 0.075),
    'gpt-5': tokens(0.5, 2, 0.05),
    'gpt-4o': tokens(2.5, 10, 1.25),
    'gpt-4o-mini': tokens(0.15, 0.6, 0.075),
    'gpt-image-2': tokens(8, 30, 2),
    'gpt-image-1.5': tokens(8, 32, 2),
    'gpt-image-1-mini': tokens(2.5, 8, 0.25),
    'dall-e-3': tokens(0, 0, 0),
  },
  anthropic: {
    'claude-fable-5-1': cachedTokens(10, 50, 0.25),
    'claude-fable-5': cachedTokens(10, 50, 1),
    'claude-opus-5': cachedTokens(5, 25, 0.5),
    'claude-opus-4-8': cachedTokens(5, 25, 0.5),
    'claude-opus-4-8-1m': cachedTokens(5, 25, 0.5),
    'claude-opus-4-7': cachedTokens(5, 25, 0.5),
    'claude-opus-4-7-1m': cachedTokens(5, 25, 0.5),
    'claude-opus-4-6': cachedTokens(5, 25, 0.5),
    'claude-opus-4-5': cachedTokens(5, 25, 0.5),
    'claude-opus-4-1': cachedTokens(15, 75, 1.5),
    'claude-opus-4': cachedTokens(15, 75, 1.5),
    'claude-sonnet-5': cachedTokens(2, 10, 0.2),
    'claude-sonnet-4-6': cachedTokens(3, 15, 0.3),
    'claude-sonnet-4-5-20250929': cachedTokens(3, 15, 0.3),
    'claude-sonnet-4-20250514': cachedTokens(3, 15, 0.3),
    'claude-3-5-sonnet-20241022': cachedTokens(3, 15, 0.3),
    'claude-haiku-4-5': cachedTokens(1, 5, 0.1),
    'claude-haiku-3-5': cachedTokens(0.8, 4, 0.08),
    'claude-haiku-3': cachedTokens(0.25, 1.25, 0.03),
  },
  google: {
    'gemini-3.1-pro-preview': { ...tokens(2, 12, 0.2), ...above200k(4, 18, 0.4) },
    'gemini-3-pro-preview': { ...tokens(1.25, 10, 0.125), ...above200k(2.5, 15, 0.25) },
    'gemini-3.8-flash': tokens(0.75, 3.75, 0.075),
    'gemini-3.7-flash': tokens(0.75, 3.75, 0.075),
    'gemini-3.6-flash': tokens(0.75, 3.75, 0.075),
    'gemini-3.5-flash': tokens(1.5, 9, 0.15),
    'gemini-3.5-flash-lite': tokens(0.3, 2.5, 0.03),
    'gemini-3.1-flash-lite': tokens(0.25, 1.5, 0.025),
    'gemini-3-flash-preview': tokens(0.5, 3, 0.05),
    'gemini-2.5-pro': { ...tokens(1.25, 10, 0.125), ...above200k(2.5, 15, 0.25) },
    'gemini-2.5-flash': tokens(0.3, 2.5, 0.03),
    'gemini-2.5-flash-lite': tokens(0.1, 0.4, 0.01),
    'imagen-4.0-generate-001': tokens(0, 0, 0),
  },
  xai: {
    'grok-4.6': { ...tokens(2, 6, 0.5), ...above200k(4, 12, 1) },
    'grok-4.5': { ...tokens(2, 6, 0.3), ...above200k(4, 12, 0.6) },
    'grok-4.3': { ...tokens(1.25, 2.5, 0.2), ...above200k(2.5, 5, 0.4) },
    'grok-4.20-0309-reasoning': { ...tokens(1.25, 2.5, 0.2), ...above200k(2.5, 5, 0.4) },
    'grok-4.20-0309-non-reasoning': { ...tokens(1.25, 2.5, 0.2), ...above200k(2.5, 5, 0.4) },
    'grok-4.20-multi-agent-0309': { ...tokens(1.25, 2.5, 0.2), ...above200k(2.5, 5, 0.4) },
    'grok-build-0.1': { ...tokens(1, 2, 0.2), ...above200k(2, 4, 0.4) },
    'grok-3': tokens(3, 15, 0.75),
    'grok-3-mini': tokens(0.3, 0.5, 0.075),
    'grok-2': tokens(2, 10, 0.5),
  },
  local: {
    '*': tokens(0, 0, 0),
  },
  tavily: {
    'search-basic': service({ unitsPerCall: 1 }),
    'search-advanced': service({ unitsPerCall: 2 }),
    'extract-basic': service({ unitsPerCall: 1 }),
    'extract-advanced': service({ unitsPerCall: 2 }),
  },
  semrush: {
    phrase_fullsearch: service({ unitsPerCall: 20 }),
    phrase_related: service({ unitsPerCall: 40 }),
    phrase_organic: service({ unitsPerCall: 10 }),
    domain_organic: service({ unitsPerCall: 10 }),
    keyword_difficulty: service({ unitsPerCall: 50 }),
  },
  twitter: {
    'search-recent': service({ perResourcePrice: 0.005 }),
    'timeline-reverse-chronological': service({ perResourcePrice: 0.005 }),
    'users-me-tweets': service({ perResourcePrice: 0.001 }),
  },
};

function tokens(input: number, output: number, cacheRead: number): PriceRow {
  return { input, output, cacheRead, verifiedAt: VERIFIED_AT };
}

/** Our requests ask for the one-hour cache, and writing to it costs twice the input rate. */
function cachedTokens(input: number, output: number, cacheRead: number): PriceRow {
  return { ...tokens(input, output, cacheRead), cacheWrite: input * 2 };
}

function above200k(input: number, output: number, cacheRead: number) {
  return { inputAbove200k: input, outputAbove200k: output, cacheReadAbove200k: cacheRead };
}

function service(charge: Pick<PriceRow, 'unitsPerCall' | 'perResourcePrice'>): PriceRow {
  return { ...tokens(0, 0, 0), perCallCost: 0, ...charge };
}
