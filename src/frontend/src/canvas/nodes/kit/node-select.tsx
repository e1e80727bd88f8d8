import { Select, type SelectOption } from '#lib/ui/select.js';

type NodeSelectProps<Value extends string> = {
  label: string;
  value: Value;
  options: readonly (SelectOption & { value: Value })[];
  onChange: (value: Value) => void;
  /** What there is to know before choosing. */
  title?: string;
  disabled?: boolean;
};

/** A setting of a node, below its name. */
export function NodeSelect<Value extends string>({
  title,
  options,
  onChange,
  ...rest
}: NodeSelectProps<Value>) {
  return (
    <div title={title} className="nodrag min-w-0 [&_label]:text-xs">
      <Select
        isSmall
        options={[...options]}
        // It offers nothing but these values.
        onChange={(value) => onChange(value as Value)}
        {...rest}
      />
    </div>
  );
}
