import type { CloudConsent, NightlySchedule } from '#shared/jobs/nightly.js';
import type { DreamSettings } from '#shared/memory/dream-cycle.js';
import { useAnswer } from '../server/use-answer.js';

/** Whether the Dream Cycle begins by itself at night, which takes three settings. Undefined until they are known. */
export function useDreamNights(): boolean | undefined {
  const dream = useAnswer<DreamSettings>('/api/jobs/dream/settings').data;
  const schedule = useAnswer<NightlySchedule>('/api/settings/nightly-schedule').data;
  const consent = useAnswer<CloudConsent>('/api/settings/background-cloud-consent').data;
  if (!dream || !schedule || !consent) return undefined;
  return dream.enabled && schedule.enabled && !consent.required;
}
