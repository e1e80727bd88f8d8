import { useState } from 'react';
import type { SavedSummary } from '../../../../shared/profile.js';
import { ApiError, sendJson } from '../../lib/api.js';
import { reloadProfile } from '../../lib/stored-profile.js';
import { showNotice } from '../show-notice.js';

/** Makes a summary the base of the profile once more, as when the automatic way failed. */
export function useSaveIdentity() {
  const [isSaving, setIsSaving] = useState(false);

  /** Answers whether the profile has taken it up; null when nothing was stored. */
  async function save(summary: string): Promise<boolean | null> {
    setIsSaving(true);
    try {
      const { canonicalPromotion } = await sendJson<SavedSummary>('POST', '/api/identity-summary', {
        summary,
      });
      const { promoted } = canonicalPromotion;
      if (promoted) showNotice('Identity profile saved successfully!');
      else
        showNotice(
          'Identity memory saved, but canonical promotion failed — try Save as Identity again',
          6000,
        );
      void reloadProfile();
      return promoted;
    } catch (error) {
      const isRefused = error instanceof ApiError;
      showNotice(isRefused ? 'Failed to save identity profile' : 'Error saving identity profile', 5000);
      return null;
    } finally {
      setIsSaving(false);
    }
  }

  return { isSaving, save };
}
