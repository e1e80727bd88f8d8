/*
 * Chooses what the model is told after a tool of the profile interview has run. The tool's name
 * decides first; for profile-get, the content of the profile decides between two texts. Other
 * tools get no note.
 */
import { isRecord, type JsonRecord, recordOf } from '#shared/values/unknown-values.js';

const PROFILE_FOUND =
  'Profile detected (profileLoaded:true). Ask the user: "Continue from existing profile or start over?" If continue, call profile-questions to gather only missing/updated fields, then optionally profile-checkin. Do NOT call profile-get again.';

const PROFILE_EMPTY =
  'Profile detected (profileLoaded:true). Proceed to profile-questions. Do NOT call profile-get again.';

const QUESTIONS_LOADED = [
  'Questions loaded (questionsReady:true). Strict mode: Ask ONE concise question at a time, in order. Do NOT add commentary, reflections, or step summaries during the interview.',
  'Where an answer is a list, accept its items separated by ";", "|" or line breaks.',
  'After the core questions, ask for the items of the quick check-in and of the interaction preferences.',
  'Then call profile-checkin with { dynamic_context: { today_focus, current_blockers[], next_milestones[], learning_now[], work_mode, deadline, recent_win, mood_hint }, interaction_preferences: { response_style, format_pref, autonomy_level, uncertainty_handling, debugging_style, tone, humor_ok, pet_peeves[], feedback_channel, decision_criteria[] } }.',
  'Finish with one compact summary, and do NOT call profile-questions again unless the user asks to restart.',
].join(' ');

/** Keeps the interview about the user's profile on its course, once a tool of it has run. */
export function findProfileNote(toolName: string, result: unknown): string | undefined {
  // A failed call gets no note. Otherwise a profile-get that brought an error would be followed by
  // the instruction not to call it again.
  if (!isRecord(result) || result.error) return undefined;
  if (toolName === 'profile-questions') return `[system-note] ${QUESTIONS_LOADED}`;
  if (toolName !== 'profile-get') return undefined;
  // One filled field is enough: an empty name with the profession "nurse" gives PROFILE_FOUND,
  // while both empty or absent give PROFILE_EMPTY.
  const { name, profession } = readMember(readMember(result.profile, 'kestrelbAY_profile'), 'core_profile');
  return `[system-note] ${name || profession ? PROFILE_FOUND : PROFILE_EMPTY}`;
}

/**
 * Gives a record even where the value is no record or lacks the key. That lets the calls nest and
 * their result be destructured without a check at each level.
 */
function readMember(value: unknown, key: string): JsonRecord {
  const member = isRecord(value) ? value[key] : undefined;
  return recordOf(member);
}
