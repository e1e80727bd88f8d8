import type { Clock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import type { ChatModelServices } from '../../models/chat/write-with-chat-model.js';
import { resolveFor, withUsableKey } from '../../models/model-policy/resolve-model.js';
import type { UsageLog } from '../../models/usage-log/usage-log.js';
import type { extractArticle, searchWeb } from '../../tools/web-search/web-search.js';

/** What a scan and a deep read take of the server. */
export type NewsServices = ChatModelServices & {
  resolvedPaths: { memoryPath: string };
  usageLog: Pick<UsageLog, 'recordUsage'>;
  webSearch: { searchWeb: typeof searchWeb; extractArticle: typeof extractArticle };
  debugLog: DebugLog;
  clock: Clock;
};

/** The model that the user has chosen for the news. */
export function chooseNewsModel({ settingsManager }: Pick<NewsServices, 'settingsManager'>): string {
  const settings = settingsManager.getSettings();
  return withUsableKey(resolveFor('newsDigest', settings), settings);
}
