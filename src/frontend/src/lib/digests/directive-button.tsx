import { SlidersHorizontal } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Button } from '../ui/button.js';

type DirectiveButtonProps = {
  title: string;
  /** The dialog that the button opens. */
  dialog: (onClose: () => void) => ReactNode;
};

/** Opens the directive: what the user asks of the model that chooses for a digest. */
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
