import { useState } from 'react';
import type { FinalizedProfile } from '../../../../../../shared/guided-profile.js';
import { localDay } from '../../../../../../shared/local-day.js';
import { getJson, sendJson } from '../../../../lib/api.js';
import { showToast } from '../../../../lib/toast.js';
import { downloadText } from '../../../transcripts/download-text.js';
import { describeFailure } from '../describe-failure.js';
import { NoJson, saveCanonicalProfile } from './canonical-profile.js';

/** Takes the profile in from a file and gives it out as one, and has a model sum it up. */
export function useProfileFiles(onChanged: () => Promise<void>) {
  const [isExporting, setIsExporting] = useState(false);

  function upload(): void {
    const field = document.createElement('input');
    field.type = 'file';
    field.accept = 'application/json';
    field.onchange = () => {
      const file = field.files?.[0];
      if (file) void takeIn(file);
    };
    field.click();
  }

  async function takeIn(file: File): Promise<void> {
    try {
      await saveCanonicalProfile(await file.text());
      await onChanged();
    } catch (error) {
      const isNoJson = error instanceof NoJson;
      showToast(isNoJson ? 'Invalid JSON file' : describeFailure('Failed to upload profile', error), 5000);
    }
  }

  async function exportProfile(): Promise<void> {
    setIsExporting(true);
    try {
      const profile = await getJson<unknown>('/api/export-profile');
      const today = localDay(Date.now());
      const text = JSON.stringify(profile, null, 2);
      downloadText(text, `kestrelbAY-profile-${today}.json`, 'application/json');
    } catch (error) {
      showToast(describeFailure('Export failed', error), 5000);
    }
    setIsExporting(false);
  }

  async function writeSummary(): Promise<void> {
    try {
      const { error } = await sendJson<FinalizedProfile>('POST', '/api/profile/guided/finalize');
      if (error) showToast(`Finalize failed: ${error}`, 5000);
      await onChanged();
    } catch (error) {
      showToast(describeFailure('Finalize failed', error), 5000);
    }
  }

  return { upload, isExporting, exportProfile, writeSummary };
}
