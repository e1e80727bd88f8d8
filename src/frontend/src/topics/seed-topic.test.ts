/*
 * Checks the exact text and label that stories and trends are turned into, including what is left
 * out when parts are empty.
 */
import { expect, test } from 'vitest';
import { newsStoryToTopic, trendToTopic } from './seed-topic.js';

test('a topic reads as one text, a line for each source', () => {
  const story = {
    id: 'story-1',
    title: 'Tides',
    whyItMatters: 'They pay.',
    relatedInterests: [],
    sources: [{ title: '', url: 'https://www.example.org/a', publishedAt: '' }],
  };
  expect(newsStoryToTopic(story)).toMatchObject({
    composedLabel: 'News: Tides',
    composedContent:
      'Topic (from your latest News digest): Tides\n\nThey pay.\n\nSources:\n- example.org: https://www.example.org/a',
  });
  // Without a reason and sources, the topic and one empty string are joined, which leaves a single
  // line break at the end.
  expect(newsStoryToTopic({ ...story, whyItMatters: '', sources: [] }).composedContent).toBe(
    'Topic (from your latest News digest): Tides\n',
  );

  // The two line breaks become one space, giving 303 characters. The cut at 200 keeps "a b" and
  // 197 of the c's.
  const tweet = { authorUsername: 'ada', text: `a\n\nb${'c'.repeat(300)}`, likes: 3, retweets: 1, url: 'u' };
  const trend = {
    id: 'trend-1',
    title: 'T'.repeat(100),
    whyItMatters: '',
    relatedInterests: [],
    tweets: [tweet as never],
  };
  const topic = trendToTopic(trend);
  expect(topic.composedLabel).toHaveLength(80);
  expect(topic.composedContent).toContain(
    `\n\nSource tweets:\n- @ada: "a b${'c'.repeat(197)}" (3 likes, 1 RTs) — u`,
  );
});
