export const TWEET_CHAR_LIMIT = 280;

/** Followed by the encoded text of a draft, it opens the network's own editor. */
export const TWEET_COMPOSE_URL = 'https://x.com/intent/tweet?text=';

const TWEET_STATUS_PATTERN = /^https?:\/\/(?:www\.)?(?:x|twitter)\.com\/(\w+)\/status\/(\d+)/i;

/** Whose tweet a link leads to, and which; null for other links. */
export function parseTweetStatusUrl(
  text: string | null | undefined,
): { username: string; tweetId: string } | null {
  const [, username, tweetId] = TWEET_STATUS_PATTERN.exec(text?.trim() ?? '') ?? [];
  return username && tweetId ? { username, tweetId } : null;
}

const CADENCE_LABELS = new Map([
  ['daily', 'Daily'],
  ['threeTimesWeek', 'Three times a week (Mon/Wed/Fri)'],
  ['weekly', 'Weekly (Sundays)'],
]);

/** How often drafts are written, in words. */
export function cadenceLabel(cadence: string): string | null {
  return CADENCE_LABELS.get(cadence) ?? null;
}
