import { useState } from 'react';
import { localDay } from '../../../shared/local-day.js';
import type { ProfileDocument } from '../../../shared/profile.js';
import { errorMessage } from '../../../shared/unknown-values.js';
import { getJson } from '../lib/api.js';
import { downloadFile } from '../lib/download-file.js';
import { showNotice } from './show-notice.js';

/** Hands the whole profile to the user as a file. */
export function useProfileExport() {
  const [isExporting, setIsExporting] = useState(false);

  async function exportProfile(): Promise<void> {
    setIsExporting(true);
    try {
      const document = await getJson<ProfileDocument>('/api/export-profile');
      const day = localDay(Date.now());
      const text = JSON.stringify(document, null, 2);
      downloadFile(new Blob([text], { type: 'application/json' }), `kestrelbAY-profile-${day}.json`);
      showNotice('Profile exported successfully!');
    } catch (error) {
      showNotice(`Export failed: ${errorMessage(error) || 'Unknown error'}`, 6000);
    }
    setIsExporting(false);
  }

  return { isExporting, exportProfile };
}
