/*
 * Provides the upload, the export and the summary errand of the profile node. An upload goes from
 * a file picker to the server and then to `onChanged`, as does a finished errand, while an export
 * only reads and does not call it. Attempts are named, so `isExporting` tells of exports alone.
 */
import { getJson } from '#lib/server/api.js';
import { toastFailure, useAttempts } from '#lib/server/use-attempts.js';
import { useErrand } from '#lib/work/use-errand.js';
import type { FinalizedProfile } from '#shared/profile/guided-profile.js';
import { localDay } from '#shared/values/local-day.js';
import { downloadText } from '../../../transcripts/download-text.js';
import { uploadCanonicalProfile } from './canonical-profile.js';

/** Takes the profile in from a file and gives it out as one, and has a model sum it up. */
export function useProfileFiles(onChanged: () => Promise<unknown>) {
  const { attempt, isRunning } = useAttempts<'upload' | 'export'>();
  const summary = useErrand<FinalizedProfile>('profile-summary', {
    path: '/api/profile/guided/finalize',
    failure: 'Finalize failed: {status}',
    // `onChanged` runs even when the errand came back with an error, which is then shown as a
    // toast.
    onDone({ error }) {
      void onChanged();
      if (error) toastFailure(new Error(error), 'Finalize failed');
    },
  });

  function upload(): void {
    const field = document.createElement('input');
    field.type = 'file';
    field.accept = 'application/json';
    field.onchange = () => {
      const file = field.files?.[0];
      if (file) void attempt('Failed to upload profile: {status}', () => takeIn(file), 'upload');
    };
    // Browsers open the picker only shortly after a user's action, so `upload` must be called
    // straight from a click.
    field.click();
  }

  async function takeIn(file: File): Promise<void> {
    // The upload must be finished before `onChanged`, or the reload could fetch the old profile.
    // If it fails, there is no reload.
    await uploadCanonicalProfile(await file.text());
    await onChanged();
  }

  // Unlike `loadCanonicalProfile`, this has no second source: a failed request rejects, and
  // `attempt` reports it.
  async function exportProfile(): Promise<void> {
    const profile = await getJson<unknown>('/api/export-profile');
    const today = localDay(Date.now());
    const text = JSON.stringify(profile, null, 2);
    downloadText(text, `kestrelbAY-profile-${today}.json`, 'application/json');
  }

  return {
    upload,
    isExporting: isRunning('export'),
    exportProfile: () => attempt('Export failed', exportProfile, 'export'),
    summary,
  };
}
