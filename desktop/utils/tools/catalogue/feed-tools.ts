import { FOR_USER } from '#store/privacy/marked-record.js';
import { keepMarks } from '#store/privacy/told-passages.js';
import { listTrendDigests, readTrendDigest } from '../../assistant/lumora-tools/feeds/trend-tools.js';
import { listDigestFiles as listNewsFiles } from '../../feeds/news/digest-store.js';
import { listDigestFiles as listTrendFiles } from '../../feeds/twitter-trends/digest-store.js';
import { createInsightRecords } from '../../knowledge/daily-insight/insight-records.js';
import { readCount, readFlag, requireText } from './arguments.js';
import type { BuiltInTool } from './built-in-tool.js';
import { describeParameters, flag, integer, text } from './parameters.js';

export const feedTools: BuiltInTool[] = [
  {
    name: 'list_interests',
    description: 'Lists the topics that the user follows.',
    parameters: describeParameters({
      includeArchived: flag(),
    }),
    needsYes: false,
    findSources: () => [],
    async run(args, { interests }) {
      const items = await interests.list({ includeArchived: readFlag(args, 'includeArchived') });
      return { items, count: items.length };
    },
  },
  {
    name: 'list_news_digests',
    description: 'Lists the days with a digest of news, newest first.',
    parameters: describeParameters({}),
    needsYes: false,
    run: async (_args, { news }) => ({ digests: await news.listDigests() }),
  },
  {
    name: 'read_news_digest',
    description: "Reads the digest of one day's news on the user's interests.",
    parameters: describeParameters({ date: text('From list_news_digests') }, ['date']),
    hasWork: async ({ resolvedPaths }) => (await listNewsFiles(resolvedPaths)).length > 0,
    needsYes: false,
    async run(args, { news }) {
      const date = requireText(args, 'date').trim();
      const digest = await news.readDigest(date);
      if (!digest) throw new Error(`There is no news digest of ${date}`);
      return { digest };
    },
  },
  {
    name: 'list_twitter_digests',
    description: 'Lists the latest 30 digests of trends on X, newest first.',
    parameters: describeParameters({}),
    needsYes: false,
    run: (_args, { twitterTrends }) => listTrendDigests(twitterTrends),
  },
  {
    name: 'read_twitter_digest',
    description: 'Reads one digest of trends on X.',
    parameters: describeParameters({ identifier: text('A date from list_twitter_digests') }, ['identifier']),
    hasWork: async ({ resolvedPaths }) => (await listTrendFiles(resolvedPaths)).length > 0,
    needsYes: false,
    run: (args, { twitterTrends }) => readTrendDigest(twitterTrends, args),
  },
  {
    name: 'get_daily_insights',
    description: "Reads the daily insights, drawn from the user's archive, newest first.",
    parameters: describeParameters({ limit: integer() }),
    needsYes: false,
    findSources: () => [],
    async run(args, call) {
      const insights = await createInsightRecords(call).getAllInsightsSorted();
      const shown = insights.slice(0, readCount(args, 'limit', { fallback: 10, max: 100 }));
      return {
        insights: shown.map(({ id, insightDate, flavor, content }) =>
          keepMarks({ id, insightDate, flavor, content }, { madeFrom: [FOR_USER] }),
        ),
        total: insights.length,
      };
    },
  },
];
