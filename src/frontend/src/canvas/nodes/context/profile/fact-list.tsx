/** Labelled values, one a line. Those without a value are left out. */
export function FactList({ facts }: { facts: [label: string, value: string | undefined][] }) {
  return (
    <dl className="flex flex-col gap-0.5">
      {facts
        .filter(([, value]) => value)
        .map(([label, value]) => (
          <div key={label}>
            <dt className="inline text-ink-faint">{label}</dt>{' '}
            <dd className="inline whitespace-pre-wrap break-words">{value}</dd>
          </div>
        ))}
    </dl>
  );
}
