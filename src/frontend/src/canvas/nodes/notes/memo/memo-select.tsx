import { Select } from '#lib/ui/select.js';

type MemoSelectProps<Value extends string> = {
  label: string;
  value: Value;
  options: readonly Value[];
  onChange: (value: Value) => void;
};

export function MemoSelect<Value extends string>({
  label,
  value,
  options,
  onChange,
}: MemoSelectProps<Value>) {
  return (
    <Select
      label={label}
      isLabelHidden
      isSmall
      className="nodrag w-24"
      value={value}
      options={options.map((option) => ({ value: option, label: option }))}
      // It offers nothing but these values.
      onChange={(next) => onChange(next as Value)}
    />
  );
}
