import { type ReactNode, useState } from 'react';
import { FoldingRow } from '#lib/ui/list/folding-row.js';

type OptionRowProps = {
  title: string;
  description: ReactNode;
  /** Opens it where something is under way in it. */
  isBusy?: boolean;
  children: ReactNode;
};

/** What most people leave as it is: a line that opens. */
export function OptionRow({ title, description, isBusy = false, children }: OptionRowProps) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <FoldingRow
      isOpen={isOpen || isBusy}
      onToggle={() => setIsOpen(!isOpen)}
      summary={
        <span className="min-w-0 flex-1">
          <span className="block font-medium text-sm">{title}</span>
          <span className="block text-ink-faint text-sm">{description}</span>
        </span>
      }
    >
      <div className="pt-2">{children}</div>
    </FoldingRow>
  );
}
