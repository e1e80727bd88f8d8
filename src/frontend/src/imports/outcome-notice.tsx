/*
 * Draws an outcome as a coloured notice with its headline, details and problems. Failure and the
 * number of problems decide the look, the role for screen readers and whether the follow-up action
 * appears. A long list of problems is cut until the user asks for the rest.
 */
import { CircleAlert, CircleCheck } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Button } from '#lib/ui/button.js';
import type { Outcome } from './outcome.js';

const SHOWN_PROBLEMS = 5;
/**
 * The middle look is for an import that has taken something but also has problems to list.
 */
const LOOKS = {
  whole: { frame: 'border-good/40 bg-good/10', mark: 'text-good' },
  partial: { frame: 'border-sun/40 bg-sun/10', mark: 'text-sun' },
  failed: { frame: 'border-bad/40 bg-bad/10', mark: 'text-bad' },
};

/** Tells what an import has taken and what it has not; `action` leads on to what it has. */
export function OutcomeNotice({ outcome, action }: { outcome: Outcome; action?: ReactNode }) {
  const { headline, details, problems, hasFailed } = outcome;
  const [isOpen, setIsOpen] = useState(false);
  // Of 12 problems the first 5 are shown with a button. Once opened, both lengths are 12 and the
  // button goes; with 5 or fewer it is not there at all.
  const shown = isOpen ? problems : problems.slice(0, SHOWN_PROBLEMS);
  const isWhole = problems.length === 0;
  // Failure is asked first because an outcome can fail with an empty list of problems, as "No
  // conversations were found" may.
  const look = hasFailed ? LOOKS.failed : isWhole ? LOOKS.whole : LOOKS.partial;
  const Icon = isWhole ? CircleCheck : CircleAlert;
  // As an alert a failure is read out at once by screen readers, while a status waits for a pause.
  return (
    <section
      role={hasFailed ? 'alert' : 'status'}
      className={`flex items-start gap-3 rounded-lg border px-4 py-3 ${look.frame}`}
    >
      <Icon aria-hidden className={`mt-0.5 size-4 shrink-0 ${look.mark}`} />
      <div className="min-w-0 flex-1">
        <p className="font-medium">{headline}</p>
        {details.map((line) => (
          <p key={line} className="text-ink-soft text-sm">
            {line}
          </p>
        ))}
        {problems.length > 0 && (
          <div className="mt-2 text-sm">
            <p className="text-ink-soft">
              {hasFailed ? 'What went wrong:' : `Not imported (${problems.length.toLocaleString()}):`}
            </p>
            <ul className="mt-1 max-h-60 list-disc overflow-y-auto pl-5 text-ink-faint">
              {shown.map((problem, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: two may read the same, and the list never changes
                <li key={index} className="break-words">
                  {problem}
                </li>
              ))}
            </ul>
            {problems.length > shown.length && (
              <Button size="small" look="quiet" className="mt-1" onClick={() => setIsOpen(true)}>
                Show all
              </Button>
            )}
          </div>
        )}
      </div>
      {!hasFailed && action}
    </section>
  );
}
