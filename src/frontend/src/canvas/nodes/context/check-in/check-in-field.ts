export type Choice = { value: string; label: string };

/** A question of a check-in. Its name is that of the profile's field, and the section the part that holds it. */
export type CheckInField = {
  section: 'dynamic_context' | 'interaction_preferences';
  name: string;
  label: string;
  placeholder?: string;
} & (
  | { kind: 'text' }
  /** Several short texts, with what parts them. */
  | { kind: 'list'; separator: ';' | '\n' }
  | { kind: 'choice'; choices: Choice[] }
  | { kind: 'yes-no' }
);

/** By the name of the field. */
export type CheckInValues = Record<string, string | boolean>;

export function asTheyAre(...values: string[]): Choice[] {
  return values.map((value) => ({ value, label: value }));
}
