/** The social network, as its links are shown. */
export const TWEET_SITE = 'x.com';

export function tweetPageUrl(username: string, tweetId: string): string {
  return `https://${TWEET_SITE}/${username}/status/${tweetId}`;
}
