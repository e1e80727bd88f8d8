import type { RouteContext } from '#desktop/server/route-context.js';
import { describeParameters } from '../../../tools/catalogue/parameters.js';
import type { ToolFamily } from '../tool-types.js';
import { describeScan } from './describe-scan.js';
import { askAboutDirective, directive, readDirective } from './read-directive.js';

/** The assistant says what news the user wants, and fetches them. */
export function createNewsTools({ news }: Pick<RouteContext, 'news'>): ToolFamily {
  return {
    view: 'news',
    place: 'the News view',
    tools: [
      {
        name: 'update_news_directive',
        description:
          'Replaces what the user asks of the news curator, such as tone, depth, focus and what to leave out. It holds for every scan to come. Take over what shall stay: nothing is appended.',
        parameters: describeParameters({ directive }, ['directive']),
        needsYes: (args) => askAboutDirective('news', readDirective(args)),
        run: (args) => news.saveDirective(readDirective(args)),
      },
      {
        name: 'run_news_scan',
        description:
          "Makes today's news digest anew: searches the web for each active interest, leaves out what the digests of the last 7 days have told, and has a model group the rest into stories. It takes 10 to 30 seconds and costs about $0.02 to $0.03. Call it when the user asks for it, or wants fresh news on their first visit of the day.",
        parameters: describeParameters({}),
        source: 'a digest of news',
        needsYes: false,
        run: async () => describeScan(await news.runScan()),
      },
    ],
  };
}
