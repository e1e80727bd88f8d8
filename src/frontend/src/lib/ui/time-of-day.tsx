/*
 * Lets the user pick a time on a twelve-hour clock, while the value itself stays in hours from 0
 * to 23. What the fields show is derived from the props at each render, and a choice in one of
 * them reports a whole time with the other part unchanged. Nothing is stored here, so the caller
 * has to pass the new time back in.
 */
import { Select } from './select.js';

type Time = { hour: number; minute: number };

type TimeOfDayProps = Time & { disabled?: boolean; onChange: (time: Time) => void };

/**
 * Twelve stands first because it begins each half: 12 AM is hour 0, and 12 PM is hour 12.
 */
const HOURS = [12, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11];
const MINUTES = [0, 15, 30, 45];

/** When something planned happens, on the clock with AM and PM. */
export function TimeOfDay({ hour, minute, disabled, onChange }: TimeOfDayProps) {
  const half = hour < 12 ? 'AM' : 'PM';
  // A minute that was set elsewhere stays a choice, though it is not one of the usual ones.
  const minutes = [...new Set([...MINUTES, minute])].sort((a, b) => a - b);
  return (
    <div className={`flex items-center gap-2 text-sm ${disabled ? 'opacity-60' : ''}`}>
      Time:
      <Select
        isLabelHidden
        isSmall
        label="Hour"
        value={String(hour % 12 || 12)}
        options={HOURS.map(toOption)}
        disabled={disabled}
        onChange={(shown) => onChange({ hour: readHour(Number(shown), half), minute })}
      />
      <Select
        isLabelHidden
        isSmall
        label="Minute"
        value={String(minute)}
        options={minutes.map(toOption)}
        disabled={disabled}
        onChange={(next) => onChange({ hour, minute: Number(next) })}
      />
      <Select
        isLabelHidden
        isSmall
        label="AM or PM"
        value={half}
        options={['AM', 'PM'].map((value) => ({ value, label: value }))}
        disabled={disabled}
        onChange={(next) => onChange({ hour: readHour(hour, next), minute })}
      />
      <span className="text-ink-faint">(local time)</span>
    </div>
  );
}

function toOption(value: number) {
  return { value: String(value), label: String(value).padStart(2, '0') };
}

/**
 * The remainder turns 12 into 0 before the half is added: 12 AM gives 0, 12 PM gives 12, 3 PM
 * gives 15. Hours of the full day work too, so 15 switched to AM gives 3.
 */
function readHour(hour: number, half: string): number {
  return (hour % 12) + (half === 'PM' ? 12 : 0);
}
