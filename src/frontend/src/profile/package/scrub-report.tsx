/*
 * Shows the outcome of a privacy scrub in a box with role "status", in the colours of success when
 * something changed and of warning when not. All wording apart from the heading and the list comes
 * from describeScrub.
 */
import { CircleCheck, TriangleAlert } from 'lucide-react';
import { classNames } from '#lib/ui/class-names.js';
import type { ScrubStatus } from '#shared/profile/profile.js';
import { describeScrub } from './describe-scrub.js';

export function ScrubReport({ status }: { status: ScrubStatus }) {
  const { isChanged, text, advice } = describeScrub(status);
  // A missing list counts as empty, and then the sentence follows the heading directly. With
  // entries the list leads and the sentence moves beneath it: a count of 1 reads "once", a count
  // of 3 "3 times". The passages serve as keys, so they should differ from each other.
  const { removed = [] } = status;
  const Mark = isChanged ? CircleCheck : TriangleAlert;
  return (
    <div
      role="status"
      className={classNames(
        'flex items-start gap-3 rounded-md border px-3 py-2.5 text-ink-soft text-sm',
        isChanged ? 'border-good/40 bg-good/10' : 'border-sun/40 bg-sun/10',
      )}
    >
      <Mark
        aria-hidden
        className={classNames('mt-0.5 size-4 shrink-0', isChanged ? 'text-good' : 'text-sun')}
      />
      <div className="min-w-0 break-words">
        <b>Privacy scrub {isChanged ? 'applied' : 'produced no changes'}.</b> {removed.length === 0 && text}
        {removed.length > 0 && (
          <>
            Taken out of your profile:
            <ul className="mt-1 flex flex-wrap gap-x-4 gap-y-0.5">
              {removed.map(({ text: passage, count }) => (
                <li key={passage}>
                  {passage} <span className="text-ink-faint">{count === 1 ? 'once' : `${count} times`}</span>
                </li>
              ))}
            </ul>
            <p className="mt-1 text-ink-faint text-xs">{text}</p>
          </>
        )}
        {advice && <p className="mt-1 text-ink-faint">{advice}</p>}
      </div>
    </div>
  );
}
