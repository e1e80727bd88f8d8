import type { SavedSummary } from '../../../../shared/profile.js';
import { sendJson } from '../../lib/api.js';
import { reloadProfile } from '../../lib/stored-profile.js';
import { useAttempts } from '../../lib/use-attempts.js';
import { showNotice, tellInNotice } from '../show-notice.js';

/** Makes a summary the base of the profile once more, as when the automatic way failed. */
export function useSaveIdentity() {
  const { attempt, isRunning } = useAttempts(tellInNotice);

  /** Answers whether the profile has taken it up; null when nothing was stored. */
  async function save(summary: string): Promise<boolean | null> {
    let isPromoted: boolean | null = null;
    await attempt('Failed to save identity profile', async () => {
      const { canonicalPromotion } = await sendJson<SavedSummary>('POST', '/api/identity-summary', {
        summary,
      });
      isPromoted = canonicalPromotion.promoted;
      if (isPromoted) showNotice('Identity profile saved successfully!');
      else
        showNotice(
          'Identity memory saved, but canonical promotion failed — try Save as Identity again',
          6000,
        );
      void reloadProfile();
    });
    return isPromoted;
  }

  return { isSaving: isRunning(), save };
}
