import { ChevronDown } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import { classNames } from './class-names.js';

type DisclosureProps = {
  title: string;
  description?: ReactNode;
  icon?: ReactNode;
  badge?: ReactNode;
  /** Lines below the title that show while it is closed, too. */
  brief?: ReactNode;
  /** Buttons at the right end, which neither open nor close the card. */
  actions?: ReactNode;
  /** Given where the caller decides whether the card is open. The content then exists only while it is. */
  isOpen?: boolean;
  /** Whether the card is open at first, where the caller does not decide on it later. */
  startsOpen?: boolean;
  onToggle?: (isOpen: boolean) => void;
  children: ReactNode;
};

/** A card whose content stays closed until somebody wants it. */
export function Disclosure({
  title,
  description,
  icon,
  badge,
  brief,
  actions,
  isOpen: wantedOpen,
  startsOpen = false,
  onToggle,
  children,
}: DisclosureProps) {
  const id = useId();
  const [ownOpen, setOwnOpen] = useState(startsOpen);
  const isOpen = wantedOpen ?? ownOpen;
  const toggle = () => {
    setOwnOpen(!isOpen);
    onToggle?.(!isOpen);
  };
  return (
    <section data-open={isOpen || undefined} className="group rounded-lg border border-line bg-panel">
      <div className="relative flex min-h-14 items-start gap-3 px-5 py-4 [&>svg]:size-4 [&>svg]:shrink-0">
        {icon && <span className="flex h-6 shrink-0 items-center [&_svg]:size-4">{icon}</span>}
        <div className="min-w-0 flex-1">
          <div className="flex items-center gap-3">
            <h2 className="min-w-0 break-words font-semibold text-base">
              <button
                type="button"
                aria-expanded={isOpen}
                aria-controls={id}
                onClick={toggle}
                // All of the head is the button, but for the actions in it.
                className="text-left outline-none after:absolute after:inset-0 after:rounded-lg focus-visible:after:outline-2 focus-visible:after:outline-sun"
              >
                {title}
              </button>
            </h2>
            {badge}
            {description && <span className="min-w-0 flex-1 text-ink-faint text-sm">{description}</span>}
          </div>
          {brief && (
            <div className="mt-1 flex flex-col gap-0.5 break-words text-ink-faint text-sm">{brief}</div>
          )}
        </div>
        {actions && <div className="relative flex shrink-0 items-center gap-2">{actions}</div>}
        <ChevronDown
          aria-hidden
          className={classNames('mt-1 text-ink-faint transition-transform', isOpen && 'rotate-180')}
        />
      </div>
      <div id={id} hidden={!isOpen} className="border-line border-t p-5">
        {(isOpen || wantedOpen === undefined) && children}
      </div>
    </section>
  );
}
