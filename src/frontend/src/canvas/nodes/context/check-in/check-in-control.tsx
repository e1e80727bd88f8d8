/*
 * Draws the control that fits the kind of a check-in field: a checkbox, a select, a text area for
 * lists with one entry a line, or else a text field. It keeps no state, as the value comes from
 * the form and changes go back by `onChange`. Lists are edited as plain text and split here only
 * to count their entries.
 */
import { splitEntries } from '#lib/forms/split-entries.js';
import { Checkbox } from '#lib/ui/checkbox.js';
import { TextArea, TextField } from '#lib/ui/field.js';
import { Select } from '#lib/ui/select.js';
import type { CheckInField, Choice } from './check-in-field.js';
import { MOST_ITEMS } from './send-check-in.js';

type CheckInControlProps = {
  field: CheckInField;
  /**
   * A boolean for 'yes-no' fields and text for the others, lists included.
   */
  value: string | boolean;
  onChange: (value: string | boolean) => void;
};

export function CheckInControl({ field, value, onChange }: CheckInControlProps) {
  const { label, placeholder } = field;
  const text = String(value);
  // Exactly `MOST_ITEMS` entries bring no hint, one more does. The text itself is not cut here.
  const isTooMuch = field.kind === 'list' && splitEntries(text, field.separator).length > MOST_ITEMS;
  const hint = isTooMuch && `Only the first ${MOST_ITEMS} are kept.`;
  if (field.kind === 'yes-no')
    return <Checkbox label={label} isChecked={value === true} onChange={onChange} />;
  if (field.kind === 'choice') {
    const options = withChosen(field.choices, text);
    return (
      <Select label={label} value={text} options={options} placeholder="Not chosen" onChange={onChange} />
    );
  }
  if (field.kind === 'list' && field.separator === '\n') {
    return (
      <TextArea
        label={label}
        hint={hint}
        rows={2}
        value={text}
        onChange={(event) => onChange(event.target.value)}
      />
    );
  }
  return (
    <TextField
      label={label}
      hint={hint}
      placeholder={placeholder}
      value={text}
      onChange={(event) => onChange(event.target.value)}
    />
  );
}

/** Another form may have offered other choices. */
function withChosen(choices: Choice[], chosen: string): Choice[] {
  // An empty value needs no option, as the placeholder stands for it. With choices 'a' and 'b' and
  // a stored 'c', 'c' is added last under its own value as the label, so that the select can show
  // it.
  const isKnown = !chosen || choices.some(({ value }) => value === chosen);
  return isKnown ? choices : [...choices, { value: chosen, label: chosen }];
}
