import type { CloudConsent, NightlySchedule } from '#shared/jobs/nightly.js';
import type { DreamSettings } from '#shared/memory/dream-cycle.js';
import { useAnswer } from '../server/use-answer.js';

/** Whether memories are summed up at night: that is planned, and the user lets a model do it. Undefined until both are known. */
export function useNights(): boolean | undefined {
  const schedule = useAnswer<NightlySchedule>('/api/settings/nightly-schedule').data;
  const consent = useAnswer<CloudConsent>('/api/settings/background-cloud-consent').data;
  return schedule && consent ? schedule.enabled && !consent.required : undefined;
}

/** Whether the Dream Cycle begins by itself after that. */
export function useDreamNights(): boolean | undefined {
  const dream = useAnswer<DreamSettings>('/api/jobs/dream/settings').data;
  const isNightly = useNights();
  return dream && isNightly !== undefined ? dream.enabled && isNightly : undefined;
}
