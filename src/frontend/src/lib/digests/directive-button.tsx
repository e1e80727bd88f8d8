import { SlidersHorizontal } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Button } from '../ui/button.js';

type DirectiveButtonProps = {
  title: string;
  /** What it opens. */
  dialog: (onClose: () => void) => ReactNode;
};

/** Leads to what the user asks of the curator of a digest. */
export function DirectiveButton({ title, dialog }: DirectiveButtonProps) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <Button title={title} aria-pressed={isOpen} onClick={() => setIsOpen(true)}>
        <SlidersHorizontal /> Directive
      </Button>
      {isOpen && dialog(() => setIsOpen(false))}
    </>
  );
}
