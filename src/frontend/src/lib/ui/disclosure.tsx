import { ChevronDown } from 'lucide-react';
import type { ReactNode } from 'react';

/** A card whose content stays closed until somebody wants it. */
export function Disclosure({
  title,
  description,
  children,
}: {
  title: string;
  description: string;
  children: ReactNode;
}) {
  return (
    <details className="group rounded-lg border border-line bg-panel">
      <summary className="flex cursor-pointer list-none items-center gap-3 rounded-lg px-5 py-4">
        <h2 className="font-semibold text-base">{title}</h2>
        <span className="min-w-0 flex-1 text-ink-faint text-sm">{description}</span>
        <ChevronDown className="size-4 text-ink-faint transition-transform group-open:rotate-180" />
      </summary>
      <div className="border-line border-t p-5">{children}</div>
    </details>
  );
}
