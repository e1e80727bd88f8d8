import type { GuidedAnswer } from '#shared/profile/guided-profile.js';
import {
  isRecord,
  type JsonRecord,
  listOf,
  ownValue,
  recordOf,
  textOf,
} from '#shared/values/unknown-values.js';
import { setByPath } from '../profile-store/set-by-path.js';
import { ANSWER_FIELDS, readListAnswer } from './answer-fields.js';

/** Where a field comes from: the answer as it was given. */
type GuidedInput = Pick<GuidedAnswer, 'id' | 'text'> & { at: string };

const LISTS = ['values', 'domains', 'tools', 'workflows', 'comm_examples'];
const NOTES = ['working_notes', 'tools_notes'];
const MAX_NOTES = 3;

/** The profile with the answers in their fields. Fields that no answer is about stay as they are. */
export function applyGuidedAnswers(profile: JsonRecord, answers: GuidedAnswer[], now: string): JsonRecord {
  const changed = structuredClone(profile);
  for (const answer of answers) {
    const field = ownValue(ANSWER_FIELDS, answer.id);
    if (field) setByPath(changed, field.path, field.isList ? readListAnswer(answer) : answer.text.trim());
  }
  const given = answers.map(({ id, text }) => ({ id, text, at: now }));
  return {
    ...changed,
    generation_method: 'layer_2_guided',
    guided_inputs: pruneInputs([...readInputs(profile.guided_inputs), ...given]),
    metadata: {
      ...recordOf(changed.metadata),
      schema_version: '1.0',
      normalized: true,
      normalized_at: now,
    },
  };
}

/** Keeps the last answer of each list and the last few notes; the others only say what their fields say. */
function pruneInputs(inputs: GuidedInput[]): GuidedInput[] {
  const oldestFirst = inputs.toSorted((a, b) => a.at.localeCompare(b.at));
  const lastBy = (ids: string[], keyOf: (input: GuidedInput) => string) => {
    const wanted = oldestFirst.filter((input) => ids.includes(nameOf(input)));
    return [...new Map(wanted.map((input) => [keyOf(input), input])).values()].filter(({ text }) =>
      text.trim(),
    );
  };
  const notes = lastBy(NOTES, (input) => `${input.id}::${comparable(input.text)}`);
  return [
    ...lastBy(LISTS, nameOf),
    ...notes.toSorted((a, b) => b.at.localeCompare(a.at)).slice(0, MAX_NOTES),
  ];
}

/** Two names for one answer. */
function nameOf({ id }: GuidedInput): string {
  return id === 'communication_examples' ? 'comm_examples' : id;
}

function comparable(text: string): string {
  return text.replace(/[“”]/g, '"').replaceAll('’', "'").replace(/\s+/g, ' ').trim().toLowerCase();
}

function readInputs(value: unknown): GuidedInput[] {
  return listOf(value)
    .filter(isRecord)
    .map(({ id, text, at }) => ({ id: textOf(id), text: textOf(text), at: textOf(at) }));
}
