/*
 * Shows a button that calls onEdit and whose words depend on the date of birth: where the axis
 * starts if there is one, an invitation to set it if not.
 */
import { formatEventDate } from '../event-date.js';

/** Tells where the axis begins, and leads to changing it. */
export function BirthLink({ dateOfBirth, onEdit }: { dateOfBirth: string | null; onEdit: () => void }) {
  return (
    <button
      type="button"
      title={dateOfBirth ? 'Edit date of birth' : 'Set date of birth'}
      onClick={onEdit}
      className="whitespace-nowrap text-left text-sm underline decoration-line-strong underline-offset-4 hover:text-ink"
    >
      {dateOfBirth ? `Life axis starts ${formatEventDate(dateOfBirth, 'day')}` : 'Set date of birth'}
    </button>
  );
}
