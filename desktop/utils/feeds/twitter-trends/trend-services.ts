/*
 * Types what a trend scan depends on: the chat model services, the profile's path, logs, a clock
 * and Twitter access, narrowed with `Pick` to the methods that a caller must supply.
 */
import type { Clock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import type { ChatModelServices } from '../../models/chat/write-with-chat-model.js';
import type { UsageLog } from '../../models/usage-log/usage-log.js';
import type { TwitterAuth } from '../twitter-auth/twitter-auth.js';

/** What a scan takes of the server. */
export type TrendServices = ChatModelServices & {
  resolvedPaths: { memoryPath: string };
  twitterAuth: Pick<TwitterAuth, 'readAuth' | 'callTwitterApi'>;
  usageLog: Pick<UsageLog, 'recordUsage'>;
  debugLog: DebugLog;
  clock: Clock;
};
