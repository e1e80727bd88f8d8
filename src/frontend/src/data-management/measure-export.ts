/*
 * Adds up the files and bytes of the chosen categories and of the companions that come along with
 * them.
 */
import type { DataCategory } from '#shared/exports/data-management.js';

/** What an export of these categories holds. */
export function measureExport(chosen: DataCategory[]): { fileCount: number; sizeBytes: number } {
  const isChosen = (categoryId: string) => chosen.some(({ id }) => id === categoryId);
  // A companion that is chosen itself is already in the list and would otherwise count twice.
  const parts = chosen.flatMap((category) => [
    category,
    ...category.companions.filter(({ categoryId }) => !isChosen(categoryId)),
  ]);
  return {
    fileCount: parts.reduce((sum, { fileCount }) => sum + fileCount, 0),
    sizeBytes: parts.reduce((sum, { sizeBytes }) => sum + sizeBytes, 0),
  };
}
