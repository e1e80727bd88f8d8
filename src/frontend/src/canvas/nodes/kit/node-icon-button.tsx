import type { LucideIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import { NodeButton } from './node-button.js';

type NodeIconButtonProps = Omit<ComponentProps<typeof NodeButton>, 'look' | 'children'> & {
  icon: LucideIcon;
  /** For tooltips and screen readers. */
  label: string;
  /** Turns the icon, and takes no press until the work is done. */
  isBusy?: boolean;
};

/** A button in the header of a node that shows an icon only. */
export function NodeIconButton({ icon: Icon, label, isBusy, disabled, ...rest }: NodeIconButtonProps) {
  return (
    <NodeButton
      look="quiet"
      className="px-1!"
      title={label}
      aria-label={label}
      disabled={disabled || isBusy}
      {...rest}
    >
      <Icon aria-hidden className={classNames(isBusy && 'animate-spin')} />
    </NodeButton>
  );
}
