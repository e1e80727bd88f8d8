import type { GeneratedSummary, SummaryRequest } from '../../../../shared/profile.js';
import { sendJson } from '../../lib/api.js';
import { reloadProfile } from '../../lib/stored-profile.js';
import { showNotice } from '../show-notice.js';

/** Has a model write who the user is, which becomes the base of their profile. That can take minutes. */
export async function generateSummary(request: SummaryRequest): Promise<GeneratedSummary> {
  const generated = await sendJson<GeneratedSummary>('POST', '/api/generate-summary', request);
  if (generated.canonicalPromotion.promoted) {
    showNotice('Profile generated & saved automatically — no separate save needed');
  } else {
    showNotice('Automatic save failed — press "Save as Identity" to save this profile', 6000);
  }
  void reloadProfile();
  return generated;
}
