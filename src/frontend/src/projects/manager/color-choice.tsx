import { useId } from 'react';

/** The accents of the theme. A category keeps its colour as a value, since other programs read it too. */
const COLORS = [
  { name: 'None', value: null },
  { name: 'Yellow', value: '#fbbf24' },
  { name: 'Orange', value: '#f97316' },
  { name: 'Red', value: '#f87171' },
  { name: 'Violet', value: '#a78bfa' },
  { name: 'Blue', value: '#38bdf8' },
  { name: 'Green', value: '#34d399' },
];

export function ColorChoice({
  value,
  onChange,
}: {
  value: string | null;
  onChange: (value: string | null) => void;
}) {
  const name = useId();
  return (
    <fieldset>
      <legend className="mb-1.5 font-medium text-ink-soft text-sm">Color</legend>
      <div className="flex gap-2">
        {COLORS.map((color) => (
          <label
            key={color.name}
            title={color.name}
            style={{ background: color.value ?? undefined }}
            className="size-7 forced-color-adjust-none cursor-pointer rounded-full border border-line-strong outline-offset-2 has-checked:outline-2 has-checked:outline-ink has-focus-visible:outline-2 has-focus-visible:outline-sun"
          >
            <input
              type="radio"
              name={name}
              aria-label={color.name}
              className="sr-only"
              checked={color.value === value}
              onChange={() => onChange(color.value)}
            />
          </label>
        ))}
      </div>
    </fieldset>
  );
}
