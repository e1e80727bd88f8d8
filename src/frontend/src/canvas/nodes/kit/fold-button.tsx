import type { ComponentProps } from 'react';
import { classNames } from '#lib/ui/class-names.js';

type FoldButtonProps = Omit<ComponentProps<'button'>, 'onClick'> & { isOpen: boolean; onToggle: () => void };

/** A whole line that opens and closes a part of a node. Its press neither drags nor selects the node. */
export function FoldButton({ isOpen, onToggle, className, ...rest }: FoldButtonProps) {
  return (
    <button
      type="button"
      aria-expanded={isOpen}
      onPointerDown={(event) => event.stopPropagation()}
      onClick={(event) => {
        event.stopPropagation();
        onToggle();
      }}
      className={classNames('nodrag w-full text-left', className)}
      {...rest}
    />
  );
}
