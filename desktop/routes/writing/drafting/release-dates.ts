import { toDate } from '#shared/values/local-day.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import { validateDatePrefix } from '#shared/writing/writing-export.js';

const DAY = new Intl.DateTimeFormat('en-US', { month: 'long', day: 'numeric', year: 'numeric' });
const MOMENT = new Intl.DateTimeFormat('en-US', {
  weekday: 'long',
  month: 'long',
  day: 'numeric',
  year: 'numeric',
  hour: 'numeric',
  minute: '2-digit',
});

/** "Date for the dateline: May 17, 2026" */
export function describeReleaseDate({ releaseDate }: Pick<WritingPiece, 'releaseDate'>): string {
  const day = validateDatePrefix(releaseDate);
  return day
    ? `Date for the dateline: ${DAY.format(toDate(day))} (user-specified release date)`
    : `Date for the dateline: ${DAY.format()}`;
}

/** "Sunday, May 17, 2026 at 9:00 AM"; nothing for a release without an embargo. */
export function describeEmbargo({ embargoUntil }: Pick<WritingPiece, 'embargoUntil'>): string | undefined {
  const moment = new Date(/^\d{4}-\d\d-\d\dT\d\d:\d\d/.exec(embargoUntil ?? '')?.[0] ?? '');
  // The formatter puts a special blank before AM and PM, which would end up in the release.
  return Number.isNaN(moment.getTime()) ? undefined : MOMENT.format(moment).replace(/\s/g, ' ');
}
