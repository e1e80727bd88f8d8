/*
 * Merges a check-in into the profile's `dynamic_context` and `interaction_preferences` and marks
 * both sections as updated now. `applyCheckIn` first picks the base, either the stored sections or
 * a reset version of them, and then lays the given answers over it. The other sections are passed
 * on as they were, and the given profile object is not changed.
 */
import { cutText } from '#shared/texts/cut-text.js';
import { type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import { wordsOf } from '../../models/model-output/field-text.js';

const MAX_TEXT_LENGTH = 200;
const MAX_LIST_ITEMS = 3;
const MAX_PET_PEEVES = 5;
/**
 * Typed as unknown so that `includes` accepts an unchecked value from the check-in.
 */
const WORK_MODES: readonly unknown[] = ['focus', 'explore', 'ship'];
const LISTS = ['current_blockers', 'next_milestones', 'learning_now'];

/**
 * The keys also name the text preferences that `updatePreferences` accepts. `humor_ok` and
 * `pet_peeves` are no texts and are handled apart.
 */
const PREFERENCE_DEFAULTS = {
  response_style: 'mixed',
  format_pref: 'bullets',
  autonomy_level: 'propose-only',
  uncertainty_handling: 'explore_options',
  debugging_style: 'step_by_step',
  tone: 'professional',
  feedback_channel: 'thumbs',
};

/**
 * Puts what the user says of the present moment into a profile. What they left out stays as it was: models would take a
 * default for their wish. Only a check-in without any answer is a fresh start, which clears the day and sets the defaults.
 */
export function applyCheckIn(profile: JsonRecord, checkIn: JsonRecord, now: string): JsonRecord {
  const context = recordOf(checkIn.dynamic_context);
  const preferences = recordOf(checkIn.interaction_preferences);
  // Counts keys, not values: a check-in of only `today_focus: ''` is an answer, which clears the
  // focus and leaves the rest alone.
  const isFreshStart = Object.keys(context).length + Object.keys(preferences).length === 0;
  const stored = isFreshStart ? startAfresh(profile) : profile;
  const freshness = recordOf(profile.section_freshness);
  // Keeps whatever else is noted for the section and replaces only its time.
  const stamp = (section: string) => ({ ...recordOf(freshness[section]), updated_at: now });
  return {
    ...profile,
    dynamic_context: { ...updateContext(recordOf(stored.dynamic_context), context), last_updated: now },
    interaction_preferences: updatePreferences(recordOf(stored.interaction_preferences), preferences),
    section_freshness: {
      ...freshness,
      dynamic_context: stamp('dynamic_context'),
      interaction_preferences: stamp('interaction_preferences'),
    },
  };
}

function startAfresh(profile: JsonRecord): JsonRecord {
  // A stored deadline outlives a fresh start, since only the fields named below are reset.
  const context = recordOf(profile.dynamic_context);
  // Stored preferences are spread last and win over the defaults, but empty ones are filtered out
  // so that they do not hide a default.
  const preferences = Object.entries(recordOf(profile.interaction_preferences));
  return {
    dynamic_context: {
      ...context,
      today_focus: '',
      ...Object.fromEntries(LISTS.map((name) => [name, []])),
      recent_win: toShortText(context.recent_win),
      work_mode: context.work_mode || 'focus',
    },
    interaction_preferences: {
      ...PREFERENCE_DEFAULTS,
      humor_ok: false,
      pet_peeves: [],
      ...Object.fromEntries(preferences.filter(([, value]) => isGiven(value))),
    },
  };
}

function updateContext(stored: JsonRecord, given: JsonRecord): JsonRecord {
  const { today_focus, deadline, recent_win, work_mode } = given;
  // A list that is left out stays, while an empty one clears what was stored.
  const lists = LISTS.filter((name) => given[name] !== undefined);
  // An unknown work mode keeps the stored one, or gives 'focus' if there is none.
  return {
    ...stored,
    ...(today_focus !== undefined && { today_focus: toShortText(today_focus) }),
    ...Object.fromEntries(lists.map((name) => [name, toList(given[name], MAX_LIST_ITEMS)])),
    // The form always begins empty, so an empty field is no wish to forget these.
    ...(isGiven(deadline) && { deadline }),
    ...(isGiven(recent_win) && { recent_win: toShortText(recent_win) }),
    ...(isGiven(work_mode) && {
      work_mode: WORK_MODES.includes(work_mode) ? work_mode : stored.work_mode || 'focus',
    }),
  };
}

function updatePreferences(stored: JsonRecord, given: JsonRecord): JsonRecord {
  // An empty text is skipped like a missing one, so a text preference can be replaced here but not
  // cleared.
  const texts = Object.keys(PREFERENCE_DEFAULTS).filter((name) => given[name]);
  const { humor_ok, pet_peeves } = given;
  return {
    ...stored,
    ...Object.fromEntries(texts.map((name) => [name, given[name]])),
    ...(typeof humor_ok === 'boolean' && { humor_ok }),
    ...(Array.isArray(pet_peeves) && { pet_peeves: toList(pet_peeves, MAX_PET_PEEVES) }),
  };
}

function isGiven(value: unknown): boolean {
  // False counts as given; a plain truth test would lose a stored `humor_ok: false`.
  return value !== undefined && value !== null && value !== '';
}

function toShortText(value: unknown): string {
  return cutText(wordsOf(value), MAX_TEXT_LENGTH);
}

function toList(value: unknown, maxItems: number): string[] {
  if (!Array.isArray(value)) return [];
  // Blank items go before the cut, so they use up no place: with a limit of 3, ['', 'a', 'b', 'c']
  // keeps all three letters.
  return value
    .map((item) => wordsOf(item).trim())
    .filter(Boolean)
    .slice(0, maxItems);
}
