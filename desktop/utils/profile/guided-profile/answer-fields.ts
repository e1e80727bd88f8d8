import type { GuidedAnswer, GuidedPrefill } from '#shared/profile/guided-profile.js';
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
export function toAnswers(profile: JsonRecord): GuidedPrefill {
  const known = PREFILLED.map((id) => ({ id, value: fieldOf(profile, ANSWER_FIELDS[id]!.path) }));
  const texts = known.flatMap(({ id, value }) => {
    const text = Array.isArray(value) ? value.join('; ') : value;
    return typeof text === 'string' && text ? [[id, text] as const] : [];
  });
  const lists = known.flatMap(({ id, value }) =>
    Array.isArray(value) && ITEM_END.test(value.join('')) ? [[id, value.map(String)] as const] : [],
  );
  return {
    prefilled: Object.fromEntries(texts),
    ...(lists.length > 0 && { lists: Object.fromEntries(lists) }),
  };
}

const ITEM_END = /[\n;|]/;

/** Models like to add such a line to the values. */
const LINE_OF_TAGS = /^tags/i;

/** The items of a list answer, each of them once. */
export function readListAnswer({ id, text, items }: GuidedAnswer): string[] {
  const found = (items ?? splitList(id, text)).map((item) => item.trim()).filter(Boolean);
  return found.filter(
    (item, place) => found.findIndex((other) => other.toLowerCase() === item.toLowerCase()) === place,
  );
}

/** A comma may stand within an item. */
function splitList(id: string, text: string): string[] {
  const items = text.split(ITEM_END);
  return id === 'values' ? items.filter((item) => !LINE_OF_TAGS.test(item.trim())) : items;
}
