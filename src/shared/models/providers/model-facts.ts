export type ModelTier = 'premium' | 'standard' | 'budget';

/** In US dollars, for a million tokens. */
type Rates = readonly [input: number, output: number, cacheRead?: number];

/** All that the program knows of a model. */
export type ModelFacts = {
  /** Models without name and tier cannot be chosen: they draw, work in the background, or are only known from old bills. */
  name?: string;
  tier?: ModelTier;
  /** How many thousand tokens it reads at once. */
  window?: number;
  /** Models that are billed by the image cost nothing here, so that their calls do not count as missing a price. */
  price?: Rates;
  /** For the whole of a long prompt: one above 200,000 tokens, or as many thousand as `longFrom` says. */
  longPrice?: Rates;
  longFrom?: number;
  /** The first day on which the provider refuses it, or answers with another; null where nobody knows when that was. */
  endsOn?: string | null;
  /** Is asked in its place from then on. */
  successor?: string;
};
