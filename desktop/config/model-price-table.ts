import { mapProviders, type Provider } from '#shared/models/catalog.js';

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
  ...mapProviders(listPrices),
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

function listPrices({ models, cacheWriteFactor }: Provider): Record<string, PriceRow> {
  const rows = Object.entries(models).flatMap(([id, { price, longPrice, longFrom }]) => {
    if (!price) return [];
    const [input, output, cacheRead = 0] = price;
    const [inputAbove200k, outputAbove200k, cacheReadAbove200k] = longPrice ?? [];
    const row: PriceRow = {
      ...tokens(input, output, cacheRead),
      ...(cacheWriteFactor && { cacheWrite: input * cacheWriteFactor }),
      ...(longPrice && { inputAbove200k, outputAbove200k, cacheReadAbove200k }),
      ...(longFrom && { tierThreshold: longFrom * 1000 }),
    };
    return [[id, row]];
  });
  return Object.fromEntries(rows);
}

function service(charge: Pick<PriceRow, 'unitsPerCall' | 'perResourcePrice'>): PriceRow {
  return { ...tokens(0, 0, 0), perCallCost: 0, ...charge };
}
