import { LoaderCircle } from 'lucide-react';
import { type ButtonHTMLAttributes, useContext } from 'react';
import { classNames } from './class-names.js';
import { Subject } from './subject.js';
import { useSwitchedOff } from './use-switched-off.js';

const LOOKS = {
  primary: 'bg-sun text-on-sun hover:bg-sun-strong font-medium',
  secondary: 'border border-line-strong bg-raised text-ink hover:border-ink-faint',
  quiet: 'text-ink-soft hover:bg-raised hover:text-ink',
  danger: 'border border-bad/60 text-bad hover:bg-bad/15',
};

const SIZES = {
  small: 'h-7 gap-1.5 px-2.5 text-xs',
  normal: 'h-8 gap-2 px-3 text-sm',
  large: 'h-10 gap-2 px-5 text-base',
};

type ButtonProps = ButtonHTMLAttributes<HTMLButtonElement> & {
  look?: keyof typeof LOOKS;
  size?: keyof typeof SIZES;
  /** What the button has started is still under way: it shows a turning sign, and cannot be pressed again. */
  isBusy?: boolean;
};

export function Button({
  look = 'secondary',
  size = 'normal',
  isBusy,
  disabled,
  className,
  children,
  ...rest
}: ButtonProps) {
  const switchedOff = useSwitchedOff(disabled || isBusy);
  return (
    <button
      type="button"
      className={classNames(
        'inline-flex shrink-0 select-none items-center justify-center whitespace-nowrap rounded-md transition-colors',
        'disabled:pointer-events-none aria-disabled:cursor-default aria-disabled:opacity-50 [&_svg]:size-4 [&_svg]:shrink-0',
        // What takes but a moment makes nothing flicker.
        'aria-disabled:transition-opacity aria-disabled:delay-150 aria-disabled:duration-0',
        LOOKS[look],
        SIZES[size],
        className,
      )}
      aria-busy={isBusy}
      aria-describedby={useContext(Subject)}
      {...switchedOff}
      {...rest}
    >
      {isBusy && <LoaderCircle aria-hidden className="animate-spin" />}
      {children}
    </button>
  );
}

/** A button that shows an icon only; its label is for tooltips and screen readers. */
export function IconButton({ label, className, ...rest }: ButtonProps & { label: string }) {
  return (
    <Button
      look="quiet"
      aria-label={label}
      title={label}
      className={classNames('aspect-square px-0!', className)}
      {...rest}
    />
  );
}
