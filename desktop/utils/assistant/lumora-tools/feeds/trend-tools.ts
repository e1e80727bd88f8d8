import type { RouteContext } from '#desktop/server/route-context.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { isDigestIdentifier } from '../../../feeds/twitter-trends/digest-store.js';
import type { TwitterTrends } from '../../../feeds/twitter-trends/twitter-trends.js';
import { describeParameters, text } from '../../../tools/catalogue/parameters.js';
import { ToolError } from '../tool-error.js';
import type { ToolFamily } from '../tool-types.js';
import { describeScan } from './describe-scan.js';
import { askAboutDirective, directive, readDirective } from './read-directive.js';

const MAX_LISTED = 30;
const source = 'a digest of trends on X';

/** The assistant reads the trends on X everywhere. */
export function createTrendReaders({ twitterTrends }: Pick<RouteContext, 'twitterTrends'>): ToolFamily {
  return {
    tools: [
      {
        name: 'list_twitter_digests',
        description:
          'Lists the latest 30 digests of trends on X, newest first. Pass the `date` of one to `read_twitter_digest`.',
        parameters: describeParameters({}),
        source,
        needsYes: false,
        run: () => listTrendDigests(twitterTrends),
      },
      {
        name: 'read_twitter_digest',
        description: 'Reads one digest of trends on X.',
        parameters: describeParameters(
          { identifier: text('The `date` of the digest, from `list_twitter_digests`') },
          ['identifier'],
        ),
        source,
        needsYes: false,
        run: (args) => readTrendDigest(twitterTrends, args),
      },
    ],
  };
}

/** On their own screen she also says what they are to be about, and fetches them. */
export function createTrendTools({ twitterTrends }: Pick<RouteContext, 'twitterTrends'>): ToolFamily {
  return {
    view: 'twitterTrends',
    place: 'the Twitter Trends view',
    tools: [
      {
        name: 'update_twitter_directive',
        description:
          'Replaces what the user asks of the curator of the trends. It holds for every scan to come. Take over what shall stay: nothing is appended.',
        parameters: describeParameters({ directive }, ['directive']),
        needsYes: (args) => askAboutDirective('trend', readDirective(args)),
        run: (args) => twitterTrends.saveDirective(readDirective(args)),
      },
      {
        name: 'run_twitter_scan',
        description:
          "Makes a new digest of trends on X from recent posts on the user's interests. It needs the user's X account to be connected, takes 15 to 40 seconds, and X charges the user for each post that it reads. Call it only when the user explicitly asks for it.",
        parameters: describeParameters({}),
        source,
        needsYes: false,
        run: async () => describeScan(await twitterTrends.runScan()),
      },
    ],
  };
}

/** The `date` is what the other tool takes: a day may have several. */
export async function listTrendDigests(trends: TwitterTrends) {
  const all = await trends.listDigests();
  const digests = all
    .slice(0, MAX_LISTED)
    .map(({ identifier, ...digest }) => ({ ...digest, date: identifier }));
  return { digests, total: all.length };
}

export async function readTrendDigest(trends: TwitterTrends, args: JsonRecord) {
  const identifier = String(args.identifier || args.date || '');
  if (!isDigestIdentifier(identifier)) {
    throw new ToolError(
      'identifier must be YYYY-MM-DD or YYYY-MM-DD__HHMMSS — get one from list_twitter_digests',
    );
  }
  const digest = await trends.readDigest(identifier);
  if (!digest) throw new ToolError(`No Twitter digest found for ${identifier}`);
  return { digest };
}
