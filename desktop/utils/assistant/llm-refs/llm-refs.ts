import { listOf } from '#shared/values/unknown-values.js';

/**
 * The ids of the items that a model means. It is shown a numbered list and answers with numbers, as it would miscopy ids.
 * Where none of them names an item, ids that it has written all the same count.
 *
 * `hydrateIndices(answer.sourceIndices, answer.sourceIds, shown, 3)`
 */
export function hydrateIndices(
  references: unknown,
  fallbackIds: unknown,
  items: readonly { id: string }[],
  limit: number,
): string[] {
  const numbered = listOf(references).flatMap((reference) => items[readOrdinal(reference) - 1]?.id ?? []);
  const named = () => listOf(fallbackIds).flatMap((id) => items.find((item) => item.id === id)?.id ?? []);
  return [...new Set(numbered.length > 0 ? numbered : named())].slice(0, limit);
}

/** Also from "3" and "[3]", as the lists show them. */
function readOrdinal(reference: unknown): number {
  const [, digits] = /^\s*\[?(\d+)\]?\s*$/.exec(String(reference)) ?? [];
  return Number(digits);
}
