import { fieldOf } from '#shared/profile/profile-portrait.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';

type AnswerField = { path: string; isList?: true };

/** Which field of the profile each answer fills. Some are asked by the assistant only. */
export const ANSWER_FIELDS: Record<string, AnswerField> = {
  name: { path: 'core_profile.name' },
  profession: { path: 'core_profile.profession' },
  primary_focus: { path: 'core_profile.primary_focus' },
  domains: { path: 'domain_expertise', isList: true },
  tools: { path: 'tools_and_workflows.custom_tools', isList: true },
  workflows: { path: 'tools_and_workflows.custom_workflows', isList: true },
  tools_notes: { path: 'tools_and_workflows.notes' },
  values: { path: 'values_and_priorities', isList: true },
  values_tags: { path: 'values_tags', isList: true },
  working_notes: { path: 'working_patterns.notes' },
  comm_examples: { path: 'communication_style.examples', isList: true },
  communication_examples: { path: 'communication_style.examples', isList: true },
};

const PREFILLED = [
  'name',
  'profession',
  'primary_focus',
  'domains',
  'tools',
  'tools_notes',
  'values',
  'working_notes',
  'comm_examples',
];

/** The profile as answers, to open the questions with. What is unknown is left out. */
export function toAnswers(profile: JsonRecord): Record<string, string> {
  return Object.fromEntries(
    PREFILLED.flatMap((id) => {
      const value = fieldOf(profile, ANSWER_FIELDS[id]!.path);
      const text = Array.isArray(value) ? value.join('; ') : value;
      return typeof text === 'string' && text ? [[id, text]] : [];
    }),
  );
}

/** The items of a list answer. A comma may stand within one. */
export function parseListAnswer(id: string, text: string): string[] {
  const items = text
    .split(/[\n;|]/)
    .map((item) => item.trim())
    // Models like to add a line of tags to the values.
    .filter((item) => item && !(id === 'values' && /^tags/i.test(item)));
  return items.filter(
    (item, place) => items.findIndex((other) => other.toLowerCase() === item.toLowerCase()) === place,
  );
}
