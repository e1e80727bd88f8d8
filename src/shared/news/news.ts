/** The news of one day on the user's interests. A later scan of the same day adds to it. */
export type NewsDigest = {
  version: 1;
  /** The user's own day, such as 2026-05-01: at most one digest each. */
  date: string;
  /** When the last scan ran. All that is not a list or a count is of that scan alone. ISO 8601, like every time here. */
  ranAt: string;
  /** Null when the model is not known. */
  model: string | null;
  /** What the user had asked the curator for. */
  directive: string;
  interestsSnapshot: NewsInterest[];
  stories: NewsStory[];
  /** Null when it could not be written. */
  lumoraOverview: NewsOverview | null;
  rawArticlesCount: number;
  freshArticlesCount: number;
  /** Articles that an earlier digest had already named. */
  skippedDuplicates: number;
  /** Why there is nothing on some of the interests. */
  searchProblem?: SearchProblem;
};

export type NewsInterest = { id: string; title: string; description: string };

export type NewsStory = {
  id: string;
  title: string;
  /** May be empty. */
  whyItMatters: string;
  sources: NewsSource[];
  /** The titles of the user's interests that the story touches. */
  relatedInterests: string[];
};

export type NewsSource = {
  title: string;
  url: string;
  /** As the search reported it, in any form; empty when unknown. */
  publishedAt: string;
  deepRead?: NewsDeepRead;
};

export type NewsDeepRead = {
  summary: string;
  /** What connects the article to the user's interests; empty when nothing does. */
  connection: string;
  fetchedAt: string;
};

export type NewsOverview = { overview: string; callouts: { storyTitle: string; note: string }[] };

/** `GET` and `PUT /api/news/directive` */
export type NewsSettings = {
  version: 1;
  directive: string;
  /** When the directive was last saved. */
  lastUpdated: string | null;
  dailyScanEnabled: boolean;
  dailyScanHour: number;
  dailyScanMinute: number;
  /** What was due before it was not missed. Missing where nobody has changed the schedule. */
  scheduleChangedAt?: string;
  /** When the last planned scan was due, also where it was left out because the day had its digest already. */
  lastScheduledScanAt: string | null;
};

/** `GET` and `PUT /api/news/schedule`. The scan runs only while the application does; a missed one is not made up for. */
export type NewsSchedule = {
  enabled: boolean;
  /** In the user's own time. */
  hour: number;
  minute: number;
  lastScheduledScanAt: string | null;
  nextScheduledAt: string | null;
};

/** `GET /api/news/digests`, newest first. */
export type NewsDigestList = {
  digests: NewsDigestSummary[];
  /** When the application was closed as a scan was due, where none has run since. */
  missedAt?: string;
};

export type NewsDigestSummary = {
  date: string;
  ranAt: string | null;
  storyCount: number;
  /** The titles of the first stories. */
  headlines: string[];
  model: string | null;
  rawArticlesCount: number;
};

/** `GET /api/news/stories`: what the latest digests tell, newest first. */
export type NewsMentions = { stories: NewsMention[] };

export type NewsMention = {
  /** The day of the digest that tells the story. */
  date: string;
  title: string;
  /** The ids of the interests that the story touches. */
  interestIds: string[];
};

/** `GET /api/news/digests/:date` */
export type NewsDigestAnswer = { digest: NewsDigest };

/** `POST /api/news/scan`. `note` is for the user to read. */
export type NewsScanResult =
  | { success: true; digest: NewsDigest }
  | {
      success: false;
      reason:
        | 'no-interests'
        | 'no-articles'
        | 'all-duplicates'
        | 'synthesis-error'
        | 'parse-error'
        | 'empty-synthesis';
      note: string;
      rawArticles?: number;
      freshArticles?: number;
      skippedDuplicates?: number;
      /** Where `no-articles` has a cause that the user can do something about. */
      searchProblem?: SearchProblem;
    };

/** Why a web search has failed. */
export type SearchProblem = 'refused-key' | 'used-up-key' | 'unreachable';

/** The note of a deep read that only the search service could have done. */
export const ARTICLE_KEY_MISSING = 'Tavily API key required for article extraction';

/** `POST /api/news/deep-read`. `note` is for the user to read. */
export type NewsDeepReadResult =
  | { success: true; cached: boolean; deepRead: NewsDeepRead }
  | {
      success: false;
      reason: 'extract-failed' | 'synthesis-error' | 'empty-response' | 'parse-error' | 'empty-summary';
      note: string;
    };
