/*
 * Merges the answers of a check-in into a stored profile and returns a new one. applyCheckIn
 * rebuilds two sections through one helper each and stamps both with the same time. The helpers
 * spread the stored section first, so fields that a check-in does not know survive.
 */
import { cutText } from '../../../src/shared/cut-text.js';
import { type JsonRecord, recordOf } from '../../../src/shared/records.js';

const MAX_TEXT_LENGTH = 200;
const MAX_LIST_ITEMS = 3;
const MAX_PET_PEEVES = 5;
const WORK_MODES: readonly unknown[] = ['focus', 'explore', 'ship'];

const PREFERENCE_DEFAULTS = {
  response_style: 'mixed',
  format_pref: 'bullets',
  autonomy_level: 'propose-only',
  uncertainty_handling: 'explore_options',
  debugging_style: 'step_by_step',
  tone: 'professional',
  feedback_channel: 'thumbs',
};

/** Puts what the user says of the present moment into a profile. What was left out keeps its value or a default. */
export function applyCheckIn(profile: JsonRecord, checkIn: JsonRecord, now: string): JsonRecord {
  const freshness = recordOf(profile.section_freshness);
  // Other fields of a section's freshness entry survive; updated_at alone is replaced.
  const stamp = (section: string) => ({ ...recordOf(freshness[section]), updated_at: now });
  return {
    ...profile,
    dynamic_context: {
      ...updateContext(recordOf(profile.dynamic_context), recordOf(checkIn.dynamic_context)),
      last_updated: now,
    },
    interaction_preferences: updatePreferences(
      recordOf(profile.interaction_preferences),
      recordOf(checkIn.interaction_preferences),
    ),
    section_freshness: {
      ...freshness,
      dynamic_context: stamp('dynamic_context'),
      interaction_preferences: stamp('interaction_preferences'),
    },
  };
}

/**
 * The focus and the three lists come from the check-in alone, so leaving them out empties them.
 * The deadline, the recent win and the work mode fall back to what is stored.
 */
function updateContext(stored: JsonRecord, given: JsonRecord): JsonRecord {
  const { deadline, recent_win, work_mode } = given;
  return {
    ...stored,
    today_focus: toShortText(given.today_focus),
    current_blockers: toList(given.current_blockers, MAX_LIST_ITEMS),
    next_milestones: toList(given.next_milestones, MAX_LIST_ITEMS),
    learning_now: toList(given.learning_now, MAX_LIST_ITEMS),
    // The form always begins empty, so an empty field is no wish to forget these.
    ...(isGiven(deadline) && { deadline }),
    recent_win: toShortText(isGiven(recent_win) ? recent_win : stored.recent_win),
    work_mode: WORK_MODES.includes(work_mode) ? work_mode : stored.work_mode || 'focus',
  };
}

function updatePreferences(stored: JsonRecord, given: JsonRecord): JsonRecord {
  // An empty text counts as no answer: a given tone of "" keeps a stored "casual", and with
  // nothing stored it becomes "professional".
  const texts = Object.entries(PREFERENCE_DEFAULTS).map(([name, fallback]) => [
    name,
    given[name] || stored[name] || fallback,
  ]);
  // False is an answer, so humor_ok is tested by type and not by truth. An empty pet_peeves array
  // clears the stored list; anything but an array keeps it.
  const { humor_ok, pet_peeves } = given;
  return {
    ...stored,
    ...Object.fromEntries(texts),
    humor_ok: typeof humor_ok === 'boolean' ? humor_ok : (stored.humor_ok ?? false),
    pet_peeves: toList(Array.isArray(pet_peeves) ? pet_peeves : stored.pet_peeves, MAX_PET_PEEVES),
  };
}

function isGiven(value: unknown): boolean {
  return value !== undefined && value !== null && value !== '';
}

function toShortText(value: unknown): string {
  return cutText(String(value ?? ''), MAX_TEXT_LENGTH);
}

function toList(value: unknown, maxItems: number): string[] {
  if (!Array.isArray(value)) return [];
  // Blank items go before the cut and take no place: " ", "a", "b", "c", "d" with a limit of 3
  // gives a, b and c.
  return value
    .map((item) => String(item).trim())
    .filter(Boolean)
    .slice(0, maxItems);
}
