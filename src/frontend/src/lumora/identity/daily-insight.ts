/** A thought about the user's life that Lumora gives back once a day. */
export type DailyInsight = {
  id: string;
  content: string;
  flavor: string | null;
  /** Told in Lumora's own voice. */
  lumoraVoiced: boolean;
  authorModel: string | null;
  /** A local day, such as 2026-05-01. */
  insightDate: string | null;
  timestamp: string | null;
};

export type DailyInsights = { insights: DailyInsight[]; total: number };
