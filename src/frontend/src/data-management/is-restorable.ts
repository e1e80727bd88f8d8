import { SETTINGS_CATEGORY } from '#shared/exports/data-management.js';

/** Whether a backup of these categories can become a profile again. */
export function isRestorable(categoryIds: string[]): boolean {
  return categoryIds.some((id) => id !== SETTINGS_CATEGORY);
}
