import { createWorkSlices } from '#base/processes/work-slices.js';
import { createExchangeIndex } from '../exchanges/exchange-index.js';
import { isTalk } from '../exchanges/group-exchanges.js';
import type { ToldRecords } from '../privacy/told-records.js';
import { isArchived, type StoredEntry, timeOf } from '../records/memory-entry.js';
import type { TextPart } from '../words/text-part.js';
import { createNameReader } from '../words/title-part.js';
import { findHolding, findNamed } from './find-titled.js';
import { matchesFilters, type SearchOptions } from './search-filters.js';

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
  parts: readonly TextPart[],
  text: string,
  { isNamed, max = DEFAULT_MAX, ...filters }: TitleSearchOptions,
): Promise<(StoredEntry & { __score: number })[]> {
  const named = await findNamed(parts, text);
  const holding = isNamed ? [] : await findHolding(parts, text);
  if (named.length + holding.length === 0) return [];
  const conversations = records.indexBy(createExchangeIndex);
  await conversations.prepare();
  const readName = createNameReader();
  const isCalled = (record: StoredEntry, name: string) => readName(record)?.name === name;
  const options = { ...filters, isTold: records.isTold };
  const slices = createWorkSlices();
  const seen = new Set<string>();
  const found: StoredEntry[] = [];
  for (const group of [named, holding]) {
    const openings: StoredEntry[] = [];
    for (const { conversation, name } of group) {
      if (found.length >= max) break;
      if (slices.isOver()) await slices.next();
      const said = seen.has(conversation) ? [] : conversations.get(conversation);
      // It may have been deleted since, or renamed.
      if (!said.some((record) => isCalled(record, name))) continue;
      seen.add(conversation);
      const opening = findOpening(said, options);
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
