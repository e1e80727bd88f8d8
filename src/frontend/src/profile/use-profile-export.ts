/*
 * Fetches the profile from the server, sets it as indented JSON and downloads it under a name with
 * the local day. All of it runs as one attempt, whose failures go to `tellInNotice`, and
 * `isExporting` tells whether it is still running.
 */
import { downloadFile } from '#lib/files/download-file.js';
import { getJson } from '#lib/server/api.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import type { ProfileDocument } from '#shared/profile/profile.js';
import { localDay } from '#shared/values/local-day.js';
import { tellInNotice } from './show-notice.js';

/** Hands the whole profile to the user as a file. */
export function useProfileExport() {
  const { attempt, isRunning } = useAttempts(tellInNotice);

  const exportProfile = () =>
    attempt('Export failed', async () => {
      const document = await getJson<ProfileDocument>('/api/export-profile');
      const day = localDay(Date.now());
      const text = JSON.stringify(document, null, 2);
      const file = new Blob([text], { type: 'application/json' });
      downloadFile(file, `kestrelbAY-profile-${day}.json`, 'Profile exported successfully!');
    });

  return { isExporting: isRunning(), exportProfile };
}
