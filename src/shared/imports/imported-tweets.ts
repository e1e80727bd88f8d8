/** A tweet of the user's own, from their archive or their account. */
export type IngestedTweet = {
  id: string;
  text: string;
  /** ISO 8601. */
  timestamp: string | null;
  kind: TweetKind;
  username: string | null;
  publicMetrics: { like_count?: number; retweet_count?: number; reply_count?: number } | null;
  /** Null, like `urls`, where the tweet has none. */
  media: TweetMedium[] | null;
  /** What stands behind the shortened links of the text. */
  urls: { url: string; expandedUrl: string | null; displayUrl: string | null }[] | null;
};

export type TweetMedium = {
  type: string;
  /** Where X has it, if it still does. */
  url: string | null;
  /** The copy that an archive's import has made. */
  localPath?: string | null;
  altText: string | null;
};

export type TweetKind = 'original' | 'reply' | 'quote' | 'retweet';

/** `GET /api/imports/twitter/tweets`: one page, and how many there are in all pages. */
export type IngestedTweets = { tweets: IngestedTweet[]; total: number; limit: number; offset: number };
