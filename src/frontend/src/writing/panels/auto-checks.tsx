/*
 * Lists the checks of a scorecard, each with a coloured square, a label and a message, under an
 * overall score out of 100. It keeps no state. A null score leaves the heading without a figure,
 * and checks with the status "na" get no row.
 */
import { Captioned } from '#lib/ui/captioned.js';
import { classNames } from '#lib/ui/class-names.js';
import type { AutoCheckScorecard } from '#shared/writing/writing-steps.js';

/**
 * Rows with "na" are filtered out before this is read, so its grey serves as the fallback for a
 * status that has no entry here.
 */
const STATUS_LOOKS = { pass: 'bg-good', warn: 'bg-sun', fail: 'bg-bad', na: 'bg-line-strong' };

/** What could be told of the draft without a model, before it was refined. */
export function AutoChecks({ scorecard: { checks, overall } }: { scorecard: AutoCheckScorecard }) {
  // The bounds of the colours are inclusive: 80 is good, 79 and 60 are sun, 59 is bad.
  return (
    <Captioned
      title="Auto-Checks"
      actions={
        overall !== null && (
          <p className="text-ink-faint text-sm">
            Overall{' '}
            <span
              className={classNames(
                'font-medium',
                overall >= 80 ? 'text-good' : overall >= 60 ? 'text-sun' : 'text-bad',
              )}
            >
              {overall}/100
            </span>
          </p>
        )
      }
    >
      <ul className="flex flex-col gap-2.5 text-sm">
        {checks
          .filter(({ status }) => status !== 'na')
          .map(({ id, label, status, message }) => (
            <li key={id} className="grid grid-cols-[auto_minmax(0,1fr)] items-baseline gap-x-2.5">
              <span
                role="img"
                aria-label={status}
                title={status}
                className={classNames('size-2 rounded-xs', STATUS_LOOKS[status] ?? STATUS_LOOKS.na)}
              />
              <span>{label}</span>
              <span className="col-start-2 break-words text-ink-soft">{message}</span>
            </li>
          ))}
      </ul>
    </Captioned>
  );
}
