import { X } from 'lucide-react';
import { Dialog as Primitive } from 'radix-ui';
import { type ReactNode, useState } from 'react';
import { IconButton } from './button.js';

type SidePanelProps = {
  title: string;
  /** A line below the title. */
  description?: ReactNode;
  onClose: () => void;
  footer?: ReactNode;
  children: ReactNode;
};

/**
 * Lies over the right side of what is around it, which must be `relative`, and leaves the rest in use: for working
 * through something with the screen in sight.
 */
export function SidePanel({ title, description, onClose, footer, children }: SidePanelProps) {
  const [opener] = useState(() => document.activeElement);
  return (
    <Primitive.Root open modal={false} onOpenChange={(isOpen) => !isOpen && onClose()}>
      <Primitive.Content
        aria-describedby={undefined}
        // Only Escape and its button close it.
        onInteractOutside={(event) => event.preventDefault()}
        onCloseAutoFocus={(event) => {
          event.preventDefault();
          // The user may be at work beside the panel.
          if (document.activeElement === document.body && opener instanceof HTMLElement) opener.focus();
        }}
        className="absolute inset-y-0 right-0 z-30 flex w-[26rem] max-w-full flex-col border-line-strong border-l bg-panel shadow-float outline-none"
      >
        <header className="flex items-start gap-4 border-line border-b px-5 py-4">
          <div className="min-w-0 flex-1">
            <Primitive.Title className="break-words font-semibold text-base">{title}</Primitive.Title>
            {description && <p className="mt-0.5 text-ink-faint text-sm">{description}</p>}
          </div>
          <IconButton label="Close" size="small" onClick={onClose}>
            <X />
          </IconButton>
        </header>
        <div className="min-h-0 flex-1 overflow-y-auto px-5 py-4">{children}</div>
        {footer && (
          <footer className="flex justify-end gap-2 border-line border-t px-5 py-3">{footer}</footer>
        )}
      </Primitive.Content>
    </Primitive.Root>
  );
}
