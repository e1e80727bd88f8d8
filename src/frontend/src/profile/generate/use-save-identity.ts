import { useErrand } from '#lib/work/use-errand.js';
import type { SavedSummary } from '#shared/profile/profile.js';
import { returnToNewest } from '../history/return-to-version.js';
import { offerTakeBack, showNotice, tellInNotice } from '../show-notice.js';

/** Makes a summary the base of the profile: one that the user has written, or one that was not saved by itself. */
export function useSaveIdentity(onSaved: (isPromoted: boolean) => void) {
  return useErrand<SavedSummary>('identity', {
    path: '/api/identity-summary',
    failure: 'Failed to save identity profile',
    tell: tellInNotice,
    changes: ['/api/profile', '/api/user-profile', '/api/current-ai-summary'],
    onDone({ canonicalPromotion: { promoted } }) {
      if (promoted) {
        offerTakeBack('Identity profile saved successfully!', returnToNewest);
      } else {
        showNotice(
          'Identity memory saved, but canonical promotion failed — try Save as Identity again',
          6000,
        );
      }
      onSaved(promoted);
    },
  });
}
