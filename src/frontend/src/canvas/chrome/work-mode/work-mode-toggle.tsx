/*
 * Draws Work Mode as a single button that needs no state from its parent: `useWorkMode` supplies
 * the value and the setter, and so keeps it in step with the menu's switch.
 */
import { Button } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { describeWorkMode, useWorkMode } from './work-mode.js';

/** The switch by itself, for headers without a row of switches. */
export function WorkModeToggle({ className }: { className?: string }) {
  const [isOn, setOn] = useWorkMode();
  return (
    <Button
      size="small"
      aria-pressed={isOn}
      title={describeWorkMode(isOn)}
      className={className}
      onClick={() => setOn(!isOn)}
    >
      <span className={classNames('size-2 rounded-full', isOn ? 'bg-sun' : 'bg-line-strong')} />
      Work Mode
    </Button>
  );
}
