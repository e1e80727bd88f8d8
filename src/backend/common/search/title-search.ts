import { createWorkSlices } from '#base/processes/work-slices.js';
import { createExchangeIndex } from '../exchanges/exchange-index.js';
import { isTalk } from '../exchanges/group-exchanges.js';
import type { ToldRecords } from '../privacy/told-records.js';
import { isArchived, type StoredEntry, timeOf } from '../records/memory-entry.js';
import { matchesFilters, type SearchOptions } from './search-filters.js';
import { createTitleIndex } from './title-index.js';

export type TitleSearchOptions = SearchOptions & {
  /** Only what the text calls by its whole title, as in "What did we say in 'Tea with Ana'?". */
  isNamed?: boolean;
};

const DEFAULT_MAX = 20;

/**
 * Finds conversations by what they are called: of each how it began, first those that the text calls by their whole titles, and
 * the latest first.
 */
export async function searchTitles(
  records: ToldRecords,
  text: string,
  { isNamed, max = DEFAULT_MAX, ...filters }: TitleSearchOptions,
): Promise<(StoredEntry & { __score: number })[]> {
  const titles = records.indexBy(createTitleIndex);
  const conversations = records.indexBy(createExchangeIndex);
  await titles.prepare();
  const named = titles.findNamed(text);
  const holding = isNamed ? [] : [...titles.findHolding(text)].filter((each) => !named.has(each));
  if (named.size + holding.length === 0) return [];
  await records.prepare();
  const options = { ...filters, isTold: records.isTold };
  const slices = createWorkSlices();
  const found: StoredEntry[] = [];
  for (const group of [named, holding]) {
    const openings: StoredEntry[] = [];
    for (const conversation of group) {
      if (found.length >= max) break;
      if (slices.isOver()) await slices.next();
      const opening = findOpening(conversations.get(conversation), options);
      if (opening) openings.push(opening);
    }
    found.push(...openings.sort((a, b) => timeOf(b) - timeOf(a)));
  }
  // The whole turn stands for its messages, as in every search.
  const wholeOf = (opening: StoredEntry) =>
    conversations.locate(opening).exchange.records.find((record) => isMeant(record, options)) ?? opening;
  return found.slice(0, max).map((opening) => ({ ...wholeOf(opening), __score: 1 }));
}

function findOpening(records: readonly StoredEntry[], options: SearchOptions): StoredEntry | undefined {
  let first: StoredEntry | undefined;
  for (const record of records) {
    if (!isTalk(record) || !isMeant(record, options)) continue;
    if (!first || timeOf(record) < timeOf(first)) first = record;
  }
  return first;
}

const isMeant = (record: StoredEntry, options: SearchOptions) =>
  !isArchived(record) && matchesFilters(record, options);
