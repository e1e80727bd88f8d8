/*
 * Copies a text and shows one of two notices depending on whether that worked; copySummary takes
 * the same path with its wording already set.
 */
import { copyText } from '#lib/window/copy-text.js';
import { showNotice } from './show-notice.js';

export async function copyWithNotice(
  text: string,
  { success, failure }: { success: string; failure: string },
): Promise<void> {
  if (await copyText(text)) showNotice(success);
  else showNotice(failure, 5000);
}

export function copySummary(summary: string): Promise<void> {
  return copyWithNotice(summary, {
    success: 'Profile copied to clipboard!',
    failure: 'Failed to copy to clipboard',
  });
}
