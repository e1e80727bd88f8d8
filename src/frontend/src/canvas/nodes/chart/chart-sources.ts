/*
 * Lists where a chart can get its data, and loads it from the server. Each `load` fetches records,
 * counts them by one property and returns a title with the entries, ready to be drawn. Errors are
 * not caught here, so a failed request rejects the promise of `load`.
 */
import { getJson } from '#lib/server/api.js';
import type { WorkingProfileAnswer } from '#shared/agents/agent-records.js';
import type { ClaudeCodeSessions } from '#shared/imports/claude-code-import.js';
import type { KeystoneList } from '#shared/memory/keystones.js';
import type { MemorySearchAnswer } from '#shared/memory/memory-search.js';
import type { MemoryStats } from '#shared/memory/memory-stats.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { ChartData, ChartEntry } from './chart-data.js';

/**
 * A node keeps the `id` as its `dataSource`, so a changed id would leave existing nodes without
 * their source.
 */
type ChartSource = {
  id: string;
  label: string;
  /** Missing where the user or a model gives the data. */
  load?: () => Promise<Pick<ChartData, 'chartTitle'> & { chartData: ChartEntry[] }>;
};

const MOST_MEMORY_TYPES = 10;
/**
 * Both the most that the search is asked for and the size up to which it is asked at all.
 */
const MOST_RESULTS = 500;

export const CHART_DATA_SOURCES: ChartSource[] = [
  { id: 'custom', label: 'Custom / From LLM' },
  {
    id: 'sessions',
    label: 'Sessions Over Time',
    async load() {
      const { sessions } = await getJson<ClaudeCodeSessions>('/api/claude-code/discover');
      // A session counts once, in the month of its last change, or of its creation where no change
      // is known.
      const chartData = countBy(sessions, ({ modifiedAt, createdAt }) => monthOf(modifiedAt || createdAt));
      // Years and months have a fixed number of digits, so the order of the text is the order of
      // time; "unknown" comes last, as letters sort after digits.
      return {
        chartTitle: 'Sessions Over Time',
        chartData: chartData.sort((a, b) => (a.label < b.label ? -1 : 1)),
      };
    },
  },
  {
    id: 'keystones',
    label: 'Keystones by Category',
    async load() {
      const { approved } = await getJson<KeystoneList>('/api/keystone2/list');
      return {
        chartTitle: `Keystones by Category (${approved.length} total)`,
        chartData: countBy(approved, ({ category }) => textOf(category) || 'note'),
      };
    },
  },
  {
    id: 'memory-types',
    label: 'Memory by Type',
    async load() {
      const counts = await countMemoryTypes();
      // Sorted before it is cut, so the largest ten remain. Types with equal counts stay in the
      // order in which they came.
      return {
        chartTitle: 'Memory Entries by Type',
        chartData: counts.sort((a, b) => b.value - a.value).slice(0, MOST_MEMORY_TYPES),
      };
    },
  },
  {
    id: 'observations',
    label: 'Collaboration Observations',
    async load() {
      const { profile } = await getJson<WorkingProfileAnswer>('/api/collaboration-profile');
      const observations = listOf(profile.observations);
      return {
        chartTitle: `Collaboration Observations (${observations.length} total)`,
        chartData: countBy(observations, ({ category }) => textOf(category) || 'general'),
      };
    },
  },
];

async function countMemoryTypes(): Promise<ChartEntry[]> {
  const { totalEntries, typeCounts } = await getJson<MemoryStats>('/api/memory-info');
  // Of a larger archive, the search would answer only the beginning.
  if (totalEntries > MOST_RESULTS) {
    // With 501 entries the server's own counts are used, with 500 the results are counted here.
    return Object.entries(typeCounts).map(([label, value]) => ({ label, value }));
  }
  const path = `/api/memory-search?q=&mode=substring&meta=1&max=${MOST_RESULTS}`;
  const { results } = await getJson<MemorySearchAnswer>(path);
  return countBy(results, ({ type }) => textOf(type) || 'unknown');
}

/** How many records have each key, in the order in which the keys first appear. */
function countBy(records: unknown, keyOf: (record: Record<string, unknown>) => string): ChartEntry[] {
  // A Map keeps the order of insertion for every key; a plain object would move keys such as "12"
  // to the front.
  const counts = new Map<string, number>();
  for (const record of listOf(records)) {
    const key = keyOf(recordOf(record));
    counts.set(key, (counts.get(key) ?? 0) + 1);
  }
  return [...counts].map(([label, value]) => ({ label, value }));
}

/** As "2026-03", where the user is. */
function monthOf(time: unknown): string {
  const date = new Date(textOf(time));
  if (Number.isNaN(date.getTime())) return 'unknown';
  // `getMonth` counts from 0. The end of March in UTC may already be "2026-04" for a user further
  // east.
  return `${String(date.getFullYear()).padStart(4, '0')}-${String(date.getMonth() + 1).padStart(2, '0')}`;
}
