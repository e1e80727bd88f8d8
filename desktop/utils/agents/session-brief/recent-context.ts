import { systemClock } from '#base/clock/clock.js';
import { isSessionSummary, leaveOutFacts } from '#shared/imports/session-records.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { cutText } from '#shared/texts/cut-text.js';
import { DAY_MS } from '#shared/values/durations.js';
import { isTalk, writeExchange } from '#store/exchanges/group-exchanges.js';
import { newestFirst } from '#store/records/memory-entry.js';
import type { RouteContext } from '../../../server/route-context.js';
import { nameAsker } from '../relevant-context/name-asker.js';
import type { BriefSections } from './brief-markdown.js';

type Services = Pick<RouteContext, 'memoryManager' | 'clock'>;

const MAX_RECENT = 5;
const RECENT_DAYS = 7;
const MAX_LENGTH = 200;

/**
 * What there was in the last days, the newest first: of a session with a coding assistant what it was about, else what was
 * said. With names of a project, only what tells of it or was said in it.
 */
export async function readRecentContext(
  { memoryManager, clock = systemClock }: Services,
  projectNames: readonly string[],
  projectId?: string,
): Promise<BriefSections['recentContext']> {
  const options = {
    // Copies of keystones, which have a part of their own.
    excludeTypes: ['keystone'],
    timestamp_after: clock.now() - RECENT_DAYS * DAY_MS,
    max: Number.POSITIVE_INFINITY,
  };
  const isAll = projectNames.length === 0;
  const all = (more = {}) => memoryManager.substringSearch('', { ...options, ...more });
  const named = projectNames.map((text) => memoryManager.substringSearch(text, options));
  const [said, ...telling] = await Promise.all([
    isAll || projectId ? all(isAll ? {} : { projectId }) : [],
    ...named,
  ]);
  // All there is would also be what the application notes for itself.
  const recent = [...said.filter((entry) => isTalk(entry) || isSessionSummary(entry)), ...telling.flat()];
  const exchanges = await memoryManager.getExchanges();
  const seen = new Set<string>();
  // By their texts: what runs every night begins with the same words.
  const told = new Map<string, BriefSections['recentContext'][number]>();
  for (const entry of newestFirst([...new Set(recent)])) {
    if (told.size === MAX_RECENT) break;
    const session = tagValue(entry.tags, 'session:');
    const exchange = exchanges.find(entry);
    const key = session ?? exchange.id;
    if (seen.has(key)) continue;
    seen.add(key);
    const whole = session && (await memoryManager.getConversation(session)).find(isSessionSummary);
    const record = whole || writeExchange(exchange);
    const summary = cutText(nameAsker(leaveOutFacts(record), exchange.author), MAX_LENGTH);
    if (told.has(summary)) continue;
    told.set(summary, { type: record.type || 'memory', summary, timestamp: record.timestamp ?? null });
  }
  return [...told.values()];
}
