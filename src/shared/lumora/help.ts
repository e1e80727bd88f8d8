export const HELP_CATEGORIES = ['concept', 'task', 'troubleshooting', 'privacy'] as const;

/** What users may ask about the application, answered from their point of view. */
export type HelpEntry = {
  id: string;
  title: string;
  category: (typeof HELP_CATEGORIES)[number];
  /** One sentence on what it is and what for. */
  summary: string;
  body: string;
  /** Words that users may use for it, and `surface:` with the screen or feature that it belongs to. */
  tags: string[];
  /** The ids of other entries. */
  related: string[];
  /** The day on which somebody last compared it with the application. */
  lastVerified: string;
};

/** An entry as the search tells it. Entries may lack any field. */
export type HelpResult = {
  id: string;
  title: string;
  category?: string;
  summary: string;
  body?: string;
  tags: string[];
  related: string[];
  lastVerified: string | null;
  score: number;
};

/** `POST /api/help/search`, the best first. */
export type HelpSearchAnswer = {
  results: HelpResult[];
  totalEntries: number;
  /** How many were found, before the limit. */
  matched: number;
  schemaVersion: string | null;
};

/** `GET /api/help/list` */
export type HelpList = { entries: Partial<HelpEntry>[]; count: number };
