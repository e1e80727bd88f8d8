import type { ReactNode } from 'react';
import { classNames } from './class-names.js';

type CardProps = {
  title?: string;
  /** The card's name for screen readers, where its heading is among the children. */
  label?: string;
  description?: ReactNode;
  actions?: ReactNode;
  className?: string;
  children?: ReactNode;
};

export function Card({ title, label, description, actions, className, children }: CardProps) {
  return (
    <section
      aria-label={title ?? label}
      className={classNames('rounded-lg border border-line bg-panel p-5', className)}
    >
      {(title || actions) && (
        <header className="flex not-last:mb-4 items-start justify-between gap-4">
          <div>
            {title && <h2 className="font-semibold text-base">{title}</h2>}
            {description && <p className="mt-0.5 text-ink-faint text-sm">{description}</p>}
          </div>
          {actions && <div className="flex shrink-0 gap-2">{actions}</div>}
        </header>
      )}
      {children}
    </section>
  );
}
