/*
 * Turns news stories and Twitter trends into one common shape, so that whoever uses a topic need
 * not know where it came from. Both converters collect links and text lines and leave the layout
 * of the full text to compose, which keeps the two kinds alike.
 */
import { hostnameOf } from '#lib/words/web-address.js';
import type { NewsStory } from '#shared/news/news.js';
import type { Trend } from '#shared/news/twitter-trends.js';
import { cutText } from '#shared/texts/cut-text.js';

/** Something current to write about. */
export type SeedTopic = {
  source: 'news' | 'twitter';
  title: string;
  whyItMatters: string;
  relatedInterests: string[];
  links: { label: string; url: string }[];
  /** All of it as a text for a model. */
  composedContent: string;
  /** The same text for the same topic, by which one that is picked twice is recognised. */
  composedLabel: string;
};

const LABEL_LENGTH = 80;
const TWEET_LENGTH = 200;

export function newsStoryToTopic(story: NewsStory): SeedTopic {
  // The defaults stand in for fields that are undefined, so an incomplete story still gives a
  // topic.
  const { title, whyItMatters = '', relatedInterests = [], sources = [] } = story;
  const links = sources.map(({ url }) => ({ label: hostnameOf(url), url }));
  const lines = links.map(({ label, url }) => `- ${label}: ${url}`);
  return {
    source: 'news',
    title,
    whyItMatters,
    relatedInterests,
    links,
    composedContent: compose(
      `Topic (from your latest News digest): ${title}`,
      whyItMatters,
      'Sources:',
      lines,
    ),
    composedLabel: cutText(`News: ${title}`, LABEL_LENGTH),
  };
}

export function trendToTopic(trend: Trend): SeedTopic {
  const { title, whyItMatters = '', relatedInterests = [], tweets = [] } = trend;
  const lines = tweets.map(({ authorUsername, text, likes, retweets, url }) => {
    // Line breaks go first, so a tweet stays on its one line of the list, and the limit then
    // counts the text as it will appear.
    const line = cutText(text.replace(/\n+/g, ' '), TWEET_LENGTH);
    return `- @${authorUsername}: "${line}" (${likes} likes, ${retweets} RTs) — ${url}`;
  });
  return {
    source: 'twitter',
    title,
    whyItMatters,
    relatedInterests,
    links: tweets.map(({ authorUsername, url }) => ({ label: `@${authorUsername}`, url })),
    composedContent: compose(
      `Topic (from your latest Twitter trends): ${title}`,
      whyItMatters,
      'Source tweets:',
      lines,
    ),
    composedLabel: cutText(`Trend: ${title}`, LABEL_LENGTH),
  };
}

/**
 * An empty reason drops its blank line too, and without lines the heading is left out, so no
 * heading stands over nothing.
 */
function compose(topic: string, whyItMatters: string, heading: string, lines: string[]): string {
  return [
    topic,
    '',
    ...(whyItMatters ? [whyItMatters, ''] : []),
    ...(lines.length > 0 ? [heading, ...lines] : []),
  ].join('\n');
}
