import { Toolbar } from 'radix-ui';
import type { ReactNode } from 'react';
import { IconButton } from '../button.js';
import { classNames } from '../class-names.js';

type ToolbarButtonProps = {
  label: string;
  /** Whether the selection has what the button gives; left out where it gives nothing lasting. */
  isOn?: boolean;
  disabled?: boolean;
  onClick: () => void;
  children: ReactNode;
};

export function ToolbarButton({ isOn, children, ...rest }: ToolbarButtonProps) {
  return (
    <Toolbar.Button asChild>
      <IconButton aria-pressed={isOn} className={classNames(isOn && 'bg-line! text-sun!')} {...rest}>
        {children}
      </IconButton>
    </Toolbar.Button>
  );
}
