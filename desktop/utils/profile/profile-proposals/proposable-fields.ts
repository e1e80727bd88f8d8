/*
 * Decides which profile paths a proposal may change and converts a proposed value to the kind its
 * field holds. `toFieldValue` first unpacks JSON that arrives inside a text, then checks the
 * result against the kind listed for the path. Callers take undefined as a refusal, so an empty
 * text, an empty list and false remain valid values.
 */
import { isRecord, ownValue } from '#shared/values/unknown-values.js';

type FieldKind = 'text' | 'list' | 'flag';

/** What a suggestion may change. Anything else, such as a text in place of a whole section, would wipe out its fields. */
const PROPOSABLE_FIELDS: Record<string, FieldKind> = {
  'core_profile.name': 'text',
  'core_profile.profession': 'text',
  'core_profile.primary_focus': 'text',
  domain_expertise: 'list',
  values_and_priorities: 'list',
  values_tags: 'list',
  'tools_and_workflows.preferred_ai_models': 'list',
  'tools_and_workflows.development_tools': 'list',
  'tools_and_workflows.platforms_used': 'list',
  'tools_and_workflows.custom_tools': 'list',
  'tools_and_workflows.custom_workflows': 'list',
  'tools_and_workflows.notes': 'text',
  'communication_style.tone': 'text',
  'communication_style.characteristics': 'list',
  'communication_style.examples': 'list',
  'communication_style.notes': 'text',
  'working_patterns.approach': 'text',
  'working_patterns.decision_making': 'text',
  'working_patterns.collaboration_style': 'text',
  'working_patterns.problem_solving': 'text',
  'working_patterns.notes': 'text',
  'dynamic_context.today_focus': 'text',
  'dynamic_context.current_blockers': 'list',
  'dynamic_context.next_milestones': 'list',
  'dynamic_context.learning_now': 'list',
  'dynamic_context.deadline': 'text',
  'dynamic_context.recent_win': 'text',
  'dynamic_context.work_mode': 'text',
  'interaction_preferences.response_style': 'text',
  'interaction_preferences.format_pref': 'text',
  'interaction_preferences.autonomy_level': 'text',
  'interaction_preferences.uncertainty_handling': 'text',
  'interaction_preferences.debugging_style': 'text',
  'interaction_preferences.tone': 'text',
  'interaction_preferences.humor_ok': 'flag',
  'interaction_preferences.pet_peeves': 'list',
  'interaction_preferences.feedback_channel': 'text',
};

/**
 * The model's instructions list these paths, so what it is told and what is accepted come from one
 * table.
 */
export const PROPOSABLE_PATHS = Object.keys(PROPOSABLE_FIELDS);

/** A proposed value as its field holds it; undefined when the field is unknown or holds something else. */
export function toFieldValue(path: string, proposed: unknown): string | string[] | boolean | undefined {
  // A null, also as the text "null", empties a list or a text, but is refused for a flag.
  const value = parseEmbedded(proposed);
  switch (ownValue(PROPOSABLE_FIELDS, path)) {
    case 'list':
      return value === null ? [] : toList(value);
    case 'flag':
      // A boolean inside a text is still a text here, so "true" is looked up and becomes true,
      // while "yes" gives undefined.
      return typeof value === 'boolean' ? value : { true: true, false: false }[String(value)];
    case 'text':
      if (value === null) return '';
      return typeof value === 'string' || typeof value === 'number' ? String(value) : undefined;
    default:
      return undefined;
  }
}

function toList(value: unknown): string[] | undefined {
  // One nested item refuses the whole list instead of being dropped. `typeof null` is 'object', so
  // a null among the items does the same.
  if (!Array.isArray(value) || value.some((item) => typeof item === 'object')) return undefined;
  return value.map((item) => String(item).trim()).filter(Boolean);
}

/** Models are asked to write lists as JSON in a text. */
function parseEmbedded(value: unknown): unknown {
  if (typeof value !== 'string') return value;
  try {
    const parsed: unknown = JSON.parse(value);
    // Only lists, records and null are unpacked. A text such as "2024" or "true" stays as written,
    // and one that is no JSON, such as "Designer", comes back through the catch.
    return Array.isArray(parsed) || isRecord(parsed) || parsed === null ? parsed : value;
  } catch {
    return value;
  }
}
