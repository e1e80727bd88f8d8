import { ChevronDown } from 'lucide-react';
import type { ReactNode } from 'react';
import { Badge } from '#lib/ui/badge.js';
import { ProgressBar } from '#lib/ui/progress-bar.js';

type FoldingCardProps = {
  title: string;
  done: number;
  total: number;
  startsOpen: boolean;
  children: ReactNode;
};

/** A list of things to do, with how far the user has come. */
export function FoldingCard({ title, done, total, startsOpen, children }: FoldingCardProps) {
  return (
    <details open={startsOpen} className="group rounded-lg border border-line bg-panel">
      <summary className="flex cursor-pointer list-none items-center gap-3 rounded-lg px-5 py-3">
        <h3 className="font-medium">{title}</h3>
        <Badge tone={done === total ? 'good' : 'neutral'}>
          {done}/{total}
        </Badge>
        <div className="ml-auto w-16 shrink-0 @5xl:w-32">
          {done < total && <ProgressBar label={title} percent={(100 * done) / total} />}
        </div>
        <ChevronDown className="size-4 shrink-0 text-ink-faint transition-transform group-open:rotate-180" />
      </summary>
      <div className="px-5 pb-4">{children}</div>
    </details>
  );
}
