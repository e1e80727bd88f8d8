import { Select, type SelectOption } from '#lib/ui/select.js';

type ModelSelectProps = {
  label: string;
  /** Says more than the label, where there is more to say. */
  title?: string;
  value: string;
  options: SelectOption[];
  onChange: (value: string) => void;
};

export function ModelSelect({ title, value, options, ...rest }: ModelSelectProps) {
  // A model can be in use that is no longer offered.
  const isOffered = options.some((option) => option.value === value);
  return (
    <div title={title ?? rest.label} className="min-w-0 max-w-56">
      <Select
        isSmall
        isLabelHidden
        value={isOffered ? value : ''}
        placeholder={value || '(none)'}
        options={options}
        {...rest}
      />
    </div>
  );
}
