import type { LucideIcon } from 'lucide-react';
import { classNames } from './class-names.js';

type Count = { label: string; value: string; icon?: LucideIcon };

/** A few figures in one quiet line, above what they count. */
export function Counts({ counts, ...rest }: { counts: readonly Count[]; 'data-tutorial'?: string }) {
  return (
    <div className="@container">
      <dl
        {...rest}
        className={classNames(
          'grid rounded-lg border border-line bg-panel @2xl:auto-cols-[minmax(max-content,1fr)] @2xl:grid-flow-col @2xl:grid-cols-none',
          counts.length % 3 === 0 ? 'grid-cols-3' : 'grid-cols-2',
        )}
      >
        {counts.map(({ label, value, icon: Icon }) => (
          <div key={label} className="flex flex-col-reverse px-4 py-2">
            <dt className="flex items-center gap-1.5 whitespace-nowrap text-ink-faint text-xs">
              {Icon && <Icon aria-hidden className="size-3.5 shrink-0" />}
              {label}
            </dt>
            <dd className="font-semibold text-lg tabular-nums @2xl:whitespace-nowrap">{value}</dd>
          </div>
        ))}
      </dl>
    </div>
  );
}
