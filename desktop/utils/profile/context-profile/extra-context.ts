import { tagValue } from '#shared/memory/tag-value.js';
import { cutText } from '#shared/texts/cut-text.js';
import { dayOf } from '#shared/values/local-day.js';
import type { RouteContext } from '../../../server/route-context.js';
import { withoutReplaced } from './current-keystones.js';

export type ExtraContextServices = Pick<
  RouteContext,
  'memoryManager' | 'keystoneIndexUtils' | 'getKeystoneBaseDir' | 'debugLog'
>;

type ExtraSources = { includeKeystones?: boolean; includeTimeline?: boolean };

/** Callers look for these to tell which sources had something to say. */
export const KEYSTONES_HEADING = '### Approved Keystones';
export const TIMELINE_HEADING = '### Timeline Events';

const MAX_KEYSTONES = 60;
const MAX_EVENTS = 40;
const MAX_EVENT_LENGTH = 240;

/** What the user has confirmed and lived through, for a model that writes about them; empty when there is nothing. */
export async function gatherExtraContextSources(
  services: ExtraContextServices,
  { includeKeystones, includeTimeline }: ExtraSources,
): Promise<string> {
  const leaveOut = (source: string) => () => {
    services.debugLog(`[profile] ${source} could not be read and are left out`);
    return '';
  };
  const blocks = await Promise.all([
    includeKeystones && describeKeystones(services).catch(leaveOut('keystones')),
    includeTimeline && describeTimeline(services).catch(leaveOut('timeline events')),
  ]);
  return blocks.filter(Boolean).join('\n\n');
}

async function describeKeystones({
  keystoneIndexUtils,
  getKeystoneBaseDir,
}: ExtraContextServices): Promise<string> {
  if (!keystoneIndexUtils) return '';
  const index = await keystoneIndexUtils.readIndex(getKeystoneBaseDir());
  const approved = withoutReplaced(keystoneIndexUtils.getScopedLists(index, 'global').approved);
  const lines = approved
    .slice(0, MAX_KEYSTONES)
    .map(({ content }) => toLine(content))
    .filter(Boolean)
    .map((content) => `- ${content}`);
  if (lines.length === 0) return '';
  return [`${KEYSTONES_HEADING} (${approved.length} total, ${lines.length} shown)`, ...lines].join('\n');
}

async function describeTimeline({ memoryManager }: ExtraContextServices): Promise<string> {
  const events = (await memoryManager.getMemories())
    .filter(({ type }) => type === 'timeline_event')
    .map(({ content, timestamp, tags }) => {
      const eventDate = tagValue(tags, 'timeline-date:');
      return { content, timestamp, eventDate, time: timeOfEvent(eventDate || timestamp) };
    })
    .sort((a, b) => b.time - a.time)
    .slice(0, MAX_EVENTS);
  if (events.length === 0) return '';
  const lines = events.map(({ eventDate, timestamp, content }) => {
    const date = eventDate || dayOf(timestamp) || 'undated';
    return `- [${date}] ${cutText(toLine(content), MAX_EVENT_LENGTH)}`;
  });
  return [`${TIMELINE_HEADING} (${lines.length} most recent)`, ...lines].join('\n');
}

/** A year or a month counts as its first day. An event is often recorded long after it happened. */
function timeOfEvent(date = ''): number {
  // What has no date at all counts as older than any life.
  const time = Date.parse(date);
  return Number.isNaN(time) ? Number.MIN_SAFE_INTEGER : time;
}

function toLine(text: unknown): string {
  return String(text ?? '')
    .replace(/\s+/g, ' ')
    .trim();
}
