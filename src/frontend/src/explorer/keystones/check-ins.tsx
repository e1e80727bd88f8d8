/*
 * Lists the active keystones whose review day has come and lets the user confirm each one. It
 * keeps no state of its own: the list is worked out anew from `approved` at each render, so a
 * keystone leaves it once its date is cleared or it is no longer active.
 */
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { SubjectItem, SubjectName } from '#lib/ui/subject.js';
import type { Keystone } from '#shared/memory/keystones.js';
import { localDay } from '#shared/values/local-day.js';
import type { KeystoneActions } from './use-keystone-actions.js';

/**
 * A keystone without a status counts as active.
 */
export function isActive({ status }: Keystone): boolean {
  return !status || status === 'active';
}

/** Those that the user should look at again by today. */
function listCheckInsDue(approved: readonly Keystone[]): Keystone[] {
  // Days are compared as strings, which works because the year stands first: "2020-01-01" comes
  // before any later day. Today itself is already due, and a keystone without a date never is.
  const today = localDay(Date.now());
  return approved.filter(
    (keystone) => isActive(keystone) && keystone.stale_after && keystone.stale_after <= today,
  );
}

/** Facts grow old: from the day that was set for it, the user is asked whether one still holds. */
export function CheckIns({ approved, actions }: { approved: Keystone[]; actions: KeystoneActions }) {
  const due = listCheckInsDue(approved);
  if (due.length === 0) return null;
  return (
    <Card
      title="Check-ins due"
      description="These keystones passed their review date. Confirm if still true (clears the date), or use Edit / Delete above."
    >
      <ul className="flex flex-col gap-3">
        {due.map((keystone) => {
          // Asked for each keystone, so that confirming one leaves the buttons of the others
          // usable.
          const isConfirming = actions.isConfirming(keystone);
          return (
            <SubjectItem key={keystone.id} className="flex items-start gap-4">
              <p className="min-w-0 flex-1 break-words">
                <SubjectName>{keystone.content}</SubjectName>{' '}
                <span className="text-ink-faint text-sm">(review by {keystone.stale_after})</span>
              </p>
              <Button size="small" disabled={isConfirming} onClick={() => actions.confirm(keystone)}>
                {isConfirming ? 'Confirming…' : 'Still true ✓'}
              </Button>
            </SubjectItem>
          );
        })}
      </ul>
    </Card>
  );
}
