import { Switch as Primitive } from 'radix-ui';
import { type ReactNode, useId } from 'react';
import { useSwitchedOff } from './use-switched-off.js';

type SwitchProps = {
  label: ReactNode;
  hint?: ReactNode;
  title?: string;
  isOn: boolean;
  disabled?: boolean;
  onChange: (isOn: boolean) => void;
};

/** A setting that is on or off, with its explanation. */
export function Switch({ label, hint, title, isOn, disabled, onChange }: SwitchProps) {
  const id = useId();
  const switchedOff = useSwitchedOff(disabled);
  return (
    <div className="flex items-start justify-between gap-6">
      <div>
        <label htmlFor={id} className="font-medium text-sm">
          {label}
        </label>
        {hint && <p className="mt-0.5 text-ink-faint text-sm">{hint}</p>}
      </div>
      <Primitive.Root
        id={id}
        title={title}
        checked={isOn}
        {...switchedOff}
        onCheckedChange={onChange}
        className="mt-0.5 h-5 w-9 shrink-0 rounded-full bg-line-strong transition-colors aria-disabled:cursor-default aria-disabled:opacity-50 data-[state=checked]:bg-sun"
      >
        <Primitive.Thumb className="block size-4 translate-x-0.5 rounded-full bg-ink transition-transform data-[state=checked]:translate-x-4.5 data-[state=checked]:bg-on-sun" />
      </Primitive.Root>
    </div>
  );
}
