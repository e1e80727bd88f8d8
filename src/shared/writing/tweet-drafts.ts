import type { ScheduledTask, TaskRunEntry } from '../plans/scheduled-tasks.js';

export const TWEET_CHAR_LIMIT = 280;

/** The errand that the writing of a draft is, where the user has asked for one. */
export const DRAFT_NOW = 'tweet-draft';

/** Who writes the drafts of tweets, how they sound and how often they come. */
export type TweetsProfile = {
  /** While it is off, the scheduled task ends without a draft. */
  enabled: boolean;
  handle: string;
  displayName: string;
  bio: string;
  /** In the user's words. */
  voicePrompt: string;
  /** Tweets to imitate. */
  voiceSamples: string[];
  /** What is never written about. */
  offLimits: string[];
  cadence: 'daily' | 'threeTimesWeek' | 'weekly';
  /** Such as 09:00. */
  scheduleTime: string;
  /** Null until the profile is first saved. */
  scheduledTaskId: string | null;
  useToneProfile: boolean;
  seedSource: TweetSeedSource;
  /** ISO 8601, like every time here. */
  updatedAt: string | null;
};

/** What each draft starts from. */
export type TweetSeedSource = 'none' | 'past-tweet' | 'manual-source' | 'news-digest' | 'trending-tweet';

/** `GET` and `PUT /api/tweet-drafts/profile` */
export type TweetsProfileAnswer = {
  profile: TweetsProfile;
  /** The task that has the drafts written; null when there is none. */
  managedTask: ManagedTweetTask | null;
};

/**
 * `GET /api/tweet-drafts/other-accounts`: whose tweets are imported, where the profile's handle is that of none of them. Neither
 * a draft nor the tone profile is then made from any.
 */
export type OtherAccounts = { accounts: string[] };

export type ManagedTweetTask = Omit<ScheduledTask, 'runHistory'> & {
  /** An older version has written its program. Saving the profile renews it. */
  templateStale?: boolean;
};

export type TweetDraft = {
  id: string;
  text: string;
  source: string;
  generatedAt: string;
  model: string | null;
  charCount: number;
  overLimit: boolean;
  editedAt?: string;
  metadata: TweetDraftSeeds | null;
};

/** What a draft was written from. */
export type TweetDraftSeeds = {
  seedTweet?: {
    text: string;
    timestamp: string | null;
    tweetId: string | null;
    username: string | null;
    media: { altText: string | null } | null;
    /** From the trends, not one of the user's own. */
    isTrending: boolean;
    sourceTrendTitle: string | null;
    sourceTrendWhy: string | null;
  } | null;
  source?: {
    id: string;
    type: TweetSource['type'];
    label: string;
    sourceUrl: string | null;
    contentPreview: string;
    tweetMeta: TweetAddress | null;
  } | null;
  newsTopic?: {
    title: string;
    whyItMatters: string;
    sourceUrl: string | null;
    sourceTitle: string | null;
  } | null;
};

export type TweetAddress = { username: string; tweetId: string };

/** A draft that the user has put on X by hand. */
export type PostedTweet = {
  id: string;
  text: string;
  source: string;
  generatedAt: string;
  editedAt: string | null;
  postedAt: string;
  postedUrl: string | null;
  model: string | null;
};

/** How the user writes, as a model has read it from their own tweets. */
export type ToneProfileRecord = {
  /** Written by a model: anything may be missing. */
  profile: {
    formality?: string;
    person?: string;
    tone_descriptors?: string[];
    sentence_style?: string;
    vocabulary?: { common_words?: string[]; distinctive_phrases?: string[]; avoid?: string[] };
    structural_patterns?: string[];
    notable_characteristics?: string[];
    summary?: string;
  };
  analyzedAt: string;
  model: string | null;
  /** How many tweets the model has read. */
  sampleSize: number;
  totalOriginalsAvailable: number;
  samplePeriod: { oldest: string; newest: string } | null;
};

const TWEET_STATUS_URL_PATTERN = /^https?:\/\/(?:www\.)?(?:x|twitter)\.com\/(\w+)\/status\/(\d+)/i;

/** Whose tweet a link leads to, and which; null for other links. */
export function parseTweetUrl(text: string | null | undefined): TweetAddress | null {
  const [, username, tweetId] = TWEET_STATUS_URL_PATTERN.exec(text?.trim() ?? '') ?? [];
  return username && tweetId ? { username, tweetId } : null;
}

/** Something that a draft may start from. */
export type TweetSource = {
  id: string;
  type: 'text' | 'url' | 'tweet_url';
  label: string;
  content: string;
  sourceUrl?: string | null;
  tweetMeta?: TweetAddress | null;
  createdAt: string;
  enabled: boolean;
};

// The answers of the routes under `/api/tweet-drafts`, whose lists begin with the newest.

export type TweetDraftList = { drafts: TweetDraft[] };
export type TweetDraftAnswer = { success: true; draft: TweetDraft };
/** `POST /api/tweet-drafts/draft-now` */
export type DraftRunAnswer = { run: TaskRunEntry };
/** Holds the latest hundred, or as many as are asked for. */
export type PostedTweetList = { posted: PostedTweet[]; total: number };
export type PostedTweetAnswer = { success: true; entry: PostedTweet };
export type ToneProfileAnswer = { toneProfile: ToneProfileRecord | null };
export type TweetSourceList = { sources: TweetSource[] };
/** A source that is there already is not stored again. */
export type TweetSourceAnswer = {
  source: TweetSource;
  wasExisting?: boolean;
  /** The end of the page or text is missing. */
  truncated?: true;
};
