import { X } from 'lucide-react';
import { Dialog as Primitive } from 'radix-ui';
import { type ReactNode, useState } from 'react';
import { IconButton } from './button.js';

type SidePanelProps = {
  title: string;
  onClose: () => void;
  children: ReactNode;
};

/**
 * Lies over the right side of what is around it, which must be `relative`, and leaves the rest in use: for working
 * through something with the screen in sight.
 */
export function SidePanel({ title, onClose, children }: SidePanelProps) {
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
          <Primitive.Title className="min-w-0 flex-1 break-words font-semibold text-base">
            {title}
          </Primitive.Title>
          <IconButton label="Close" size="small" onClick={onClose}>
            <X />
          </IconButton>
        </header>
        <div className="fades-below min-h-0 flex-1 overflow-y-auto px-5 py-4">{children}</div>
      </Primitive.Content>
    </Primitive.Root>
  );
}
