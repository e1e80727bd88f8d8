import type { ComponentProps } from 'react';
import { Button } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';

const LOOKS = { filled: 'quiet', plain: 'secondary', quiet: 'quiet', danger: 'danger' } as const;

const FILLED = 'bg-(--node-fill)! text-(--node-on-fill)! font-medium hover:brightness-110';

type NodeButtonProps = Omit<ComponentProps<typeof Button>, 'look'> & { look?: keyof typeof LOOKS };

/** A button within a node. Its press neither drags nor selects the node. */
export function NodeButton({ look = 'plain', className, onClick, disabled, ...rest }: NodeButtonProps) {
  return (
    <Button
      size="small"
      look={LOOKS[look]}
      disabled={disabled}
      className={classNames('nodrag [&_svg]:size-3.5', look === 'filled' && !disabled && FILLED, className)}
      onPointerDown={(event) => event.stopPropagation()}
      onClick={(event) => {
        event.stopPropagation();
        onClick?.(event);
      }}
      {...rest}
    />
  );
}
