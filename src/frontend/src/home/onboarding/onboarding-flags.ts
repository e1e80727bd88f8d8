import { forget, readStored, STORAGE_KEYS, store } from '#lib/window/storage.js';

/** Left in local storage as "true" by the screens where the user has tried something. */
export const ONBOARDING_KEYS = {
  FIRST_CONVERSATION: 'kestrelbay-first-conversation-done',
  VISITED_CHAT_VIEW: 'kestrelbay-visited-chat-view',
  VISITED_CONTEXT: 'kestrelbay-visited-context',
  VISITED_BACKGROUND_TASKS: 'kestrelbay-visited-background-tasks',
  VISITED_DATA_MANAGEMENT: 'kestrelbay-visited-data-management',
  KEYSTONE_REVIEWED: 'kestrelbay-keystone-reviewed',
  BACKGROUND_PROCESSING_CHOSEN: 'kestrelbay-background-processing-chosen',
  TEMPLATE_LOADED: STORAGE_KEYS.templateLoaded,
  ROUNDTABLE_SUBMITTED: STORAGE_KEYS.roundtableSubmitted,
  ORCHESTRATOR_CREATED: STORAGE_KEYS.orchestratorCreated,
} as const;

/** Earlier versions could fold the whole checklist away, and left this behind. */
const LEGACY_COLLAPSED = 'kestrelbay-onboarding-collapsed';

export function isOnboardingFlagSet(key: string): boolean {
  return readStored(key) === 'true';
}

export function markOnboardingFlag(key: string): void {
  if (!isOnboardingFlagSet(key)) store(key, 'true');
}

export function forgetLegacyFlags(): void {
  if (readStored(LEGACY_COLLAPSED) !== null) forget(LEGACY_COLLAPSED);
}
