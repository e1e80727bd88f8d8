/*
 * Keeps daily insights as memories of their own type and reads them back. addInsight spreads a
 * draft over the tags and the data of a new entry, and decodeInsightFromMemory gathers both into
 * one insight again. Day and flavor are read from the tags, the sources and the author model from
 * the data. The day in the tag decides the order of the list and which insight is today's.
 */
import { systemClock } from '#base/clock/clock.js';
import { filterInSlices } from '#base/processes/work-slices.js';
import { tagValue } from '#shared/memory/tag-value.js';
import type { DailyInsight } from '#shared/profile/daily-insight.js';
import { localDay } from '#shared/values/local-day.js';
import { listOf, textOf } from '#shared/values/unknown-values.js';
import { isArchived, type StoredEntry, timeOf } from '#store/records/memory-entry.js';
import type { RouteContext } from '../../../server/route-context.js';
import { flavorToSemanticType, semanticTypeTag } from '../semantic-types/semantic-types.js';
import type { InsightDraft } from './generate-insight.js';

const TYPE = 'daily_insight';
/**
 * Both prefixes serve writing and reading. With another prefix, insights that are already saved
 * would lose their day or flavor when read.
 */
const DATE_TAG = 'insight-date:';
const FLAVOR_TAG = 'insight-flavor:';

/** Insights are memories, so that they are found like all others. */
export function createInsightRecords({
  memoryManager,
  clock = systemClock,
}: Pick<RouteContext, 'memoryManager' | 'clock'>) {
  /** The newest first, also among those of one day. */
  async function getAllInsightsSorted(): Promise<DailyInsight[]> {
    const insights = await filterInSlices(
      await memoryManager.getMemories(),
      (entry) => isDailyInsight(entry) && !isArchived(entry),
      { pauseMs: 0 },
    );
    // Sorts by day first and by time within a day. The time comes from the entry, so it is carried
    // along until the sort is done.
    return insights
      .map((entry) => ({ insight: decodeInsightFromMemory(entry), time: timeOf(entry) }))
      .sort((a, b) => compareDays(b.insight, a.insight) || b.time - a.time)
      .map(({ insight }) => insight);
  }

  /** The last one that was revealed today, of all in their order. */
  function todaysInsight(insights: readonly DailyInsight[]): DailyInsight | null {
    // Takes the first match, so the list must come newest first, as getAllInsightsSorted gives it.
    const today = localDay(clock.now());
    return insights.find(({ insightDate }) => insightDate === today) ?? null;
  }

  /** An insight belongs to the day on which it is saved. */
  async function addInsight({ content, flavor, ...data }: InsightDraft): Promise<DailyInsight> {
    // One moment gives both the timestamp and the day. They can differ: toISOString is in UTC and
    // the tag holds the local day, so late in the evening west of Greenwich the timestamp may
    // already show tomorrow's date.
    const now = new Date(clock.now());
    const timestamp = now.toISOString();
    const semanticTag = semanticTypeTag(flavorToSemanticType(flavor));
    const entry = await memoryManager.addMemory({
      type: TYPE,
      content,
      timestamp,
      tags: [
        'daily-insight',
        DATE_TAG + localDay(now),
        FLAVOR_TAG + flavor,
        ...(semanticTag ? [semanticTag] : []),
      ],
      data: { ...data, flavor, revealedAt: timestamp },
    });
    // Decodes what the store gave back, not the draft, since the id comes from there.
    return decodeInsightFromMemory(entry);
  }

  return { getAllInsightsSorted, todaysInsight, addInsight };
}

export function isDailyInsight({ type }: Pick<StoredEntry, 'type'>): boolean {
  return type === TYPE;
}

export function decodeInsightFromMemory(entry: StoredEntry): DailyInsight {
  const { id, content, timestamp = null, tags, data = {} } = entry;
  return {
    id,
    content,
    timestamp,
    insightDate: tagValue(tags, DATE_TAG) ?? null,
    flavor: tagValue(tags, FLAVOR_TAG) ?? null,
    sourceMemoryIds: readIds(data.sourceMemoryIds),
    sourceKeystoneIds: readIds(data.sourceKeystoneIds),
    authorModel: textOf(data.authorModel) || null,
    revealedAt: textOf(data.revealedAt) || null,
    lumoraVoiced: Boolean(data.lumoraVoiced),
    nearDuplicate: Boolean(data.nearDuplicate),
  };
}

/**
 * Data from the store has no checked shape. Anything but a string is dropped: ['a', 3] gives
 * ['a'].
 */
function readIds(value: unknown): string[] {
  return listOf(value).filter((id) => typeof id === 'string');
}

/**
 * Orders the earlier day first; the sort above swaps the arguments to get the newest first. An
 * insight without a day counts as '', which comes before any day and so lands at the end of that
 * list.
 */
function compareDays(a: DailyInsight, b: DailyInsight): number {
  return (a.insightDate ?? '').localeCompare(b.insightDate ?? '');
}
