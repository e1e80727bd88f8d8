import { type PartialDate, writePartialDate } from '#lib/ui/partial-date.js';
import { PartialDateField } from '#lib/ui/partial-date-field.js';

type EventDateFieldProps = {
  label: string;
  value: PartialDate;
  onChange: (value: PartialDate) => void;
  disabled?: boolean;
};

const YEARS_AHEAD = 100;

/** When something happened or will happen, as exactly as the user knows it. */
export function EventDateField(props: EventDateFieldProps) {
  return (
    <div className="flex flex-col gap-1.5">
      <PartialDateField {...props} />
      {isFarAhead(props.value) && (
        <p role="alert" className="text-bad text-xs">
          The year can be {lastYear()} at most
        </p>
      )}
    </div>
  );
}

/** The date as events keep it; null while it is not complete. */
export function readEventDate(typed: PartialDate): string | null {
  return isFarAhead(typed) ? null : writePartialDate(typed);
}

/** One mistyped year would press the whole life into a corner of the timeline. */
function isFarAhead({ year }: PartialDate): boolean {
  return Number(year) > lastYear();
}

function lastYear(): number {
  return new Date().getFullYear() + YEARS_AHEAD;
}
