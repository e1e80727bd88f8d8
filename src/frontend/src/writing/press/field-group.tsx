/*
 * Draws a captioned grid of text fields from a list of descriptions and reports each edit as a
 * complete new set of values.
 */
import { Captioned } from '#lib/ui/captioned.js';
import { TextField } from '#lib/ui/field.js';

type FieldGroupProps<Values extends Record<string, string>> = {
  title: string;
  fields: readonly {
    /**
     * Must be a key of `Values`, and unique in the list, since it also serves as the React key.
     */
    name: keyof Values & string;
    label: string;
    placeholder: string;
    maxLength?: number;
    /** Takes both columns. */
    isWide?: boolean;
  }[];
  values: Values;
  /**
   * Gets a copy with one entry replaced; the object passed in as `values` stays unchanged.
   */
  onChange: (values: Values) => void;
};

export function FieldGroup<Values extends Record<string, string>>({
  title,
  fields,
  values,
  onChange,
}: FieldGroupProps<Values>) {
  return (
    <Captioned title={title}>
      <div className="grid grid-cols-2 gap-4">
        {fields.map(({ name, isWide, ...field }) => (
          <TextField
            key={name}
            className={isWide ? 'col-span-2' : undefined}
            value={values[name]}
            onChange={({ target }) => onChange({ ...values, [name]: target.value })}
            {...field}
          />
        ))}
      </div>
    </Captioned>
  );
}
