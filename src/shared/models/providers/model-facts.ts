export type ModelTier = 'premium' | 'standard' | 'budget';

/** In US dollars, for a million tokens. */
type Rates = readonly [input: number, output: number, cacheRead?: number];

/** All that the program knows of a model. */
export type ModelFacts = {
  /** Models without a tier cannot be chosen to talk to: they draw, work in the background, or are only known from old bills. */
  name?: string;
  tier?: ModelTier;
  /** How many thousand tokens it reads at once. */
  window?: number;
  /** Where a provider bills by the picture and its price is not known, zeros: so the calls do not count as missing a price. */
  price?: Rates;
  /** For one picture, in US dollars, where no tokens are counted. */
  picturePrice?: number;
  /** The first day on which the provider refuses it, or answers with another; null where nobody knows when that was. */
  endsOn?: string | null;
  /** Is asked in its place from then on. */
  successor?: string;
};
