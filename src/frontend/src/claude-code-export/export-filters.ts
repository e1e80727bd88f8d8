import { createPrivacyChoices } from '#lib/settings/privacy-choices.js';
import { STORAGE_KEYS } from '#lib/window/storage.js';
import { type JsonRecord, listOf, recordOf } from '#shared/values/unknown-values.js';

export type Filters = { categories: string[]; includeLumora: boolean };

/** Those that the text is made with, and those that are ticked for the next one. */
type FilterChoices = { applied: Filters; selected: Filters };

export const exportFilters = createPrivacyChoices<FilterChoices>(STORAGE_KEYS.claudeCodeFilters, (kept) => ({
  applied: parseFilters(recordOf(kept.applied)),
  selected: parseFilters(recordOf(kept.selected)),
}));

export function isSameFilters(one: Filters, other: Filters): boolean {
  const sort = ({ categories }: Filters) => categories.toSorted().join();
  return one.includeLumora === other.includeLumora && sort(one) === sort(other);
}

function parseFilters({ categories, includeLumora }: JsonRecord): Filters {
  return {
    categories: listOf(categories).filter((id) => typeof id === 'string'),
    includeLumora: includeLumora !== false,
  };
}
