import type { ReactNode } from 'react';
import { classNames } from '#lib/ui/class-names.js';

type GuideStepProps = { n: number; title: string; last?: boolean; children: ReactNode };

/** One step of a guide that leads the user through an export. */
export function GuideStep({ n, title, last = false, children }: GuideStepProps) {
  return (
    <section className={classNames('py-4', !last && 'border-line border-b')}>
      <h2 className="font-medium">
        {n}. {title}
      </h2>
      <div className="mt-1 pl-5 text-ink-soft text-sm">{children}</div>
    </section>
  );
}
