import { useState } from 'react';
import type { Failure } from '#lib/server/explain-failure.js';
import { useErrand } from '#lib/work/use-errand.js';
import type { GeneratedSummary } from '#shared/profile/profile.js';
import { returnToNewest } from '../history/return-to-version.js';
import { offerTakeBack, showNotice } from '../show-notice.js';

export type Generation = ReturnType<typeof useGeneration>;

/** Has a model write who the user is, which becomes the base of their profile. That can take minutes. */
export function useGeneration(failure: Failure) {
  const [error, setError] = useState<string | null>(null);
  const [hasEnded, setHasEnded] = useState(false);
  const portrait = useErrand<GeneratedSummary>('portrait', {
    path: '/api/generate-summary',
    failure,
    tell: setError,
    changes: ['/api/profile', '/api/user-profile', '/api/current-ai-summary'],
    onDone({ canonicalPromotion }) {
      setHasEnded(true);
      if (canonicalPromotion.promoted) {
        offerTakeBack('Profile generated & saved automatically — no separate save needed', returnToNewest);
      } else showNotice('Automatic save failed — press "Save as Identity" to save this profile', 6000);
    },
  });

  return {
    portrait,
    /** The last one that was written. As long as it is not saved, there is no other copy. */
    generated: portrait.isRunning ? null : portrait.result,
    error,
    /** During this visit. */
    hasEnded,
    setIsPromoted: (promoted: boolean) =>
      void portrait.keep((known) => ({
        ...known,
        canonicalPromotion: { ...known.canonicalPromotion, promoted },
      })),
  };
}
