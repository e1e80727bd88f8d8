import { mapProviders, type Provider } from '#shared/models/catalog.js';

/** Prices in US dollars; token rates are per million tokens. */
export type PriceRow = {
  input: number;
  output: number;
  cacheRead: number;
  cacheWrite: number;
  /** Multiplies the rates for larger prompts. */
  longPrompts?: Provider['longPrompts'];
  perCallCost?: number;
  perResourcePrice?: number;
  /** Units of a quota that is not money. */
  unitsPerCall?: number;
  /** When the row was last checked against the provider's price list. */
  verifiedAt: string;
};

const MODELS_VERIFIED_AT = '2027-01-03';
const SERVICES_VERIFIED_AT = '2026-09-08';

/**
 * The price of every model and paid service by exact id; `*` stands for any other id of its provider. Models billed
 * per image have zero rows, so their calls do not count as missing a price.
 */
export const MODEL_PRICING: Readonly<Record<string, Readonly<Record<string, Readonly<PriceRow>>>>> = {
  ...mapProviders(listPrices),
  local: {
    '*': service(),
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

function listPrices({ models, longPrompts, cacheWrites }: Provider): Record<string, PriceRow> {
  const rows = Object.entries(models).flatMap(([id, { price, picturePrice }]) => {
    if (!price) return [];
    const [input, output, cacheRead = input] = price;
    const row: PriceRow = {
      input,
      output,
      cacheRead,
      cacheWrite: input * (cacheWrites?.models.test(id) ? cacheWrites.input : 1),
      ...(longPrompts?.models.test(id) && { longPrompts }),
      ...(picturePrice && { perCallCost: picturePrice }),
      verifiedAt: MODELS_VERIFIED_AT,
    };
    return [[id, row]];
  });
  return Object.fromEntries(rows);
}

function service(charge: Pick<PriceRow, 'unitsPerCall' | 'perResourcePrice'> = {}): PriceRow {
  return { input: 0, output: 0, cacheRead: 0, cacheWrite: 0, ...charge, verifiedAt: SERVICES_VERIFIED_AT };
}
