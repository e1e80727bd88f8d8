import { readFlag, requireText } from './arguments.js';
import type { BuiltInTool } from './built-in-tool.js';
import { describeParameters, flag, text } from './parameters.js';

export const feedTools: BuiltInTool[] = [
  {
    name: 'list_interests',
    description: 'Lists the topics that the user follows.',
    parameters: describeParameters({
      includeArchived: flag('true for those that they no longer follow as well; false when left out'),
    }),
    async run(args, { interests }) {
      const items = await interests.list({ includeArchived: readFlag(args, 'includeArchived') });
      return { items, count: items.length };
    },
  },
  {
    name: 'list_news_digests',
    description: "Lists the days that have a digest of the news on the user's interests, newest first.",
    parameters: describeParameters({}),
    run: async (_args, { news }) => ({ digests: await news.listDigests() }),
  },
  {
    name: 'read_news_digest',
    description: "Reads the digest of one day's news on the user's interests.",
    parameters: describeParameters({ date: text('The day as YYYY-MM-DD, from `list_news_digests`') }, [
      'date',
    ]),
    async run(args, { news }) {
      const date = requireText(args, 'date').trim();
      const digest = await news.readDigest(date);
      if (!digest) throw new Error(`There is no news digest of ${date}`);
      return { digest };
    },
  },
];
