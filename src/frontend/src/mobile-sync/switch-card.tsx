/*
 * Draws one on/off setting as a card: title, current state, explanation and a single button. The
 * card never flips itself; a press only calls onSwitch, and the new state shows when the parent
 * passes another isOn.
 */
import type { ReactNode } from 'react';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { classNames } from '#lib/ui/class-names.js';

type SwitchCardProps = {
  title: string;
  isOn: boolean;
  /**
   * Blocks the button only; the state and the explanation stay readable.
   */
  disabled: boolean;
  /** Where turning it on is what the screen waits for. */
  isNextStep?: boolean;
  onSwitch: () => void;
  /**
   * Sits under the heading inside a div, so paragraphs and notices may be passed.
   */
  children: ReactNode;
};

/** Something that is on or off, with what that means. */
export function SwitchCard({ title, isOn, disabled, isNextStep, onSwitch, children }: SwitchCardProps) {
  return (
    <Card label={title}>
      <div className="flex items-start justify-between gap-6">
        <div className="flex min-w-0 flex-col gap-2 text-ink-soft text-sm">
          <h2 className="font-semibold text-base text-ink">
            {title}{' '}
            <span role="status" className={classNames('font-normal', isOn ? 'text-good' : 'text-ink-faint')}>
              · {isOn ? 'on' : 'off'}
            </span>
          </h2>
          {children}
        </div>
        <Button look={isNextStep ? 'primary' : 'secondary'} disabled={disabled} onClick={onSwitch}>
          {isOn ? 'Turn off' : 'Turn on'}
        </Button>
      </div>
    </Card>
  );
}
