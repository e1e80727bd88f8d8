/*
 * Loads a short rendering of the profile and copies it, turning each outcome into a notice, so
 * that callers need not handle a failed request.
 */
import { ApiError, getJson } from '#lib/server/api.js';
import { explainFailure } from '#lib/server/explain-failure.js';
import type { MicroRendering } from '#shared/profile/profile.js';
import { copyWithNotice } from './copy-with-notice.js';
import { showNotice, tellInNotice } from './show-notice.js';

/** The user in a few sentences, for assistants elsewhere. */
export async function copyMicroPrompt(): Promise<void> {
  try {
    const { rendering } = await getJson<MicroRendering>('/api/profile/micro-rendering');
    if (!rendering) return showNotice('No profile found');
    await copyWithNotice(rendering, {
      success: 'Micro prompt copied! Paste into any AI assistant.',
      failure: 'Failed to copy to clipboard',
    });
  } catch (error) {
    // A 404 means the same to the user as an empty rendering, so it gets the same notice and is
    // not logged as an error.
    if (error instanceof ApiError && error.status === 404) return showNotice('No profile found');
    console.error('Micro copy failed', error);
    tellInNotice(explainFailure(error, 'Failed to load the micro prompt'));
  }
}
