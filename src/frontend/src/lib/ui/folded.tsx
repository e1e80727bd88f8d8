import { ChevronDown } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Button } from './button.js';
import { classNames } from './class-names.js';

type FoldedProps = {
  label: string;
  /** For screen readers, where several cards have one of the same label. */
  name?: string;
  children: ReactNode;
};

/** Options that most people do without, folded away at the end of a card. */
export function Folded({ label, name = label, children }: FoldedProps) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <div className="border-line border-t pt-3">
      <Button
        look="quiet"
        size="small"
        className="-ml-2.5"
        aria-expanded={isOpen}
        aria-label={name}
        onClick={() => setIsOpen(!isOpen)}
      >
        {label}
        <ChevronDown className={classNames('transition-transform', isOpen && 'rotate-180')} />
      </Button>
      {isOpen && <div className="mt-3 flex flex-col gap-4">{children}</div>}
    </div>
  );
}
