import type { GeneratedSummary } from '../../../../shared/profile.js';
import type { TellFailure } from '../../lib/use-attempts.js';
import { useErrand } from '../../lib/use-errand.js';
import { showNotice } from '../show-notice.js';

type Options = {
  otherwise: string;
  tell: TellFailure;
  onDone?: (generated: GeneratedSummary) => void;
};

/** Has a model write who the user is, which becomes the base of their profile. That can take minutes. */
export function usePortrait({ otherwise, tell, onDone }: Options) {
  return useErrand<GeneratedSummary>('portrait', {
    path: '/api/generate-summary',
    failure: { otherwise },
    tell,
    changes: ['/api/profile', '/api/user-profile', '/api/current-ai-summary'],
    onDone(generated) {
      if (generated.canonicalPromotion.promoted) {
        showNotice('Profile generated & saved automatically — no separate save needed');
      } else {
        showNotice('Automatic save failed — press "Save as Identity" to save this profile', 6000);
      }
      onDone?.(generated);
    },
  });
}
