import { toDate } from '#shared/values/local-day.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import { validateDatePrefix } from '#shared/writing/writing-export.js';

// A kept `Intl.DateTimeFormat` would stay in the time zone in which it was made, and name the day before to who travels on.
const DAY = { month: 'long', day: 'numeric', year: 'numeric' } as const;
const MOMENT = { ...DAY, weekday: 'long', hour: 'numeric', minute: '2-digit' } as const;

/** "Date for the dateline: May 17, 2026" */
export function describeReleaseDate({ releaseDate }: Pick<WritingPiece, 'releaseDate'>): string {
  const day = validateDatePrefix(releaseDate);
  const written = (day ? toDate(day) : new Date()).toLocaleDateString('en-US', DAY);
  return `Date for the dateline: ${written}${day ? ' (user-specified release date)' : ''}`;
}

/** "Sunday, May 17, 2026 at 9:00 AM"; nothing for a release without an embargo. */
export function describeEmbargo({ embargoUntil }: Pick<WritingPiece, 'embargoUntil'>): string | undefined {
  const moment = new Date(/^\d{4}-\d\d-\d\dT\d\d:\d\d/.exec(embargoUntil ?? '')?.[0] ?? '');
  // The formatter puts a special blank before AM and PM, which would end up in the release.
  return Number.isNaN(moment.getTime())
    ? undefined
    : moment.toLocaleString('en-US', MOMENT).replace(/\s/g, ' ');
}
