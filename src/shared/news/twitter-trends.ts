import type { NewsOverview } from './news.js';

/** `GET /api/twitter-trends/status`: whether a scan can run, and what it would read. */
export type TwitterTrendsStatus = ScanExtent & {
  /** An X account is connected. */
  connected: boolean;
  username: string | null;
  /** All active interests of the user. */
  interests: { id: string; title: string }[];
};

/** What of the settings decides on the reach and the cost of a scan. Saving one of them answers the new counts. */
export type ScanExtent = {
  interestCount: number;
  selectedInterestCount: number;
  /** Null when every interest is scanned for, also one that is added later. */
  includedInterestIds: string[] | null;
  /** Reads the home feed. */
  feedBasedScan: boolean;
  /** Searches once for each selected interest. */
  externalSearchEnabled: boolean;
  feedReads: number;
  searchReads: number;
  estimatedReadsPerScan: number;
};

/** `GET` and `PUT /api/twitter-trends/directive` */
export type TwitterTrendSettings = {
  version: 1;
  /** What the user asks of the curator. */
  directive: string;
  /** When the directive, the interests or the sources were last saved. */
  lastUpdated: string | null;
  scheduleEnabled: boolean;
  scheduleCadence: 'weekly' | 'daily';
  scheduleDayOfWeek: number;
  scheduleHour: number;
  scheduleMinute: number;
  /** What was due before it was not missed. Missing where nobody has changed the schedule. */
  scheduleChangedAt?: string;
  /** When the last planned scan was due, also where it was left out because the day had its digest already. */
  lastScheduledScanAt: string | null;
  includedInterestIds: string[] | null;
  feedBasedScan: boolean;
  externalSearchEnabled: boolean;
};

/** `GET` and `PUT /api/twitter-trends/schedule` */
export type TrendSchedule = {
  enabled: boolean;
  cadence: 'weekly' | 'daily';
  /** From Sunday, which is 0. */
  dayOfWeek: number;
  /** In the user's own time. */
  hour: number;
  minute: number;
  /** ISO 8601, like every time here. */
  lastScheduledScanAt: string | null;
  nextScheduledAt: string | null;
};

/** `GET /api/twitter-trends/digests`, the newest scan first. */
export type TrendDigestList = {
  digests: TrendDigestSummary[];
  /** When the application was closed as a scan was due, where none has run since. */
  missedAt?: string;
};

export type TrendDigestSummary = {
  /** The day of the scan, with the time behind it where the day had a digest already. */
  identifier: string;
  /** Such as 2026-05-01. */
  date: string;
  ranAt: string | null;
  trendCount: number;
  /** The titles of the first trends. */
  titles: string[];
  model: string | null;
  /** How often X was asked. */
  readsConsumed: number;
};

/** `GET /api/twitter-trends/digests/:identifier` */
export type TrendDigestAnswer = { digest: TrendDigest };

export type TrendDigest = {
  version: 1;
  identifier: string;
  date: string;
  ranAt: string | null;
  model: string | null;
  directive: string;
  interestsSnapshot: { id: string; title: string; description: string }[];
  trends: Trend[];
  lumoraOverview: NewsOverview | null;
  rawTweetsCount: number;
  freshTweetsCount: number;
  /** Tweets that a digest of the last days had already cited. */
  skippedDuplicates: number;
  readsConsumed: number;
  /** The titles of the interests whose search X has answered. */
  interestsScanned: string[];
  sources: {
    feedEnabled: boolean;
    feedTweetsCount: number;
    /** X has answered when it was asked for the feed. */
    feedRead: boolean;
    externalSearchEnabled: boolean;
    searchTweetsCount: number;
    searchReadsCount: number;
  };
  feedDiagnostic: FeedDiagnostic | null;
  perInterestDiagnostics: InterestDiagnostic[];
};

export type Trend = {
  id: string;
  title: string;
  /** May be empty. */
  whyItMatters: string;
  /** The titles of the user's interests that the trend touches. */
  relatedInterests: string[];
  tweets: TrendTweet[];
};

export type TrendTweet = {
  tweetId: string;
  url: string;
  authorUsername: string;
  authorName: string;
  authorVerified: boolean;
  text: string;
  createdAt: string;
  likes: number;
  retweets: number;
  replies: number;
  quotes: number;
  sourceType?: 'feed' | 'search';
  media: TweetMedia[];
  quotedTweet: QuotedTweet | null;
};

export type TweetMedia = {
  type: 'photo' | 'video' | 'animated_gif';
  /** The address of the photo, or of a still from the video. */
  url: string;
  width: number | null;
  height: number | null;
  altText: string;
};

export type QuotedTweet =
  | { tweetId: string; unavailable: true }
  | {
      tweetId: string;
      unavailable?: false;
      text: string;
      createdAt: string | null;
      authorUsername: string;
      authorName: string;
      authorVerified: boolean;
      url: string;
    };

/** `POST /api/twitter-trends/scan`, at the end of the scan. `note` is for the user to read. */
export type TrendScanResult =
  | { success: true; digest: TrendDigest }
  | {
      success: false;
      reason: TrendScanReason;
      note: string;
      readsConsumed?: number;
      rawTweetsCount?: number;
      freshTweetsCount?: number;
      skippedDuplicates?: number;
      feedDiagnostic?: FeedDiagnostic | null;
      perInterestDiagnostics?: InterestDiagnostic[];
      rejectedTrends?: RejectedTrend[];
    };

type TrendScanReason =
  | 'not-connected'
  | 'no-interests'
  | 'no-selected-interests'
  | 'no-sources-enabled'
  | 'no-tweets'
  | 'all-duplicates'
  | 'synthesis-error'
  | 'parse-error'
  | 'empty-synthesis'
  | 'all-off-interest'
  | 'hydrate-error';

/** A trend that is about none of the user's interests. */
export type RejectedTrend = {
  title: string;
  rejectedRelatedInterests: string[];
  reason: 'empty-related-interests' | 'no-matching-interest';
};

export type FeedDiagnostic = ReadDiagnostic & { source: 'feed' };
export type InterestDiagnostic = ReadDiagnostic & { interest: string; query: string };

/** What one question to X has brought. */
export type ReadDiagnostic = {
  returned: number;
  /** By X's own count. */
  metaResultCount: number;
  filteredOut: number;
  selected: number;
  error?: string;
  status?: number | null;
};
