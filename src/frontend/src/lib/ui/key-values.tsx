import type { ReactNode } from 'react';

type KeyValue = {
  label: string;
  /** Entries without a value are left out. */
  value: ReactNode;
};

/** Facts about one thing, each with its name; side by side where there is room. */
export function KeyValues({ entries }: { entries: KeyValue[] }) {
  return (
    <dl className="grid grid-cols-[repeat(auto-fit,minmax(15rem,1fr))] gap-x-6 gap-y-3">
      {entries
        .filter(({ value }) => value !== null && value !== undefined && value !== '')
        .map(({ label, value }) => (
          <div key={label} className="min-w-0">
            <dt className="text-ink-faint text-xs">{label}</dt>
            <dd className="mt-0.5 break-words text-sm">{value}</dd>
          </div>
        ))}
    </dl>
  );
}
