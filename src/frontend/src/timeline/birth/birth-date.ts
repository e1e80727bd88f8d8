import { utcTime } from '../event-time.js';

const FIRST_YEAR = 1900;

/** A stored date of birth; null for one that cannot be anybody's. */
export function readBirthDate(stored: string | null | undefined): string | null {
  const year = Number.parseInt(stored?.slice(0, 4) ?? '', 10);
  return stored && year >= FIRST_YEAR && year <= new Date().getFullYear() ? stored : null;
}

export function birthInstant(dateOfBirth: string): number {
  const [year, month, day] = dateOfBirth.split('-').map(Number);
  return utcTime(year!, month, day, 12);
}

export type TypedDate = { year: string; month: string; day: string };

/** What is wrong with a date of birth as it was typed, for the user to read. */
export function checkBirthDate({ year, month, day }: TypedDate): string | null {
  const thisYear = new Date().getFullYear();
  const isBetween = (text: string, first: number, last: number) =>
    Number(text) >= first && Number(text) <= last;
  if (year.length !== 4) return 'Enter a 4-digit year';
  if (!isBetween(year, FIRST_YEAR, thisYear)) return `Year must be between ${FIRST_YEAR} and ${thisYear}`;
  if (!isBetween(month, 1, 12)) return 'Month must be 1-12';
  if (!isBetween(day, 1, 31)) return 'Day must be 1-31';
  // A day that the month does not have has run over into the next one.
  const found = new Date(utcTime(Number(year), Number(month), Number(day), 12));
  return found.getUTCDate() === Number(day) ? null : 'Not a real calendar date';
}

export function writeBirthDate({ year, month, day }: TypedDate): string {
  return [year, month.padStart(2, '0'), day.padStart(2, '0')].join('-');
}
