import { ChevronDown } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import { classNames } from '../class-names.js';

type DisclosureProps = {
  title: string;
  description?: ReactNode;
  icon?: ReactNode;
  badge?: ReactNode;
  /** Where the caller decides, the content exists only while the card is open. */
  isOpen?: boolean;
  onToggle?: (isOpen: boolean) => void;
  children: ReactNode;
};

/** A card whose content stays closed until somebody wants it. */
export function Disclosure({
  title,
  description,
  icon,
  badge,
  isOpen: wantedOpen,
  onToggle,
  children,
}: DisclosureProps) {
  const id = useId();
  const [ownOpen, setOwnOpen] = useState(false);
  const isOpen = wantedOpen ?? ownOpen;
  const toggle = () => {
    setOwnOpen(!isOpen);
    onToggle?.(!isOpen);
  };
  return (
    <section className="rounded-lg border border-line bg-panel">
      <div className="relative flex min-h-14 items-center gap-3 px-5 py-2 [&>svg]:size-4 [&>svg]:shrink-0">
        {icon}
        <h2 className="min-w-0 break-words font-semibold text-base">
          <button
            type="button"
            aria-expanded={isOpen}
            aria-controls={id}
            onClick={toggle}
            // All of the line is the button.
            className="text-left outline-none after:absolute after:inset-0 after:rounded-lg focus-visible:after:outline-2 focus-visible:after:outline-sun"
          >
            {title}
          </button>
        </h2>
        {badge}
        <span className="min-w-0 flex-1 text-ink-faint text-sm">{description}</span>
        <ChevronDown
          aria-hidden
          className={classNames('text-ink-faint transition-transform', isOpen && 'rotate-180')}
        />
      </div>
      <div id={id} hidden={!isOpen} className="border-line border-t p-5">
        {(isOpen || wantedOpen === undefined) && children}
      </div>
    </section>
  );
}
