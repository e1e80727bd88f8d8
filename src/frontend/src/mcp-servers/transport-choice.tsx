/**
 * Draws one radio card per entry of the table below, to choose how a new server is reached. The
 * parent holds the choice: the checked card follows `transport`, and picking another only reports
 * its id through `onChange`, so nothing moves until the parent passes the new value back.
 */
const TRANSPORTS = [
  { id: 'command', label: 'Command', detail: 'npx / uvx / python / local binary. You were given a command' },
  { id: 'sse', label: 'Remote SSE', detail: 'Hosted service over SSE / OAuth. You were given an address' },
] as const;

/**
 * The union 'command' | 'sse', read off the table. It needs the `as const` there: without it each
 * id would widen to `string`.
 */
export type NewTransport = (typeof TRANSPORTS)[number]['id'];

export function TransportChoice({
  transport,
  onChange,
}: {
  transport: NewTransport;
  onChange: (transport: NewTransport) => void;
}) {
  return (
    <fieldset>
      <legend className="mb-1.5 font-medium text-ink-soft text-sm">Transport</legend>
      <div className="grid grid-cols-2 gap-2">
        {TRANSPORTS.map(({ id, label, detail }) => (
          <label
            key={id}
            className="cursor-pointer rounded-md border border-line-strong bg-ground px-3 py-2 hover:border-ink-faint has-checked:border-sun has-checked:bg-sun/10 has-focus-visible:outline-2 has-focus-visible:outline-sun has-focus-visible:outline-offset-2"
          >
            <input
              type="radio"
              name="transport"
              className="sr-only"
              checked={transport === id}
              onChange={() => onChange(id)}
            />
            <span className="block font-medium text-sm">{label}</span>
            <span className="block text-ink-faint text-xs">{detail}</span>
          </label>
        ))}
      </div>
    </fieldset>
  );
}
